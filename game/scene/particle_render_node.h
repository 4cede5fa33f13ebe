#pragma once

#include "game/scene/scene_node.h"

namespace tavrin {

struct Material;
struct ParticleEmitter;

// Shows the particles of an emitter: as quads that face the camera, of which one draw has many, or
// as models.
struct ParticleRenderNode : Extends<ParticleRenderNode, SceneNode> {
  explicit ParticleRenderNode(ParticleEmitter* emitter);
  ~ParticleRenderNode();

  WeakPtr<ParticleEmitter> emitter;                // +300
  RefPtr<Material> quad_material, model_material;  // +312
};
GUEST_SIZE(ParticleRenderNode, 320);

// Makes what all of them share. Once, at start.
void ParticleQuadBatchSetup();

}  // namespace tavrin
