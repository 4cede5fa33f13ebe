#pragma once

#include "game/core/cubic_path.h"
#include "game/core/matrix.h"
#include "game/core/ref_counted_object.h"

namespace tavrin {

struct Material;
struct MeshPart;
struct RenderResource;

// How a draw is mixed with the picture behind it. Any other number keeps the mode before.
enum class BlendMode : int32_t { kAlpha, kAdd, kMultiply, kOpaque };

// One recorded draw with everything it needs later.
struct DrawRecord : TrackedObject {
  // What a draw may call before its effect gets its values.
  using Callback = FunctionPtr<void(void* argument, DrawRecord* record)>;

  Be<uint32_t> frame;               // +0: in which it was recorded
  WeakPtr<RefCountedObject> owner;  // +4: nothing is drawn once it has died
  Ptr<MeshPart> part;  // +16: not owned, so a model that is shown has to stay in the cache
  RefPtr<RenderResource> effect;
  RefPtr<Material> material;
  Be<uint32_t> section;           // +28: of the part
  Matrix model_view = kIdentity;  // +32
  Be<int32_t> layer;              // +96: low ones first
  Be<bool> depth_write = true;    // +100
  Be<bool> depth_test = true;     // +101
  Be<bool> has_colour;            // +102: in place of the material's
  Be<bool> half_pixel;            // +103
  Colour colour{1, 1, 1, 1};      // +104
  Vector4 vector_a{0, 0, 0, 1};   // +120: these go to the effect as they are
  Vector4 vector_b{0, 0, 0, 1};   // +136
  Be<float> scalar_a;             // +152
  Ptr<void> callback_argument;    // +156
  Callback callback;              // +160
  Be<uint32_t> callback_value;    // +164
  PathSegment path;               // +168: goes to the effect too
  Be<float> scalar_b = 1;         // +220
  Be<BlendMode> blend = BlendMode::kOpaque;
  Be<float> distance;                // +228: from the camera, squared
  Colour colour_factor{1, 1, 1, 1};  // +232: of the material's first vector, the colour
  Colour vector_factor{1, 1, 1, 1};  // of its second
  Be<bool> effect_flag = true;       // +264
  Be<bool> spins;                    // +265: about its upright axis
  Be<bool> tag;                      // +266: what the caller gave
};
GUEST_SIZE(DrawRecord, 268);

// A spare record, which still has the values of its last use, or a new one. Null when memory is
// used up.
DrawRecord* AcquireDrawRecord();
// Takes all records of a list back and empties it.
void RecycleDrawRecords(Vector<Ptr<DrawRecord>>* records);
// Frees them for good.
void DeleteDrawRecords(Vector<Ptr<DrawRecord>>* records);

}  // namespace tavrin
