#include <benchmark/benchmark.h>

#include "game/render/camera.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"

namespace tavrin {
namespace {

constexpr int kCount = 1000;

struct Thing : Extends<Thing, Drawable> {
  RefPtr<RenderResource> effect;
};
bool DrawThing(Thing* thing) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, &thing->local);
  GfxSubmitToCurrent(thing, static_cast<MeshPart*>(guest::ToHost(guest::kHeap.start)), 0,
                     thing->effect.get(), nullptr, 0, false);
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}
GUEST_TABLE(Thing, 0, {2, Fn<DrawThing>});

void BuildFrame(benchmark::State& state) {
  const RefPtr<RenderContext> context = new RenderContext;
  context->target = new RenderTargetSet(64, 64, 0);
  context->camera = new Camera;
  RegisterRenderContext(context.get());
  RefPtr<RenderResource> effects[8];
  for (auto& effect : effects) effect = new RenderResource;
  std::vector<RefPtr<Thing>> things;
  for (int i = 0; i < kCount; ++i) {
    things.push_back(new Thing);
    things[i]->effect = effects[i * 7 % 8];
    MatrixTranslate(&things[i]->local, 0, 0, static_cast<float>(i * 7919 % kCount));
    RenderContextAddDrawable(context.get(), things[i].get());
  }
  for (auto _ : state) GfxBeginFrame();
}
BENCHMARK(BuildFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
