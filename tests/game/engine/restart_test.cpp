#include <gtest/gtest.h>

#include "console/time.h"
#include "game/core/globals.h"
#include "game/engine/background_loader.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/content_package.h"
#include "game/engine/file_index.h"
#include "game/engine/frame_worker.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "guest/heap.h"
#include "guest/thread.h"
#include "tests/folder.h"
#include "tests/package.h"

namespace tavrin {
namespace {

struct Sound : Extends<Sound, Resource> {
  static constexpr int32_t kKind = 91;
  Vector<uint8_t> samples;
};
void SoundBeginLoad(Sound* sound) {
  sound->samples.resize(GetIndexedFileSize(sound->name()));
  ReadIndexedFile(sound->name(), sound->samples.data(), sound->samples.size());
}
GUEST_TABLE(Sound, 0, {kGetKind, Fn<GetKindOf<Sound>>}, {kBeginLoad, Fn<SoundBeginLoad>});

// A short life of the game's services, as the title's main function leads it.
void RunServices() {
  InitTimers();
  RegisterNamedObject("Loader", Fn<Create<BackgroundLoader>>);
  RegisterStringPairMessages();
  MountArchive("start.pak");
  BuildFileIndex();
  CreateResourceLoader();
  for (int i = 0; i < 20; ++i)
    GetOrCreateTuningValue(("value " + std::to_string(i)).c_str())->options.push_back({"a"});
  const RefPtr<Sound> sound = GetOrLoadResource<Sound>("shuffle.wav");
  ASSERT_TRUE(sound);
  while (!sound->ready) {
    UpdateTimers();
    RunFrameWorkers();
    auto* const loads = TakePendingLoads();
    for (const auto& resource : *loads) resource->FinishLoad();
    loads->clear();
    DestroyPendingObjects();
    console::SleepMilliseconds(1);
  }
  EXPECT_EQ(sound->samples.size(), 50'000u);
  UnloadAllResources();
  StopFrameWorkers();
}

// The title's words that point into the heap, but for what it was loaded with.
std::vector<guest::Address> FindOwned(const std::vector<Be<uint32_t>>& loaded) {
  constexpr guest::Range kClocks{0x8270A3D0, 0x8270A6C0};  // numbers of any kind
  std::vector<guest::Address> found;
  const auto* const words = static_cast<const Be<uint32_t>*>(guest::ToHost(guest::kImage.start));
  for (size_t i = 0; i < loaded.size(); ++i) {
    const auto address = static_cast<guest::Address>(guest::kImage.start + i * 4);
    if (words[i] != loaded[i] && guest::kHeap.Contains(words[i]) && !kClocks.Contains(address))
      found.push_back(address);
  }
  return found;
}

TEST(Services, StartAgainWithoutALeak) {
  const tests::GameFolder folder;
  folder.Write("start.pak", tests::PackageFile("shuffle.wav", std::string(50'000, 's')));
  const auto* const words = static_cast<const Be<uint32_t>*>(guest::ToHost(guest::kImage.start));
  const std::vector loaded(words, words + guest::kImage.size() / 4);
  size_t used = 0;
  for (int start = 0; start < 20; ++start) {
    RunServices();
    EXPECT_FALSE(FindOwned(loaded).empty());
    ReleaseGlobals();
    guest::JoinEndedThreads();
    EXPECT_EQ(FindOwned(loaded), std::vector<guest::Address>());
    if (start == 4) used = guest::GetHeapUse().now;
  }
#if !defined(GUEST_ADDRESS_SANITIZER)  // keeps freed blocks for a while
  EXPECT_EQ(guest::GetHeapUse().now, used);
#endif
}

}  // namespace
}  // namespace tavrin
