#include "game/scene/particle_render_node.h"

#include <algorithm>
#include <mutex>

#include "game/core/globals.h"
#include "game/render/camera.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/resource_node.h"

namespace tavrin {
namespace {

constexpr title::Text kQuadsName{0x8202C2CC};
constexpr title::Text kModelEffectName{0x8202C288}, kQuadEffectName{0x8202C2AC};
constexpr title::Global<RefPtr<RenderObject>> kQuads{0x827034E0};
constexpr title::Global<RefPtr<RenderResource>> kModelEffect{0x827034E4}, kQuadEffect{0x827034E8};
constexpr uint32_t kBatch = 75;  // quads of one draw

// Each vertex has the number of its quad.
void WriteQuads(VertexArray* vertices) {
  constexpr Float2 kCorners[] = {{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f},
                                 {-0.5f, -0.5f}, {0.5f, 0.5f},  {-0.5f, 0.5f}};
  vertices->AddElement(VertexUsage::kPosition, 0, VertexType::kFloat4, -1);
  vertices->Resize(kBatch * std::size(kCorners));
  const VertexStream stream = vertices->FindStream(VertexUsage::kPosition, 0);
  for (uint32_t i = 0; stream && i < vertices->count; ++i) {
    const Float2 corner = kCorners[i % std::size(kCorners)];
    const auto quad = static_cast<float>(i / std::size(kCorners));
    stream.At<Vector4>(i) = Vector4(corner.x, corner.y, 0, quad);
  }
}

// What the effect of the quads gets. Quads without a particle have no size.
struct QuadValues {
  Vector4 places[kBatch];  // in the scene, and the size
  Be<float> lives[kBatch];
  Vector4 colours[3];  // of the curve through a life
};

void FillQuads(ParticleEmitter* emitter, uint32_t first, uint32_t count, QuadValues* values) {
  const ParticleEmitterDefinition& particles = *emitter->particles;
  const Vector4* const curve[] = {&particles.colour_a, &particles.colour_b, &particles.colour_c};
  for (int i = 0; i < 3; ++i) values->colours[i] = Float4(*curve[i]) * emitter->strength;
  std::scoped_lock guard(emitter->buffer_lock);
  const auto& buffer = emitter->ReadBuffer();
  if (buffer.empty()) return;
  for (uint32_t i = 0; i < std::min(count, kBatch); ++i) {
    const ParticleRecord& particle = buffer[(first + i) % buffer.size()];
    const Float3 place = particle.position;
    values->places[i] = Vector4(place.x, place.y, place.z, particle.size);
    values->lives[i] = particle.life;
  }
}

// Before each draw of quads, on the thread that draws. The first particle's number and the end lie
// in the halves of the draw's value.
void ParticleBatchSetConstants(ParticleRenderNode* node, DrawRecord* record) {
  const RefPtr<ParticleEmitter> emitter = node->emitter.Lock();
  QuadValues values;
  const uint32_t first = record->callback_value >> 16, end = record->callback_value & 0xFFFF;
  if (emitter) FillQuads(emitter.get(), first, end - first, &values);
  RenderResource* const effect = record->effect.get();
  const auto set = [=](const char* name, const auto& value) {
    effect->SetValue(effect->FindParameter(name), &value, sizeof(value));
  };
  set("ParticlePlaces", values.places);
  set("ParticleLives", values.lives);
  set("ParticleColours", values.colours);
  set("ParticleGlow", Be<float>(record->blend == BlendMode::kAdd));
}

void DrawQuads(ParticleRenderNode* node, Material* material, uint32_t first, uint32_t count) {
  if (!*kQuads) return;
  for (uint32_t done = 0; done < count; done += kBatch) {
    const uint32_t start = first + done, end = first + std::min(done + kBatch, count);
    GfxSetDrawCallback(node, Fn<ParticleBatchSetConstants>, start << 16 | end);
    GfxSubmitToCurrent(node, kQuads->get()->GetPart(0), 0, kQuadEffect->get(), material,
                       node->layer, false);
  }
  GfxClearDrawCallback();
}

Matrix PlaceModel(const ParticleRecord& particle, const Matrix& camera, bool own_rotation) {
  Matrix matrix = own_rotation ? kIdentity : camera;
  matrix.position() = {};
  if (own_rotation) matrix.Rotate(particle.axis, particle.angle);
  matrix.Scale(particle.size);
  matrix.position() = particle.position;
  return matrix;
}

void DrawModels(ParticleEmitter* emitter, SceneNode* model, uint32_t first, uint32_t count) {
  const Camera* const camera = GetActiveCamera();
  if (!model->visible || !camera) return;
  const auto& buffer = emitter->ReadBuffer();
  for (uint32_t i = 0; i < count; ++i) {
    const ParticleRecord& particle = buffer[(first + i) % buffer.size()];
    const Matrix place = PlaceModel(particle, camera->world, emitter->particles->own_rotation);
    const Colour colour = Float4(particle.colour) * emitter->strength;
    GfxPushMatrix(MatrixStack::kModelView);
    GfxMultMatrix(MatrixStack::kModelView, place);
    GfxReplaceColour(colour);
    model->DrawContent();
    GfxPopMatrix(MatrixStack::kModelView);
  }
}

// What is shown for each particle. Null for quads.
SceneNode* ChooseModel(ParticleRenderNode* node, const ParticleEmitter& emitter) {
  if (emitter.target) return emitter.target.get();
  const ParticleEmitterDefinition& particles = *emitter.particles;
  ResourceNode* const model = particles.model.get();
  if (!model) return nullptr;
  model->SetLayer(node->layer);
  model->material = particles.model_texture ? node->model_material.get() : nullptr;
  return model;
}

void ParticleRenderNodeDraw(ParticleRenderNode* node) {
  const RefPtr<ParticleEmitter> emitter = node->emitter.Lock();
  if (!emitter || emitter->updates < 2 || emitter->ReadBuffer().empty()) return;
  emitter->ring_lock.lock();
  const uint32_t first = emitter->first, count = emitter->count;
  emitter->ring_lock.unlock();
  if (count == 0) return;

  // Particles have their places in the scene, not in the emitter.
  const Float3 place = node->local.position();
  GfxPushMatrix(MatrixStack::kModelView);
  GfxTranslate(MatrixStack::kModelView, -place.x, -place.y, -place.z);
  const ParticleEmitterDefinition& particles = *emitter->particles;
  GfxSetDepthTest(particles.depth_test);
  // Models that fade would leave holes in what is drawn later behind them.
  GfxSetDepthWrite(particles.depth_write && !particles.model);
  if (SceneNode* const model = ChooseModel(node, *emitter)) {
    DrawModels(emitter.get(), model, first, count);
  } else {
    GfxSetBlendMode(particles.blend);
    DrawQuads(node, node->quad_material.get(), first, count);
    if (particles.extra_pass) DrawQuads(node, node->model_material.get(), first, count);
  }
  GfxSetDepthWrite(true);
  GfxSetDepthTest(true);
  GfxResetColour();
  GfxSetBlendMode(BlendMode::kOpaque);
  GfxPopMatrix(MatrixStack::kModelView);
}

ParticleRenderNode* ParticleRenderNodeConstruct(void* storage, ParticleEmitter* emitter) {
  return ::new (storage) ParticleRenderNode(emitter);
}

}  // namespace

ParticleRenderNode::ParticleRenderNode(ParticleEmitter* from)
    : emitter(from), quad_material(new Material), model_material(new Material) {
  if (!*kQuads) ParticleQuadBatchSetup();
  const ParticleEmitterDefinition& particles = *from->particles;
  quad_material->SetTexture(0, particles.quad_texture.get());
  quad_material->SetTexture(1, particles.quad_detail.get());
  model_material->SetTexture(0, particles.model_texture.get());
  model_material->SetTexture(1, particles.model_detail.get());
}
ParticleRenderNode::~ParticleRenderNode() = default;

void ParticleQuadBatchSetup() {
  const RefPtr<RenderObject> quads = GetOrCreateResource<RenderObject>(kQuadsName);
  if (quads) {
    MeshPart* const part = quads->GetPart(0);
    WriteQuads(&part->vertices);
    part->sections[0]->count = +part->vertices.count;
    quads->Load(true);
  }
  *kQuads = quads;
  *kQuadEffect = GetOrLoadResource<RenderResource>(kQuadEffectName);
  *kModelEffect = GetOrLoadResource<RenderResource>(kModelEffectName);
}

GUEST_FUNCTION(0x821F0828, ParticleRenderNodeConstruct);
GUEST_FUNCTION(0x821F0B78, ParticleQuadBatchSetup);
GUEST_ALIAS(0x821F0A90, ParticleRenderNodeDestruct, guest::Destruct<ParticleRenderNode>);
GUEST_ALIAS(0x821F1600, ParticleRenderNodeDelete, guest::Delete<ParticleRenderNode>);
GUEST_FUNCTION(0x821F0FE8, ParticleRenderNodeDraw);
GUEST_FUNCTION(0x821F00D0, ParticleBatchSetConstants);
GUEST_TABLE(ParticleRenderNode, 0x8202C158, {kDrawContent, Fn<ParticleRenderNodeDraw>});
RELEASE_AT_END(ResetGlobal(kQuads); ResetGlobal(kModelEffect); ResetGlobal(kQuadEffect));

}  // namespace tavrin
