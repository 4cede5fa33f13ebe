// Finding one of 10,000 resources by its name, as the screens do.
#include <benchmark/benchmark.h>

#include <map>
#include <string>

#include "game/engine/resource_cache.h"

namespace tavrin {
namespace {

constexpr int kCount = 10'000;

struct Item : Extends<Item, Resource> {
  static constexpr int32_t kKind = 1;
};
GUEST_TABLE(Item, 0, {2, Fn<GetKindOf<Item>>});

std::string Name(int i) {
  return "Data/Textures/Cards/" + std::to_string(i * 7919 % kCount) + ".tex";
}

// In the order in which they are looked for, which isn't that of the names.
std::vector<std::string> Names() {
  std::vector<std::string> names;
  for (int i = 0; i < kCount; ++i) names.push_back(Name(i));
  return names;
}

void FindResource(benchmark::State& state) {
  const auto names = Names();
  for (int i = 0; i < kCount && ResourceCacheCount() < kCount; ++i) {
    const RefPtr<Item> item = new Item;
    item->SetFileName(names[i].c_str());
    AddCachedResource(item.get());
  }
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(FindCachedResource(Item::kKind, names[i].c_str()));
    i = (i + 1) % kCount;
  }
}

// The standard library's map, with names that are in their normal form already.
void FindInMap(benchmark::State& state) {
  const auto names = Names();
  std::map<std::string, int, std::less<>> items;
  for (const std::string& name : names) items.emplace(name, 1);
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(items.find(names[i].c_str()));
    i = (i + 1) % kCount;
  }
}

BENCHMARK(FindResource);
BENCHMARK(FindInMap);

}  // namespace
}  // namespace tavrin
