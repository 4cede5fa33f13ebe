#include "game/scene/arc_effect.h"

#include <algorithm>
#include <cmath>

#include "console/random.h"
#include "game/core/globals.h"
#include "game/core/random.h"
#include "game/core/weight_curves.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

constexpr const char* kRibbonName = "ArcRibbon";
constexpr const char* kRibbonEffect = "data\\effects\\arc.fx";
constexpr title::Global<RefPtr<RenderObject>> kRibbon{0x82703000};
constexpr uint32_t kSegments = 24;

// Followers end on the root, between these shares of its length.
constexpr float kFirstShare = 0.1f, kLastShare = 0.9f;
// They start on surfaces below the effect, at most this far to the side and this far down.
constexpr float kReach = 0.5f, kDepth = 1;
constexpr int32_t kMostFollowers = 100;
constexpr double kSearchInterval = 0.4;  // seconds until a follower looks for a new start

constexpr Float3 kAxisX{1, 0, 0}, kAxisZ{0, 0, 1};

// A strip from 0 to 1 on the y axis. The effect bends it.
void BuildRibbon() {
  const RefPtr<RenderObject> ribbon = GetOrCreateResource<RenderObject>(kRibbonName);
  if (!ribbon) return;
  MeshPart* const part = ribbon->GetPart(0);
  VertexArray* const vertices = &part->vertices;
  vertices->AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  constexpr Float2 kCorners[] = {{-0.5f, 0}, {0.5f, 0}, {0.5f, 1},
                                 {-0.5f, 0}, {0.5f, 1}, {-0.5f, 1}};
  constexpr uint32_t kCount = std::size(kCorners);
  vertices->Resize(kSegments * kCount);
  const VertexStream stream = vertices->FindStream(VertexUsage::kPosition, 0);
  for (uint32_t i = 0; stream && i < vertices->count; ++i) {
    const Float2 corner = kCorners[i % kCount];
    stream.At<Vector3>(i) =
        Vector3(corner.x, (static_cast<float>(i / kCount) + corner.y) / kSegments, 0);
  }
  part->sections[0]->SetEffect(kRibbonEffect);
  part->sections[0]->count = +vertices->count;
  ribbon->Load(true);
  *kRibbon = ribbon;
}

Float4 RandomBetween(Float4 low, Float4 high) { return low + (high - low) * RandomFloat(); }

void ChooseWaves(const ArcEffectDefinition& definition, Arc* arc) {
  const Float4 low = definition.frequency_min, range = Float4(definition.frequency_max) - low;
  const float w = RandomFloat(), z = RandomFloat(), y = RandomFloat(), x = RandomFloat();
  arc->frequencies = low + Float4{range.x * x, range.y * y, range.z * z, range.w * w};
  arc->amplitudes = Float4(definition.wobble_scale) * RandomSigned();
}

void ChooseTints(ArcEffect* effect) {
  const ArcEffectDefinition& definition = *effect->arc_definition;
  effect->tint_a = RandomBetween(definition.tint_a_low, definition.tint_a_high);
  effect->tint_b = RandomBetween(definition.tint_b_low, definition.tint_b_high);
}

// Takes its node away, too: otherwise the scene would show it again with the effect's others.
void DeleteArc(ArcEffect* effect, uint32_t index) {
  const Arc* const arc = effect->arcs[index];
  auto& nodes = effect->attached_nodes;
  const auto is_of_arc = [=](const NodeAttachment& each) { return each.node == arc->node; };
  nodes.erase(std::remove_if(nodes.begin(), nodes.end(), is_of_arc), nodes.end());
  delete arc;
  effect->arcs.erase(effect->arcs.begin() + index);
}
void DeleteArcs(ArcEffect* effect) {
  while (!effect->arcs.empty()) DeleteArc(effect, effect->arcs.size() - 1);
}

// Bends an arc from its start to where it ends: the root at a fixed point, the others on the root.
void LayArc(ArcEffect* effect, uint32_t index) {
  Arc* const arc = effect->arcs[index];
  if (index == 0) arc->start = effect->GetPosition();
  const Vector3 end =
      index == 0 ? effect->arc_definition->end_point : effect->PathPoint(arc->root_share);
  arc->path.Build(arc->start, arc->direction, end, kAxisZ);
}

// Puts the shape of the node's arc into the draws that follow.
void ArcPreDraw(ArcEffect* effect, SceneNode* node) {
  GfxReplaceColour(effect->tint_a);
  const auto& arcs = effect->arcs;
  uint32_t i = 0;
  while (i < arcs.size() && arcs[i]->node.get() != node) ++i;
  if (i == arcs.size()) return;
  const Arc* const arc = arcs[i];
  const ArcEffectDefinition& definition = *effect->arc_definition;
  LayArc(effect, i);
  GfxSetEffectScalar(definition.root_width * (i == 0 ? 1 : +definition.follower_width));
  GfxSetEffectValues(arc->amplitudes, arc->frequencies, effect->phase);
  GfxSetEffectPath(arc->path);
}

void ArcPostDraw(ArcEffect*, SceneNode*) { GfxResetColour(); }

// The first one is the root.
void ArcEffectAddArc(ArcEffect* effect) {
  Arc* const arc = new Arc;
  if (!arc) return;
  const ArcEffectDefinition& definition = *effect->arc_definition;
  arc->node = new ResourceNode;
  if (ResourceNode* const node = arc->node.get()) {
    node->model = *kRibbon;
    node->material = effect->material;
    node->depth_write = false;
    node->blend = definition.blend;
    node->SetDrawCallbacks(effect, Fn<ArcPreDraw>, Fn<ArcPostDraw>);
    effect->AttachNode(arc->node, kObjectsContext);
  }
  arc->turn = static_cast<uint32_t>(console::Rand());
  ChooseWaves(definition, arc);
  const Float3 centre = effect->GetPosition();
  const float y = RandomSigned(), x = RandomSigned();
  arc->start = centre + Float3{x, y, 0};
  arc->direction = kAxisZ;
  if (!effect->arcs.empty())
    arc->root_share = kFirstShare + RandomFloat() * (kLastShare - kFirstShare);
  effect->arcs.push_back(arc);
}

void ArcEffectSpawnArcs(ArcEffect* effect) {
  ArcEffectAddArc(effect);
  const int32_t followers =
      std::min<int32_t>(effect->arc_definition->follower_count, kMostFollowers);
  for (int32_t i = 0; i < followers; ++i) ArcEffectAddArc(effect);
}

// Looks for a surface that a follower can start from. Without one, the follower ends. Returns
// whether it stays.
bool ArcEffectRetargetArc(ArcEffect* effect, uint32_t index) {
  Arc* const arc = effect->arcs[index];
  const Vector3 from = effect->PathPoint(arc->root_share);
  const float y = RandomSigned() * kReach, x = RandomSigned() * kReach;
  const Vector3 to = Float3(effect->GetPosition()) + Float3{x, y, -kDepth};
  CollisionHit hit;
  if (CollideWithRegisteredMeshes(from, to, &hit)) {
    arc->start = hit.point;
    arc->direction = Float3(hit.normal) * kReach;
    if (Definition* const impact = effect->arc_definition->impact_effect.get())
      impact->Spawn(hit.point);
    return true;
  }
  DeleteArc(effect, index);
  return false;
}

void ArcEffectUpdate(ArcEffect* effect) {
  const bool is_first = effect->update_count <= 1u;
  if (is_first && !effect->arcs.empty()) LayArc(effect, 0);
  for (uint32_t i = 1; i < effect->arcs.size();) {
    const double shift = effect->arcs[i]->turn / 60.0;
    const bool is_due = is_first || TimerIsDue(kSearchInterval, effect->clock, shift);
    if (!is_due || ArcEffectRetargetArc(effect, i)) ++i;
  }
  const double now = TimerGetTime(effect->clock);
  const ArcEffectDefinition& definition = *effect->arc_definition;
  if (definition.refresh_interval > static_cast<float>(now - effect->refreshed)) return;
  for (const Ptr<Arc>& arc : effect->arcs) ChooseWaves(definition, arc);
  ChooseTints(effect);
  effect->refreshed = now;
}

void ArcEffectDeactivate(ArcEffect* effect) {
  GameObjectDeactivateRecursive(effect);
  DeleteArcs(effect);
}

}  // namespace

ArcEffect::ArcEffect(ArcEffectDefinition* from)
    : Extends(from), arc_definition(from), phase(RandomFloat()), material(new Material) {
  if (!*kRibbon) BuildRibbon();
  if (material) {
    material->SetTexture(0, from->texture.get());
    material->SetTexture(4, from->second_texture.get());
    material->cull = Material::Cull::kNone;
  }
  ChooseTints(this);
}
ArcEffect::~ArcEffect() { DeleteArcs(this); }

Vector3 ArcEffect::PathPoint(float share) const {
  if (arcs.empty()) return {};
  const Arc& root = *arcs[0];
  const auto wave = [&](float amplitude, float frequency) {
    return amplitude * std::sin(frequency * share);
  };
  const Float4 a = root.amplitudes, f = root.frequencies;
  const float wobble =
      (wave(a.x, f.x) + wave(a.y, f.y) + wave(a.z, f.z) + wave(a.w, f.w)) * BellCurveWeight(share);
  const Float3 point = root.path.Eval(share), next = root.path.Eval(share + 0.01f);
  const Float3 forward = Normalized(next - point, kAxisZ);
  const bool is_upright = std::abs(Dot(kAxisX, forward)) < std::abs(Dot(kAxisZ, forward));
  const Float3 side =
      Normalized(is_upright ? Cross(kAxisX, forward) : Cross(forward, kAxisZ), kAxisZ);
  const Float3 up = Normalized(Cross(side, forward), kAxisZ);
  return Float3(point) + side * wobble - up * wobble;
}

GUEST_TABLE(ArcEffect, 0, {kOnFrame, Fn<ArcEffectUpdate>}, {kOnCreated, Fn<ArcEffectSpawnArcs>},
            {kDeactivate, Fn<ArcEffectDeactivate>});
RELEASE_AT_END(ResetGlobal(kRibbon));

}  // namespace tavrin
