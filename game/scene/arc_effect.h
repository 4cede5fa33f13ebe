#pragma once

#include "game/core/cubic_path.h"
#include "game/render/draw_record.h"
#include "game/scene/game_object.h"

namespace tavrin {

struct GpuSurface;
struct Material;
struct RenderObject;
struct ResourceNode;

// Lightning: a root arc, and followers that run from it to surfaces around. Random values lie
// between two of these.
struct ArcEffectDefinition : Extends<ArcEffectDefinition, Definition> {
  ArcEffectDefinition();
  ~ArcEffectDefinition();

  Be<BlendMode> blend = BlendMode::kAdd;               // +360
  Vector4 wobble_scale{0.1f, 0.05f, 0.025f, 0.0125f};  // +364: how far the four waves go
  Be<float> refresh_interval = 0.1f;                   // +380: seconds from one shape to the next
  Vector4 frequency_min{5, 11, 23, 47}, frequency_max{frequency_min};  // +384: of the waves
  Be<int32_t> follower_count = 10;                                     // +416
  PathBuffer model_name, texture_name, second_texture_name;            // +420
  Vector4 tint_a_low{1, 1, 1, 1}, tint_a_high{1, 1, 1, 1};             // +1200
  Vector4 tint_b_low{1, 1, 1, 1}, tint_b_high{1, 1, 1, 1};             // +1232
  Be<float> root_width = 0.1f;                                         // +1264
  Be<float> follower_width = 0.5f;                                     // +1268: of the root's
  PathBuffer impact_effect_name;                                       // +1272
  RefPtr<Definition> impact_effect;            // +1532: where a follower lands
  RefPtr<GpuSurface> texture, second_texture;  // +1536
  RefPtr<RenderObject> model;                  // +1544: nothing shows it
  Vector3 end_point{0, 0, 1};                  // +1548: of the root

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ArcEffectDefinition, 1560);

// One ribbon.
struct Arc : TrackedObject {
  Be<float> root_share;             // +0: where on the root it ends; of followers
  Vector3 start, direction;         // +4: it leaves its start in this direction
  RefPtr<ResourceNode> node;        // +28: shows it
  PathSegment path;                 // +32
  Vector4 frequencies, amplitudes;  // +84: of its waves
  Be<uint32_t> turn;                // +116: sets when it looks for a new start
};
GUEST_SIZE(Arc, 120);

struct ArcEffect : Extends<ArcEffect, GameObject> {
  explicit ArcEffect(ArcEffectDefinition* definition);
  ~ArcEffect();

  RefPtr<ArcEffectDefinition> arc_definition;  // +184
  Vector3 unused_188{0, 0, 1};
  Be<float> phase;  // +200
  Vector4 unused_204[2];
  Vector<Ptr<Arc>> arcs;      // +236: owned; the first is the root
  Colour tint_a, tint_b;      // +252
  RefPtr<Material> material;  // +284: of all arcs
  Be<double> refreshed;       // +288: when they got their shape

  // A point of the root with its waves, by its share of the way.
  Vector3 PathPoint(float share) const;
};
GUEST_SIZE(ArcEffect, 296);

}  // namespace tavrin
