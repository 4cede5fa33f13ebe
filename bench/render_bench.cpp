#include <benchmark/benchmark.h>

#include <filesystem>

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "tests/folder.h"
#include "tests/gpu/d3d_scene.h"
#include "tests/title/title.h"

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

// What each draw of a model passes to its effect.
void ApplyEffect(benchmark::State& state) {
  const tests::GameFolder folder;
  std::filesystem::copy(tests::TitleFolder() + "/data", folder.path / "data",
                        std::filesystem::copy_options::recursive);
  tests::D3dScene scene(64, 64, false);
  SetWrapperDevice(scene.device);
  SetGraphicsDevice(scene.device, &scene.front.header);
  *title::Global<RefPtr<Camera>>{0x82703AB8} = new Camera;  // that of the render pass
  const auto effect = GetOrLoadResource<RenderResource>("data/effects/standard.fx", true);
  if (!effect->effect) return state.SkipWithError("the effect doesn't compile");
  const RefPtr<Material> material = new Material;
  for (auto _ : state) RenderResourceApply(effect.get(), material.get());
}
BENCHMARK(ApplyEffect);

}  // namespace
}  // namespace tavrin
