// Reading the settings file, as the game does at its start and after each change.
#include <benchmark/benchmark.h>

#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "tests/folder.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

void ReadSettings(benchmark::State& state) {
  const std::string once = tests::ReadTitleFile("data/all_settings.cfg");
  std::string text;
  while (text.size() + once.size() < KeyValueFile::kCapacity) text += once;
  text.resize(KeyValueFile::kCapacity - 10, ' ');
  const tests::GameFolder folder;
  folder.Write("settings.cfg", text);

  SettingsObject* const settings = GetSettings();
  for (auto _ : state) {
    KeyValueFile file("settings.cfg");
    ReadAllFields(&file, settings);
    if (!file.at_end) state.SkipWithError("not read to its end");
  }
  settings->~SettingsObject();
  state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text.size()));
}

BENCHMARK(ReadSettings)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
