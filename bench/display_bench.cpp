#include <benchmark/benchmark.h>

#include "game/core/globals.h"
#include "game/display/frame_presenter.h"
#include "game/engine/preload.h"
#include "game/engine/timer_table.h"
#include "game/render/display_settings.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/scene/screen_picture.h"
#include "runtime/file_system.h"
#include "tests/gpu/offscreen.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

// An empty frame of the game in its full size, without the filters and with them. They may take 6
// ms in the software renderer.
void PresentFrame(benchmark::State& state) {
  kiv::filesystem::GetFileSystem().RegisterDevice("game:", tests::TitleFolder());
  kiv::filesystem::GetFileSystem().RegisterDevice("data", tests::TitleFolder() + "/data");
  const tests::Offscreen offscreen(1280, 720, false);
  InitTimers();
  ResetDisplaySettings();
  RefPtr<FramePresenter> presenter = new FramePresenter;
  presenter->Start();
  presenter->splash_context->enabled = false;
  for (const PathBuffer& path : FindFilesToPreload("data\\effects\\", nullptr))
    (GetOrLoadResource<RenderResource>(path.c_str(), true).get())->Load(true);
  const bool filters = state.range(0) != 0;
  presenter->source_context->enabled = filters;
  for (uint32_t i = 0; i < presenter->filter_count; ++i)
    presenter->filter_contexts[i]->enabled = filters;
  presenter->composite->visible = filters;
  for (auto _ : state) {
    UpdateTimers();
    GfxBeginFrame();
    presenter->Update(0);
  }
  presenter.Reset();
  DestroyPendingObjects();
  ReleaseGlobals();
  kiv::filesystem::GetFileSystem().Unregister("game:");
  kiv::filesystem::GetFileSystem().Unregister("data");
}
BENCHMARK(PresentFrame)
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
}  // namespace tavrin
