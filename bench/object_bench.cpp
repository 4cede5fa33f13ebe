// Effects: what a new one costs, and a frame with 200 objects.
#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "game/engine/timer_table.h"
#include "game/scene/game_object.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/screen_context.h"
#include "runtime/file_system.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

struct Effects {
  Effects() {
    kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
    InitTimers();
    UpdateTimers();
    RegisterDefinitionTypes();
    context->Update();
  }
  const RefPtr<ScreenContext> context = new ScreenContext;
};

void Spawn(benchmark::State& state, const char* name) {
  const Effects effects;
  const RefPtr<Definition> definition = FindDefinition(name);
  const int64_t before = CountAllocations();
  for (auto _ : state) {
    definition->Spawn({});
    effects.context->Clear();
    DestroyPendingObjects();
    DestroyPendingObjects();
  }
  state.counters["host allocations"] = benchmark::Counter(
      static_cast<double>(CountAllocations() - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(Spawn, Object, "data/objects/card.def");
BENCHMARK_CAPTURE(Spawn, Popup, "data/popup/chain_02.def");
BENCHMARK_CAPTURE(Spawn, Particles, "data/particles/chips.def");
BENCHMARK_CAPTURE(Spawn, Banner, "data/banner/record.def");

void UpdateObjects(benchmark::State& state) {
  const Effects effects;
  const RefPtr<Definition> definition = FindDefinition("data/objects/card.def");
  for (int i = 0; i < 200; ++i) definition->Spawn({});
  for (auto _ : state) {
    UpdateTimers();
    effects.context->Update();
  }
}
BENCHMARK(UpdateObjects)->Unit(benchmark::kMicrosecond);

// 2,000 particles of 50 emitters, as their workers move them.
void UpdateParticles(benchmark::State& state) {
  const Effects effects;
  const RefPtr<Definition> definition = FindDefinition("data/particles/chips.def");
  auto* const particles = static_cast<ParticleEmitterDefinition*>(definition.get());
  particles->lifetime = particles->particle_lifetime = 1e9f;
  std::vector<RefPtr<ParticleEmitter>> emitters;
  for (int i = 0; i < 50; ++i)
    emitters.push_back(static_cast<ParticleEmitter*>(definition->Spawn({}).get()));
  for (auto _ : state) {
    UpdateTimers();
    for (const auto& emitter : emitters) ParticleEmitterUpdate(emitter.get());
  }
}
BENCHMARK(UpdateParticles)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
