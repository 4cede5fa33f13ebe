/*
 * Writes the drawing thread's calls as commands into blocks of memory, which Publish hands over
 * one after another. Record puts a header with a function and a size before a command's bytes, so
 * Run can be called without knowing the type. Reserve takes room for vertices, indices and
 * constants from the same blocks. Present hands over the last block and empties them for the next
 * frame.
 */
#include "runtime/gpu/commands.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <new>

#include "runtime/gpu/replay.h"

namespace kiv::gpu {
namespace {

constexpr size_t kConstantsAlignment = 256;  // the most that OpenGL may ask for

// Each frame uses the same blocks in the same order, so a frame like the last one finds them large
// enough.
struct Recorder {
  // Held by pointer, so a block stays where it is when the list grows. A block's number is its
  // index here.
  std::vector<std::unique_ptr<Block>> blocks;
  size_t open = 0;
  uint32_t epoch = 0;  // that of the blocks before the open one
  VerticesCommand vertices{};
  Texture* textures[kTextureUnits] = {};
  std::vector<CopyCommand*> unread_copies;  // in the open block
};
Recorder& GetRecorder() {
  static auto* const recorder = new Recorder;
  return *recorder;
}
constinit std::atomic<uint32_t> frame{1};

Block& OpenBlock(size_t commands, size_t data) {
  Recorder& recorder = GetRecorder();
  if (recorder.open < recorder.blocks.size()) {
    Block& block = *recorder.blocks[recorder.open];
    if (block.commands_used + commands <= Block::kCommandsSize &&
        block.data_used + data <= block.data_size)
      return block;
    if (block.commands_used || block.data_used) {
      // Read while open still counts this block: after the first one it is CurrentEpoch(), and
      // later ones keep that number.
      recorder.epoch = Epoch();
      // They point into the block that goes out now, and CopyTarget must not write there any more.
      recorder.unread_copies.clear();
      Publish(&block);
      ++recorder.open;
      return OpenBlock(commands, data);
    }
    recorder.blocks.resize(recorder.open);  // too small even when empty
  }
  const auto number = static_cast<uint32_t>(recorder.open);
  recorder.blocks.push_back(
      std::make_unique<Block>(number, std::max(Block::kDataSize, std::bit_ceil(data))));
  return *recorder.blocks.back();
}

template <class T>
void Run(Replay& replay, const void* command) {
  replay.Do(*static_cast<const T*>(command));
}

template <class T>
T* Record(const T& command) {
  static_assert(std::is_trivially_copyable_v<T> && alignof(T) <= alignof(CommandHeader));
  constexpr size_t kAlignment = alignof(CommandHeader);
  // The size is rounded up so that the next header is aligned: with 8, a command of 20 bytes takes
  // 24.
  constexpr size_t kSize =
      sizeof(CommandHeader) + (sizeof(T) + kAlignment - 1) / kAlignment * kAlignment;
  Block& block = OpenBlock(kSize, 0);
  std::byte* const room = block.commands.get() + block.commands_used;
  ::new (room) CommandHeader{&Run<T>, kSize};
  block.commands_used += kSize;
  return ::new (room + sizeof(CommandHeader)) T(command);
}

void RecordDraw(const DrawCommand& command) {
  Recorder& recorder = GetRecorder();
  const auto is_bound = [&](const Texture* t) { return std::ranges::count(recorder.textures, t); };
  // This draw may read the bound textures, so copies into them can't be dropped any more.
  std::erase_if(recorder.unread_copies, [&](const auto* copy) { return is_bound(copy->texture); });
  Record(command);
}

}  // namespace

uint32_t FrameNumber() { return frame.load(); }

// A back end that starts in the middle of a frame doesn't get the rest of that frame.
uint32_t Epoch() {
  const Recorder& recorder = GetRecorder();
  return recorder.open ? recorder.epoch : CurrentEpoch();
}

std::byte* Reserve(size_t size, size_t alignment, Place* place) {
  // Asks for the most that rounding can add. The alignment needn't be a power of two: 100 bytes
  // used and 12 give 108.
  Block& block = OpenBlock(0, size + alignment);
  const size_t start = (block.data_used + alignment - 1) / alignment * alignment;
  block.data_used = start + size;
  *place = {block.number, static_cast<uint32_t>(start)};
  return block.data.get() + start;
}

void SetStates(const States& states) { Record(StatesCommand{states}); }
void SetProgram(Program* program) { Record(ProgramCommand{program}); }

void SetConstants(Stage stage, const void* data, size_t size) {
  Place place;
  // Filled before Record, which may open another block and publish this one.
  std::memcpy(Reserve(size, kConstantsAlignment, &place), data, size);
  Record(ConstantsCommand{place, static_cast<uint32_t>(size), stage});
}

void SetTexture(int unit, Texture* texture, const Sampler& sampler) {
  GetRecorder().textures[unit] = texture;
  Record(TextureCommand{texture, sampler, unit});
}

void SetVertices(Place place, uint32_t stride, const VertexFormat& format) {
  VerticesCommand& last = GetRecorder().vertices;
  // The same format needs just the new place. Present clears the last one, so a frame doesn't lean
  // on the frame before.
  if (last.stride == stride && last.format == format)
    Record(VertexPlaceCommand{place});
  else
    Record(last = VerticesCommand{place, stride, format});
}
void SetIndices(Place place) { Record(IndicesCommand{place}); }

void Draw(Primitive primitive, uint32_t first_vertex, uint32_t count) {
  RecordDraw({primitive, false, first_vertex, count});
}
void DrawIndexed(Primitive primitive, uint32_t first_index, uint32_t count) {
  RecordDraw({primitive, true, first_index, count});
}

void SetTargets(const Targets& targets) { Record(TargetsCommand{targets}); }
void Clear(const ClearValues& values) { Record(ClearCommand{values}); }
void CopyTarget(Target* source, const Area& area, Texture* texture, int x, int y, bool is_last) {
  // Each of the title's contexts asks for the same copies, which hardly anybody looks at.
  const CopyCommand command{source, texture, area, x, y, is_last};
  auto& unread = GetRecorder().unread_copies;
  // An earlier copy that no draw has read yet and that this one repeats loses its source and
  // leaves the list.
  for (CopyCommand* const copy : unread)
    if (copy->CopiesSame(command)) copy->source = nullptr;
  std::erase_if(unread, [](const CopyCommand* copy) { return !copy->source; });
  unread.push_back(Record(command));
}

void SetTexels(Texture* texture, std::unique_ptr<std::byte[]> texels) {
  Record(TexelsCommand{texture, texels.get()});
  Recorder& recorder = GetRecorder();
  // After Record, which may change the open block, so the texels live as long as their command.
  recorder.blocks[recorder.open]->texels.push_back(std::move(texels));
}

void Present(Texture* picture) {
  Record(PresentCommand{picture, frame});
  Recorder& recorder = GetRecorder();
  recorder.unread_copies.clear();  // a later frame may read them
  if (Publish(recorder.blocks[recorder.open].get())) WaitForFrame(frame);
  recorder.open = 0;
  recorder.vertices = {};
  for (const auto& block : recorder.blocks) {
    block->commands_used = block->data_used = 0;
    block->texels.clear();
  }
  // Last, as the command and the wait above need this frame's number.
  ++frame;
}

}  // namespace kiv::gpu
