#include <benchmark/benchmark.h>

#include <ctime>

#include "bench/allocations.h"
#include "game/core/title.h"
#include "game/engine/resource_cache.h"
#include "tests/game/render/render_scene.h"

namespace tavrin {
namespace {

double ThreadMilliseconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// A frame of 1,000 drawables with 100 materials, recorded, sorted and drawn. May take the game's
// thread 1.5 ms, and no host memory.
void Frame(benchmark::State& state) {
  constexpr int kCount = 1000, kMaterials = 100;
  RenderScene scene(64, 36, false);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto camera = scene.MakeFlatCamera(16, 9);
  const auto context = scene.MakeContext(10, target.get(), camera.get());
  std::vector<Picture*> pictures;
  for (int i = 0; i < kCount; ++i) {
    pictures.push_back(scene.Show(
        context.get(), {static_cast<float>(i % 160) / 10, static_cast<float>(i % 90) / 10, 0},
        {0.1f, 0.1f}, {1, 1, 1, i % 2 ? 0.5f : 1}));
    if (i >= kMaterials) pictures[i]->material = pictures[i % kMaterials]->material;
  }
  for (int i = 0; i < 10; ++i) scene.Frame();

  const int64_t allocations = CountAllocations();
  const double start = ThreadMilliseconds();
  for (auto _ : state) scene.Frame();
  const auto per_frame = [&](double sum) { return sum / static_cast<double>(state.iterations()); };
  state.counters["thread_ms"] = per_frame(ThreadMilliseconds() - start);
  state.counters["allocations"] = per_frame(static_cast<double>(CountAllocations() - allocations));
}
BENCHMARK(Frame)->Unit(benchmark::kMillisecond)->UseRealTime();

// What each draw of a model passes to its effect.
void ApplyEffect(benchmark::State& state) {
  RenderScene scene(64, 64, false);
  *title::Global<RefPtr<Camera>>{0x82703AB8} = new Camera;  // that of the render pass
  const auto effect = GetOrLoadResource<RenderResource>("data\\effects\\standard.fx", true);
  if (!effect->effect) return state.SkipWithError("the effect doesn't compile");
  const RefPtr<Material> material = new Material;
  for (auto _ : state) effect->Apply(material.get());
}
BENCHMARK(ApplyEffect);

}  // namespace
}  // namespace tavrin
