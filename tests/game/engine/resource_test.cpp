#include <gtest/gtest.h>

#include "game/core/title.h"
#include "game/engine/background_loader.h"
#include "game/engine/disk_file.h"
#include "game/engine/hot_reload.h"
#include "game/engine/resource_cache.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

std::string steps;

// A resource that notes what was done with it.
struct Page : Extends<Page, Resource> {
  static constexpr int32_t kKind = 90;
  Text<32> content;
};
void PageCompleteUnload(Page*) { steps += "U"; }
void PageCompleteLoad(Page*) { steps += "L"; }
void PageBeginLoad(Page* page) {
  steps += "l";
  page->content = "";
  if (page->name() == std::string("bad.txt")) throw std::runtime_error("torn");
  DiskFile file;
  if (file.Open(page->name(), StreamMode::kRead)) file.Read(page->content.data(), 31);
}
void PageBeginUnload(Page*) { steps += "u"; }
GUEST_TABLE(Page, 0, {kGetKind, Fn<GetKindOf<Page>>}, {kCompleteUnload, Fn<PageCompleteUnload>},
            {kCompleteLoad, Fn<PageCompleteLoad>}, {kBeginLoad, Fn<PageBeginLoad>},
            {kBeginUnload, Fn<PageBeginUnload>});

struct Sheet : Extends<Sheet, Page> {
  static constexpr int32_t kKind = -1;
};
GUEST_TABLE(Sheet, 0, {kGetKind, Fn<GetKindOf<Sheet>>});

struct Resources : testing::Test {
  Resources() { steps.clear(); }

  template <class T>
  static RefPtr<T> Add(const char* name) {
    RefPtr<T> resource = new T;
    resource->SetFileName(name);
    AddCachedResource(resource);
    return resource;
  }
  static std::string Names(int32_t from, int32_t to) {
    std::string names;
    for (int32_t i = from; i < to; ++i) names.append(ResourceCacheAt(i)->name()).append(" ");
    return names;
  }
  // Does what happens at the end of a frame.
  static void EndFrame() {
    auto* const loads = TakePendingLoads();
    for (const auto& resource : *loads) resource->FinishLoad();
    loads->clear();
    auto* const unloads = TakePendingUnloads();
    for (const auto& resource : *unloads) resource->CompleteUnload();
    unloads->clear();
  }

  tests::GameFolder folder;
};

TEST_F(Resources, AreKeptByKindAndName) {
  for (const char* name : {"ab", "b", "A"}) Add<Page>(name);
  Add<Sheet>("b");
  Add<Page>("a");  // there already
  EXPECT_EQ(Names(0, ResourceCacheCount()), "b a ab b ");
  EXPECT_EQ(ResourceCacheKindBegin(Page::kKind), 1);
  EXPECT_EQ(ResourceCacheKindEnd(Page::kKind), 4);
  EXPECT_EQ(ResourceCacheKindBegin(50), ResourceCacheKindEnd(50));

  const RefPtr<Resource> found = FindCachedResource(Page::kKind, "AB");
  ASSERT_TRUE(found);
  EXPECT_FALSE(FindCachedResource(Sheet::kKind, "ab"));
  RemoveCachedResource(found);
  RemoveCachedResource(found);
  EXPECT_FALSE(FindCachedResource(Page::kKind, "ab"));
  EXPECT_EQ(found->reference_count, 1);
}

TEST_F(Resources, AreLoadedOnceWithoutALoader) {
  folder.Write("Pages/One.txt", "first");
  const RefPtr<Page> page = GetOrLoadResource<Page>("pages/ONE.txt");
  ASSERT_TRUE(page);
  EXPECT_TRUE(page->ready);
  EXPECT_EQ(page->content, "first");
  EXPECT_EQ(GetOrLoadResource<Page>("pages\\one.txt", true), page);
  EXPECT_EQ(steps, "lL");
  for (const char* path : {"", "pages\\two.txt", (const char*)nullptr})
    EXPECT_FALSE(GetOrLoadResource<Page>(path, true));
  RefPtr<Page> unnamed = new Page;
  unnamed->SetName("made by hand");
  AddCachedResource(unnamed);
  WriteLoadedResourceList("game:\\list.txt");
  EXPECT_EQ(folder.Read("list.txt"), "pages\\one.txt\n");
  RemoveCachedResource(unnamed);

  UnloadAllResources();
  EXPECT_EQ(steps, "lLu");
  EndFrame();
  EXPECT_EQ(steps, "lLuU");
}

TEST_F(Resources, TakeOverAChangedFileAtTheNextPoll) {
  folder.Write("a.txt", "old a");
  folder.Write("b.txt", "old b");
  const RefPtr<Page> a = GetOrLoadResource<Page>("a.txt", true);
  const RefPtr<Page> b = GetOrLoadResource<Page>("b.txt", true);
  const auto wait = [] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); };
  wait();
  PollResourceFiles();
  wait();
  steps.clear();
  PollResourceFiles();
  EXPECT_EQ(steps, "");
  wait();  // the clock that files get their times from may lag behind that of the poll
  folder.Write("b.txt", "new b");
  wait();
  for (int i = 0; i < 2; ++i) PollResourceFiles();
  EXPECT_EQ(steps, "lL");
  EXPECT_EQ(a->content, "old a");
  EXPECT_EQ(b->content, "new b");
}

TEST_F(Resources, AreReadyAtTheEndOfTheFrameAfterTheLoadersPass) {
  folder.Write("a.txt", "a");
  const RefPtr<BackgroundLoader> loader = new BackgroundLoader;
  *title::Global<RefPtr<BackgroundLoader>>{0x8270A31C} = loader.get();
  const RefPtr<Page> page = GetOrLoadResource<Page>("a.txt");
  loader->Start();
  EXPECT_TRUE(IsLoaderBusy());
  loader->Update(1);  // works through the queue that was full before
  EXPECT_TRUE(IsLoaderBusy()) << "a page that waits for its files would open without them";
  loader->Update(2);
  EXPECT_FALSE(IsLoaderBusy());
  EXPECT_EQ(steps, "l");
  EXPECT_FALSE(page->ready);
  EndFrame();
  EXPECT_EQ(steps, "lL");
  EXPECT_TRUE(page->ready);

  for (const char* name : {"bad.txt", "good.txt"}) ResourceRequestLoad(Add<Page>(name));
  for (uint32_t pass : {3, 4, 5}) loader->Update(pass);
  EXPECT_FALSE(IsLoaderBusy());
  EndFrame();
  EXPECT_EQ(steps, "lLllL") << "one that fails is left out";
}

}  // namespace
}  // namespace tavrin
