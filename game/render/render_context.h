#pragma once

#include "game/engine/resource.h"
#include "game/render/draw_order.h"
#include "game/render/draw_record.h"
#include "game/render/drawable.h"
#include "game/render/matrix_stacks.h"
#include "guest/lock.h"

namespace tavrin {

struct Camera;
struct RenderTargetSet;
struct Texture;

// A drawable in a render list, which doesn't keep it alive.
struct RenderListEntry {
  Be<guest::Address> address;  // also once it has died
  WeakPtr<Drawable> drawable;
};
GUEST_SIZE(RenderListEntry, 16);

// One pass of the frame: what is drawn into a target, and with which camera. Found by name:
// GetOrCreateResource<RenderContext>(name). It is drawn once it is registered (see frame.h).
struct RenderContext : Extends<RenderContext, Resource> {
  static constexpr Slot<9, void()> kBuildFrame{};

  static constexpr int32_t kKind = 7;

  RenderContext();
  ~RenderContext();

  MatrixStacks matrices;                       // +88: while draws are recorded
  guest::CriticalSection list_lock;            // +2020
  Vector<RenderListEntry> drawables;           // +2048
  Be<uint32_t> visited;                        // +2064: drawables in the last frame
  Be<uint32_t> priority = draw_order::kWorld;  // +2068: low ones are drawn first
  Atomic<bool> enabled = true;                 // +2072

  Be<bool> clears_colour, clears_depth, clears_stencil;  // +2073: before it is drawn
  Be<uint32_t> clear_colour;                             // +2076: alpha, red, green, blue
  Be<uint32_t> clear_stencil;
  Be<float> clear_depth = 1;

  // Changed by the functions below, as they are read while the context is drawn.
  RefPtr<RenderTargetSet> target;   // +2088: the screen at first; without one, nothing is drawn
  RefPtr<Texture> resolve_texture;  // +2092: in place of the target's own
  RefPtr<Camera> camera;            // +2096: without one, that of the context before
  Be<bool> resolves = true;         // +2100
  Be<uint32_t> recorded;            // +2104: draws in the last frame

  // Values for draws that are recorded from now on (see DrawRecord).
  Be<bool> omits_geometry;  // +2108
  Be<bool> half_pixel;
  Be<bool> depth_write = true, depth_test = true;
  Be<bool> has_colour;                       // +2112
  Be<BlendMode> blend = BlendMode::kOpaque;  // +2116
  Colour colour{1, 1, 1, 1};                 // +2120
  Colour colour_factor{1, 1, 1, 1};          // +2136
  Colour vector_factor{1, 1, 1, 1};
  Be<bool> effect_flag = true;  // +2168
  Be<bool> spins;

  guest::CriticalSection unused_2172;
  Be<uint32_t> written_buffer = 1u, read_buffer;  // +2200
  Vector<Ptr<DrawRecord>> records[2];             // +2208: one is filled while the other is drawn

  // The same as the fields above.
  Vector4 vector_a, vector_b;        // +2240
  PathSegment path;                  // +2272
  Be<float> scalar_b = 1, scalar_a;  // +2324
  Ptr<void> callback_argument;       // +2332
  DrawRecord::Callback callback;     // +2336
  Be<uint32_t> callback_value;       // +2340
  Be<uint32_t> unused_2344;
  Be<bool> unused_2348 = true;
  Be<bool> shown[2];  // whether it was enabled when the records were filled

  // Lets all drawables record their draws. It is the current context meanwhile.
  void BuildFrame() { Virtual(kBuildFrame); }

  // Shows a drawable until it dies or isn't active any more, and makes it active.
  void AddDrawable(Drawable* drawable);
  void ClearDrawables();
  // A change waits until no frame is drawn.
  void SetTarget(RefPtr<RenderTargetSet> target);
  void SetResolveTexture(RefPtr<Texture> texture);
  void SetCamera(RefPtr<Camera> camera);
  // Changes nothing when there is no target of this name.
  void SetTargetByName(const char* target);

  // Values of the draws that are recorded from now on.
  void ReplaceColour(bool has_colour, const Colour& colour);
  void SetEffectValues(const Vector4& a, const Vector4& b, float scalar);
  // Changes nothing without an argument and a function.
  void SetDrawCallback(void* argument, DrawRecord::Callback callback, uint32_t value);
  void ClearDrawCallback();

  // Records a draw, unless there is no part or effect.
  void SubmitDrawRecord(RefCountedObject* owner, MeshPart* part, uint32_t section,
                        RenderResource* effect, Material* material, int32_t layer, bool tag);
  // Draws what was recorded for the last frame. The target has begun.
  void RenderPass(MatrixStacks* stacks);
};
GUEST_SIZE(RenderContext, 2352);

// The target that most contexts draw into.
inline constexpr title::Text kMainTarget{0x8202783C};

// Shows something in the context of this name, and the whole context. Nothing happens when there is
// none of this name.
void ShowInContext(const char* context, Drawable* drawable);
void ShowContext(const char* context, bool shown);

}  // namespace tavrin
