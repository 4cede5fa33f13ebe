#pragma once

#include "runtime/gpu/commands.h"
#include "runtime/gpu/gpu.h"
#include "runtime/gpu/queue.h"

namespace kiv::gpu {

// The recorded commands.
struct StatesCommand {
  States states;
};
struct ProgramCommand {
  Program* program;
};
struct ConstantsCommand {
  Place place;
  uint32_t size;
  Stage stage;
};
struct TextureCommand {
  Texture* texture;
  Sampler sampler;
  int unit;
};
struct VerticesCommand {
  Place place;
  uint32_t stride;
  VertexFormat format;
};
struct VertexPlaceCommand {  // the same format and stride as before
  Place place;
};
struct IndicesCommand {
  Place place;
};
struct DrawCommand {
  Primitive primitive;
  bool indexed;
  uint32_t first, count;
};
struct TargetsCommand {
  Targets targets;
};
struct ClearCommand {
  ClearValues values;
};
struct CopyCommand {
  Target* source;  // null for a copy that isn't needed
  Texture* texture;
  Area area;
  int x, y;
  bool is_last;

  bool CopiesSame(const CopyCommand& other) const {
    return source == other.source && texture == other.texture && area == other.area &&
           x == other.x && y == other.y;
  }
};
struct TexelsCommand {
  Texture* texture;
  const std::byte* texels;
};
struct PresentCommand {
  Texture* picture;
  uint32_t frame;
};

// Turns commands into OpenGL calls, on the thread that has the context. States are kept here, and
// passed to OpenGL when a draw needs them.
class Replay {
 public:
  // False when the context lacks something.
  bool Start(uint32_t epoch);
  void Stop();

  void Run(const Block& block);
  // To be called after somebody else has used the context.
  void ForgetState();
  void SetDrawing(bool draws) { draws_ = draws; }
  void DrawPicture(int width, int height, bool letterbox);
  uint32_t last_frame() const { return last_frame_; }  // the last that was done

  void Prepare(Program& program);  // lets OpenGL compile it
  void Destroy(Program& program);
  void Destroy(Texture& texture);
  void Destroy(Target& target);

  void Do(const StatesCommand& command);
  void Do(const ProgramCommand& command);
  void Do(const ConstantsCommand& command);
  void Do(const TextureCommand& command);
  void Do(const VerticesCommand& command);
  void Do(const VertexPlaceCommand& command);
  void Do(const IndicesCommand& command);
  void Do(const DrawCommand& command);
  void Do(const TargetsCommand& command);
  void Do(const ClearCommand& command);
  void Do(const CopyCommand& command);
  void Do(const TexelsCommand& command);
  void Do(const PresentCommand& command);

  Statistics statistics() const { return statistics_; }

 private:
  struct SamplerObject {
    Sampler sampler;
    uint32_t name;
  };
  struct DataBuffer {
    uint32_t name;
    size_t size;
  };
  struct Framebuffer {
    Targets targets;
    uint32_t name;
    bool complete;
  };

  void Finish(Program& program);  // waits for that
  // Whether a draw can be made now.
  bool PrepareDraw();
  // Plain draws need the first colour only. The others are attached with the first draw that needs
  // any, and then stay.
  void ApplyTargets(bool is_plain = false);
  void ApplyStates();
  void ApplyMasks();
  void MoveByHalfPixel(Program& program) const;
  void ApplyVertices();
  void ApplyTexture(int unit);
  uint32_t SamplerName(const Sampler& sampler);

  // The memory of a new framebuffer may still hold another program's picture.
  void ClearNew(bool depth);
  void Prepare(Target& target);
  static void Attach(const Target& target, uint32_t place);
  void DropFramebuffers(const Target& target);
  // Fills a level of the texture that is bound.
  void FillLevel(int level, int width, int height, const std::byte* texels) const;
  // Makes room for a texture's levels, at `scale` times its size, and fills it.
  void MakeStorage(Texture& texture, int scale, const std::byte* texels);
  void SetChannels(const Texture& texture);
  uint32_t FramebufferOf(Texture& texture);
  // Quicker than a copy: the target gets what was in the texture.
  void SwapPictures(Target& target, Texture& texture);
  // For a new copy that reads as opaque. Mesa's short way to draw textures takes no channel from
  // elsewhere, so this makes it true.
  void WriteOpacity(const Texture& texture);

  // The values for the draws that follow.
  States states_;
  Program* program_ = nullptr;
  ConstantsCommand constants_[2] = {};
  TextureCommand textures_[kTextureUnits] = {};
  VerticesCommand vertices_ = {};
  Place indices_ = {};
  Targets targets_;
  Targets attached_;  // those of them that draws have needed so far

  // Which of them OpenGL doesn't have yet.
  bool program_changed_ = true, states_changed_ = true, masks_changed_ = true,
       vertices_changed_ = true, indices_changed_ = true, targets_changed_ = true;
  uint32_t constants_changed_ = ~0u, textures_changed_ = ~0u;  // bit by stage or unit

  uint32_t epoch_ = ~0u;  // of no object until the back end starts
  uint32_t last_frame_ = 0;
  int scale_ = 1;             // pixels for each of the console's, in both directions
  bool is_software_ = false;  // Mesa's, which spares what isn't attached
  int max_samples_ = 0;
  float max_anisotropy_ = 1;
  int anisotropy_ = -1;  // as the player set it when the samplers were made
  uint32_t vertex_array_ = 0, enabled_locations_ = 0;
  uint32_t black_ = 0;               // what an empty texture unit reads
  std::vector<DataBuffer> buffers_;  // by block
  std::vector<SamplerObject> samplers_;
  std::vector<Framebuffer> framebuffers_;
  bool framebuffer_complete_ = false;  // the one that draws go to
  Texture* picture_ = nullptr;
  Statistics statistics_{};
  uint32_t draw_calls_ = 0;
  bool draws_ = true;
  size_t texture_bytes_ = 0;
};

}  // namespace kiv::gpu
