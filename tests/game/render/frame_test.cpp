#include "game/render/frame.h"

#include <gtest/gtest.h>

#include <atomic>

#include "console/time.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "guest/heap.h"
#include "guest/thread.h"
#include "tests/game/render/render_scene.h"
#include "tests/system.h"

namespace tavrin {
namespace {

// A small picture of its own is drawn first, and shown twice in the large one.
TEST(Frames, DrawContextsByPriorityWithTheirCamerasAndTargets) {
  RenderScene scene;
  const auto picture = scene.MakeTexture(64, 64);
  const auto small = scene.MakeTarget(64, 64), large = scene.MakeTarget(scene.width, scene.height);
  small->textures[0] = picture.get();
  const auto wide = scene.MakeFlatCamera(16, 9), square = scene.MakeFlatCamera(1, 1);

  const auto over = scene.MakeContext(30, large.get(), wide.get());
  scene.Show(over.get(), {6, 1, 0}, {4, 7}, {1, 1, 1, 0.5f});
  const auto back = scene.MakeContext(20, large.get(), wide.get());
  back->clears_colour = back->clears_depth = true;
  back->clear_colour = 0xFF204060u;
  scene.Show(back.get(), {1, 2, 0}, {5, 5}, {1, 1, 1, 1}, picture.get());
  scene.Show(back.get(), {9, 2, 0}, {6, 5}, {1, 0.5f, 0.5f, 1}, picture.get());
  scene.Show(back.get(), {4, 3, -1}, {8, 1}, {0, 0, 0, 1});  // behind both
  const auto inner = scene.MakeContext(10, small.get(), square.get());
  inner->clears_colour = inner->clears_depth = true;
  inner->clear_colour = 0xFF00C000u;
  scene.Show(inner.get(), {0.25f, 0.25f, 0}, {0.5f, 0.25f}, {1, 1, 0, 1});
  scene.Show(inner.get(), {0.25f, 0.5f, 0}, {0.25f, 0.25f}, {1, 0, 0, 1});
  tests::ExpectPicture(scene.Capture(), "frame");
}

// Otherwise a frame between two pages is black.
TEST(Frames, ShowWhatWasOnWhenTheyWereRecorded) {
  RenderScene scene(64, 36);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto camera = scene.MakeFlatCamera(16, 9);
  const auto page = scene.MakeContext(10, target.get(), camera.get());
  const auto game = scene.MakeContext(20, target.get(), camera.get());
  for (RenderContext* context : {page.get(), game.get()}) context->clears_colour = true;
  scene.Show(page.get(), {0, 0, 0}, {16, 9}, {1, 0, 0, 1});
  scene.Show(game.get(), {0, 0, 0}, {16, 9}, {0, 0, 1, 1});
  game->enabled = false;
  const auto before = scene.Capture();
  page->enabled = false;
  game->enabled = true;
  EXPECT_EQ(scene.Capture(1).pixels, before.pixels);
  EXPECT_NE(scene.Capture(1).pixels, before.pixels);
}

TEST(Frames, ShowWhereTheViewerOfAStoppedRecordingJumps) {
  RenderScene scene(64, 36);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto context = scene.MakeContext(10, target.get(), scene.MakeFlatCamera(16, 9).get());
  scene.Show(context.get(), {0, 0, 0}, {16, 9}, {1, 0, 0, 1});
  const auto before = scene.Capture();
  context->ClearDrawables();
  scene.Show(context.get(), {0, 0, 0}, {16, 9}, {0, 0, 1, 1});
  const RefPtr<TimeSource> recording = new TimeSource;
  SetTimeSource(recording.get());
  for (int i = 0; i < 2; ++i) {
    GfxBeginFrame();
    GfxEndFrame();
  }
  SetTimeSource(nullptr);
  EXPECT_NE(scene.Capture(0).pixels, before.pixels);
}

// Otherwise neither the old cards nor the new ones are seen when a move is taken back.
TEST(Frames, ShowWhatHasBeenReplacedSinceTheyWereRecorded) {
  RenderScene scene(64, 36);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto context = scene.MakeContext(10, target.get(), scene.MakeFlatCamera(16, 9).get());
  context->clears_colour = true;
  Picture* const picture = scene.Show(context.get(), {0, 0, 0}, {16, 9}, {1, 0, 0, 1});
  const auto before = scene.Capture();
  const WeakPtr<Picture> replaced = picture;
  KeepWhileShown(picture);
  context->ClearDrawables();
  scene.Clear();
  EXPECT_EQ(scene.Capture(1).pixels, before.pixels);
  EXPECT_NE(scene.Capture(1).pixels, before.pixels);
  scene.Frame();
  EXPECT_FALSE(replaced.Lock());
}

TEST(Frames, LookTheSameInTiles) {
  RenderScene scene;
  const auto camera = scene.MakeFlatCamera(16, 9);
  const auto result = scene.MakeTexture(scene.width, scene.height);
  const auto target = scene.MakeTarget(scene.width, 64);
  target->textures[0] = result.get();
  const auto context = scene.MakeContext(10, target.get(), camera.get());
  context->clears_colour = context->clears_depth = true;
  for (int i = 0; i < 40; ++i) {
    const auto part = [i](float step, float size) {
      return std::fmod(static_cast<float>(i) * step, size);
    };
    scene.Show(context.get(), {part(5.3f, 14), part(3.7f, 7), part(1.9f, 9)}, {2, 2.5f},
               {part(0.31f, 1), part(0.17f, 1), 1, 1});
  }
  const auto screen = scene.MakeTarget(scene.width, scene.height);
  const auto over = scene.MakeContext(20, screen.get(), camera.get());
  scene.Show(over.get(), {0, 0, 0}, {16, 9}, {1, 1, 1, 1}, result.get());

  const auto capture = [&](std::initializer_list<console::Rectangle> tiles) {
    target->height = tiles.begin()->bottom;
    target->SetTiling(static_cast<uint32_t>(tiles.size()), 0, 2, 0, tiles.begin());
    target->CompleteLoad();
    return scene.Capture();
  };
  const tests::Picture tiled = capture({{0, 0, 320, 64}, {0, 64, 320, 128}, {0, 128, 320, 180}});
  const tests::Picture whole = capture({{0, 0, 320, 180}});
  EXPECT_EQ(tiled.pixels, whole.pixels);
  EXPECT_NE(whole.At(10, 10), whole.At(160, 90));
}

// One sanitizer keeps freed blocks for a while, and the other takes a minute for that many frames.
#if !defined(GUEST_ADDRESS_SANITIZER) && !defined(GUEST_THREAD_SANITIZER)
TEST(Frames, NeedNoMoreMemoryThanTheOneBefore) {
  RenderScene scene(160, 90, false);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto camera = scene.MakeFlatCamera(16, 9);
  const auto context = scene.MakeContext(10, target.get(), camera.get());
  for (int i = 0; i < 50; ++i)
    scene.Show(context.get(), {static_cast<float>(i % 15), static_cast<float>(i % 8), 0}, {1, 1},
               {1, 1, 1, i % 2 ? 0.5f : 1});
  for (int i = 0; i < 50; ++i) scene.Frame();
  const size_t guest_use = guest::GetHeapUse().now;
  // When the machine is busy, the driver may keep one frame more in memory: only a growth that goes
  // on is a leak.
  bool grows = true;
  for (int attempt = 0; grows && attempt < 5; ++attempt) {
    const size_t host_use = tests::GetHostHeapUse();
    for (int i = 0; i < 2000; ++i) scene.Frame();
    grows = tests::GetHostHeapUse() > host_use + 10'000;
  }
  EXPECT_FALSE(grows);
  EXPECT_EQ(guest::GetHeapUse().now, guest_use);
}
#endif

// As in the game: the main thread records while the presenter draws, loads and shows pictures of
// its own.
TEST(Frames, MayBeDrawnByAnotherThread) {
  RenderScene scene(64, 36, false);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto camera = scene.MakeFlatCamera(16, 9);
  const auto context = scene.MakeContext(10, target.get(), camera.get());
  std::atomic<int> drawn = 0;
  std::atomic<bool> done = false, ended = false;
  for (const char* name : {"one", "two"}) {
    const auto named = scene.MakeTarget(scene.width, scene.height);
    named->SetName(name);
    AddCachedResource(named);
  }
  const RefPtr<Picture> splash = scene.Show(context.get(), {1, 1, 0}, {5, 5}, {1, 1, 1, 1});
  splash->effect->Load(false);
  guest::StartThread([&] {
    for (; !done; ++drawn) {
      context->AddDrawable(splash.get());
      GfxEndFrame();
    }
    ended = true;
  });
  while (drawn < 100) {
    const auto brief = scene.MakeContext(20, target.get(), camera.get());
    for (RenderContext* shown : {context.get(), brief.get()})
      scene.Show(shown, {1, 1, 0}, {5, 5}, {1, 1, 1, 0.5f});
    splash->material->SetTexture(0, scene.MakeTexture(4, 4).get());
    context->SetTargetByName(drawn % 2 ? "one" : "two");
    context->SetCamera(scene.MakeFlatCamera(16, 9));
    context->SetResolveTexture(scene.MakeTexture(scene.width, scene.height));
    UpdateTimers();
    GfxBeginFrame();
    scene.Clear();
    DestroyPendingObjects();
  }
  done = true;
  while (!ended) console::SleepMilliseconds(1);
  EXPECT_LT(context->recorded, 4u);
}

std::atomic<int> recorded;
void WaitForTheNextFrame(void*, DrawRecord*) {
  const int before = recorded;
  for (int i = 0; i < 2000 && recorded == before; ++i) console::SleepMilliseconds(1);
}

TEST(Frames, AreRecordedWhileTheOneBeforeIsDrawn) {
  RenderScene scene(64, 36, false);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto context = scene.MakeContext(10, target.get(), scene.MakeFlatCamera(16, 9).get());
  context->SetDrawCallback(&scene, Fn<WaitForTheNextFrame>, 0);
  scene.Show(context.get(), {1, 1, 0}, {5, 5}, {1, 1, 1, 1});
  UpdateTimers();
  GfxBeginFrame();
  GfxEndFrame();
  std::atomic<bool> ended = false;
  const double start = TimerNowSeconds();
  guest::StartThread([&] {
    GfxEndFrame();
    ended = true;
  });
  while (!ended) {
    UpdateTimers();
    GfxBeginFrame();
    ++recorded;
    console::SleepMilliseconds(1);
  }
  EXPECT_LT(TimerNowSeconds() - start, 1.5) << "one side waited for the other";
}

TEST(Frames, ShowAModelThatIsReadAgain) {
  RenderScene scene(64, 36, false);
  const auto target = scene.MakeTarget(scene.width, scene.height);
  const auto context = scene.MakeContext(10, target.get(), scene.MakeFlatCamera(16, 9).get());
  Picture* const picture = scene.Show(context.get(), {1, 1, 0}, {5, 5}, {1, 1, 1, 1});
  scene.Frame();
  MeshPart* const old = picture->square->GetPart(0);
  picture->square->Reset();
  GfxEndFrame();  // draws what was recorded with the old part
  EXPECT_NE(picture->square->GetPart(0), old);
}

}  // namespace
}  // namespace tavrin
