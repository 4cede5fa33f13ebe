#include "game/scene/screen_picture.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "game/render/gpu_surface.h"
#include "guest/thread.h"
#include "tests/game/render/recorded_draws.h"

namespace tavrin {
namespace {

// The presenter's thread changes the effects over the screen while the game's thread records them.
TEST(ScreenPicture, MayGetAnotherTextureWhileItIsDrawn) {
  RecordedDraws draws;
  const RefPtr<ScreenPicture> visual = new ScreenPicture;
  const RefPtr<GpuSurface> textures[] = {new GpuSurface, new GpuSurface};
  for (const auto& texture : textures) texture->SetReady(true);
  std::atomic<bool> changing = false, done = false, ended = false;
  ASSERT_TRUE(guest::StartThread([&] {
    for (int i = 0; !done; ++i, changing = true) visual->SetTexture(textures[i % 2]);
    ended = true;
  }));
  while (!changing) std::this_thread::yield();
  for (int i = 0; i < 1000; ++i) draws.Draw(visual.get());
  done = true;
  while (!ended) std::this_thread::yield();
}

}  // namespace
}  // namespace tavrin
