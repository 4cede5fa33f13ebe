#include "console/effect.h"
#include "game/core/title.h"
#include "game/engine/timer_table.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/material.h"
#include "game/render/mesh_part.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"

// Draws what a context has recorded.
namespace tavrin {
namespace {

constexpr title::Float kSpinSpeed{0x82001958};  // in radians a second

// Draws that follow one another share what their effect needs before and after.
class EffectRun {
 public:
  ~EffectRun() { Use(nullptr); }

  void Use(console::Effect* effect) {
    if (effect == effect_) return;
    if (effect_) effect_->End();
    effect_ = effect;
    if (effect_) effect_->Begin(&pass_count_, 0);
  }
  void Draw(MeshPart* part, uint32_t section) {
    effect_->CommitChanges();
    for (uint32_t pass = 0; pass < pass_count_; ++pass) {
      if (effect_->BeginPass(pass) != 0) continue;
      DrawMeshSection(part, section);
      effect_->EndPass();
    }
  }

 private:
  console::Effect* effect_ = nullptr;
  Be<uint32_t> pass_count_;
};

void SetBlendMode(BlendMode mode) {
  // The factors are numbered as the graphics chip does.
  constexpr uint32_t kOne = 1, kZero = 0, kSourceColour = 4, kSourceAlpha = 6, kInverseAlpha = 7;
  constexpr struct {
    uint32_t blend, source, destination;
  } kModes[] = {{1, kSourceAlpha, kInverseAlpha},
                {1, kOne, kOne},
                {1, kZero, kSourceColour},
                {0, kSourceAlpha, kInverseAlpha}};
  const auto index = static_cast<uint32_t>(mode);
  if (index >= std::size(kModes)) return;
  DeviceSetRenderState(console::kBlendState, kModes[index].blend);
  DeviceSetRenderState(console::kSourceFactorState, kModes[index].source);
  DeviceSetRenderState(console::kDestinationFactorState, kModes[index].destination);
}

void LoadModelView(MatrixStacks* stacks, const DrawRecord& record) {
  if (!record.spins) {
    stacks->Load(MatrixStack::kModelView, record.model_view);
    return;
  }
  Matrix matrix = record.model_view;
  matrix.Rotate({0, 0, 1}, static_cast<float>(TimerNowSeconds()) * kSpinSpeed);
  stacks->Load(MatrixStack::kModelView, matrix);
}

void ApplyEffect(const DrawRecord& record) {
  if (Material* const material = record.material.get()) {
    material->vector_a = record.vector_a;
    material->vector_b = record.vector_b;
    material->scalar_a = record.scalar_a;
    material->path = record.path;
    material->scalar_b = record.scalar_b;
  }
  RenderResource* const effect = record.effect.get();
  effect->colour_factor = record.colour_factor;
  effect->vector_factor = record.vector_factor;
  effect->effect_flag = record.effect_flag;
  effect->Apply(record.material.get());
  if (record.has_colour) effect->SetColour(record.colour);
}

void Draw(DrawRecord* record, MatrixStacks* stacks, EffectRun* run) {
  const RefPtr<RefCountedObject> owner = record->owner.Lock();
  if (!owner) return;
  run->Use(record->effect->effect);
  if (!record->effect->effect) return;
  DeviceSetRenderState(console::kDepthTestState, record->depth_test);
  DeviceSetRenderState(console::kDepthWriteState, record->depth_write);
  DeviceSetRenderState(console::kHalfPixelState, record->half_pixel);
  LoadModelView(stacks, *record);
  if (record->callback_argument && record->callback)
    record->callback(record->callback_argument, record);
  ApplyEffect(*record);
  SetBlendMode(record->blend);
  run->Draw(record->part, record->section);
}

void ClearTarget(RenderContext* context) {
  uint32_t flags = 0;
  if (context->clears_colour) flags |= console::kClearColours;
  if (context->clears_depth) flags |= console::kClearDepth;
  if (context->clears_stencil) flags |= console::kClearStencil;
  if (flags)
    context->target->Clear(flags, context->clear_colour, context->clear_depth,
                           context->clear_stencil);
}

// How many triangles the next render pass draws.
int32_t RenderContextCountPrimitives(RenderContext* context) {
  context->read_buffer = GetDrawBufferIndex();
  uint32_t count = 0;
  for (const DrawRecord* record : context->records[context->read_buffer])
    if (record->effect && record->part)
      count += record->part->CountSectionPrimitives(record->section);
  return static_cast<int32_t>(count);
}

}  // namespace

void RenderContext::RenderPass(MatrixStacks* stacks) {
  ClearTarget(this);
  read_buffer = GetDrawBufferIndex();
  {
    EffectRun run;
    for (DrawRecord* record : records[read_buffer]) Draw(record, stacks, &run);
  }
  DeviceSetRenderState(console::kDepthTestState, 1);
  DeviceSetRenderState(console::kDepthWriteState, 1);
  SetBlendMode(BlendMode::kAlpha);
  if (!resolves) return;
  if (resolve_texture)
    target->ResolveTo(resolve_texture.get());
  else
    target->ResolveAll();
}

GUEST_FUNCTION(0x821FDD48, RenderContextCountPrimitives);
GUEST_ALIAS(0x821FE390, RenderContextRenderPass, RenderContext::RenderPass);

}  // namespace tavrin
