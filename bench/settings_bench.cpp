// Reading the settings file, as the game does at its start and after each change, and the
// configuration with its themes.
#include <benchmark/benchmark.h>

#include "game/data/game_config.h"
#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "game/frontend/start_settings.h"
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

// With as many themes as the largest edition of the game has had.
void ReadConfiguration(benchmark::State& state) {
  const tests::GameFolder folder;
  const std::string theme = tests::ReadTitleFile("data/themes/winter.cfg");
  std::string themes;
  for (int i = 0; i < 24; ++i) {
    const std::string number = std::to_string(i);
    folder.Write(("data/" + number + ".cfg").c_str(), theme);
    themes += number + " = \"data\\" + number + ".cfg\" ";
  }
  folder.Write("data/game_configuration.cfg", "themes = { " + themes + "}");
  for (auto _ : state) {
    GetGameConfig()->~GameConfig();
    ::new (GetGameConfig()) GameConfig;
    LoadGameConfig();
    if (GetGameConfig()->themes.size() != 24) state.SkipWithError("not read to its end");
  }
  GetGameConfig()->~GameConfig();
}

BENCHMARK(ReadConfiguration)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace tavrin
