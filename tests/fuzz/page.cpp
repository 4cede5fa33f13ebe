// A page of the title, with some words changed in its text files. It is shown and drawn for some
// frames, while buttons are pressed.
#include <SDL2/SDL.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <map>
#include <vector>

#include "runtime/input/input_system.h"
#include "tests/fuzz/guest.h"
#include "tests/fuzz/input.h"
#include "tests/fuzz/running_title.h"
#include "tests/virtual_pad.h"

using namespace tavrin;
namespace fs = std::filesystem;

namespace {

struct Page {
  std::string name;
  std::vector<std::string> files{};  // that it reads
};

// Words that replace numbers, and words that replace anything.
constexpr std::string_view kNumbers[] = {
    "0",    "-1",     "1",          "2",           "7",          "33",
    "1000", "-70000", "2147483647", "-2147483648", "1e-30",      "-1e30",
    "1e39", "nan",    "0.3",        "255",         "0xFFFFFFFF", "-9223372036854775808"};
constexpr std::string_view kWords[] = {"{", "}",    "(",  ")",       "=",         "\"",       "//",
                                       "",  "%s%n", "no", "(0 0 0)", "{ 0 = 1 }", "white.dds"};

struct Title : tests::SmallTitle {
  Title() {
    for (const auto& entry : fs::directory_iterator(path / "data/screens"))
      pages.push_back({"data\\screens\\" + entry.path().filename().string()});
    std::ranges::sort(pages, {}, &Page::name);
  }

  // Says which text files are read from now on.
  void Watch() const {
    const timespec times[] = {{0, 0}, {0, UTIME_OMIT}};
    for (const std::string& name : ListTexts())
      utimensat(AT_FDCWD, (path / name).c_str(), times, 0);
  }
  std::vector<std::string> ListRead() const {
    std::vector<std::string> names = ListTexts();
    std::erase_if(names, [&](const std::string& name) {
      struct stat state;
      return stat((path / name).c_str(), &state) != 0 || state.st_atime == 0;
    });
    return names;
  }

  std::vector<Page> pages;

 private:
  std::vector<std::string> ListTexts() const {
    constexpr std::string_view kOthers = ".dds .wav .fx .fnt .png .rec .xex";
    std::vector<std::string> names;
    for (const auto& entry : fs::recursive_directory_iterator(path))
      if (entry.is_regular_file() &&
          kOthers.find(entry.path().extension().string()) == std::string_view::npos)
        names.push_back(fs::relative(entry.path(), path).string());
    std::ranges::sort(names);
    return names;
  }
};

bool IsInWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || strchr("_-.\\", c); }
bool IsNumber(std::string_view word) {
  return word.find_first_not_of("-.0123456789") > word.size();
}

// All but comments.
std::vector<std::string_view> FindWords(std::string_view text) {
  std::vector<std::string_view> words;
  for (size_t i = 0, end; i < text.size(); i = end) {
    end = i + 1;
    if (text.substr(i, 2) == "//") end = std::min(text.find('\n', i), text.size());
    if (text[i] <= ' ' || text[i] == '/') continue;
    while (IsInWord(text[i]) && end < text.size() && IsInWord(text[end])) ++end;
    words.push_back(text.substr(i, end - i));
  }
  return words;
}

// Mostly a number for a number and a name for a name, so that the text can still be read to its
// end.
void ChangeWord(std::string* text, tests::Input* input) {
  std::vector<std::string_view> words = FindWords(*text);
  const size_t kind = input->Take(8);
  const auto is_other = [&](std::string_view word) {
    const char* const start = word.data();
    const bool is_key = std::string_view(start + word.size()).starts_with(" =");
    const bool is_name = start > text->data() && start[-1] == '"';
    return is_key || (kind < 5 ? !IsNumber(word) : !is_name);
  };
  if (kind < 7) std::erase_if(words, is_other);
  if (words.empty()) return;
  const std::string_view word = words[input->Take(words.size())];
  const size_t choice = input->Take(256);
  const std::string next(kind < 5    ? kNumbers[choice % std::size(kNumbers)]
                         : kind == 7 ? kWords[choice % std::size(kWords)]
                                     : words[choice % words.size()]);
  text->replace(static_cast<size_t>(word.data() - text->data()), word.size(), next);
}

// A player's data: progress, results, a saved game, and a package with a theme and a puzzle.
std::map<std::string, std::string> MakePlayer() {
  SaveData progress;
  progress.credits = 500u;
  return {{"profile/63E83FFF", {reinterpret_cast<const char*>(&progress), sizeof progress}},
          {"additions/moon/files/manifest.cfg",
           "themes = { 0 = \"data\\themes\\moon.cfg\" }\n"
           "stages = { 0 = { stage_number = 10 board_file = \"data\\puzzles\\owls.brd\" } }"},
          {"additions/moon/files/data/themes/moon.cfg",
           "unlock_index = 5 price = 1 " + tests::ReadTitleFile("data/themes/summer.cfg")},
          {"profile/leaderboards", "3 20000002=31200\n4 20000002=500 2000000B=7\n"},
          {"profile/players", "@E000000000000009 Somebody\n3 20000002=77\n"},
          {"saves/game_1/files/game_1", tests::ReadTitleFile("data/puzzles/first_light.rec")}};
}

// So that there can be a second player.
void PlugInPads() {
  static kiv::input::InputSystem input;
  static tests::VirtualPad pads[2];
  SDL_Event event;
  while (SDL_PollEvent(&event)) input.OnEvent(event);
}

void Show(const std::string& page, tests::Input* input) {
  tests::RunningTitle title;
  ShowScreenByName(page.c_str());
  for (int i = 0; i < 16; ++i) title.Frame(0, 0, 0.25);
  for (int i = 0; i < 25; ++i) {
    const uint32_t accept = i % 2 ? kPadA : kPadA << 16;
    const uint32_t buttons = input->IsAtEnd() ? accept : 1u << input->Take(32);
    title.Frame(static_cast<uint16_t>(buttons), static_cast<uint16_t>(buttons >> 16));
    for (int k = 0; k < 3; ++k) title.Frame();
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Title title;
  static const bool plugged_in = (PlugInPads(), true);
  if (!plugged_in) return 0;
  static const std::map<std::string, std::string> player = MakePlayer();
  const tests::UserFolder user;
  for (const auto& [name, bytes] : player) user.Write(name.c_str(), bytes);
  tests::Input input(data, size);
  Page& page = title.pages[input.Take(title.pages.size())];
  if (page.files.empty()) {
    title.Watch();
    tests::Input none(nullptr, 0);
    tests::RunOnLoadedTitle([&] { Show(page.name, &none); });
    page.files = title.ListRead();
  }
  std::map<std::string, std::string> before;
  for (size_t changes = input.Take(8); changes > 0; --changes) {
    size_t number = input.Take(player.size() + page.files.size());
    if (number < player.size()) {
      const std::string name = std::next(player.begin(), static_cast<int>(number))->first;
      std::string bytes = user.Read(name.c_str());
      if (bytes.find('\0') == bytes.npos)
        ChangeWord(&bytes, &input);
      else
        tests::ChangeBytes(&bytes, input.Take(bytes.size()), &input);
      user.Write(name.c_str(), bytes);
      continue;
    }
    const std::string& name = page.files[number - player.size()];
    std::string text = title.Read(name.c_str());
    before.emplace(name, text);
    ChangeWord(&text, &input);
    title.Write(name.c_str(), text);
  }
  tests::RunOnLoadedTitle([&] { Show(page.name, &input); });
  for (const auto& [name, text] : before) title.Write(name.c_str(), text);
  return 0;
}
