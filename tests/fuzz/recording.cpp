// The recording of a game, some values of which are changed. It is watched as another player's.
#include "game/board/board_replay.h"
#include "game/board/play_board.h"
#include "game/screens/play/replay_screen.h"
#include "tests/fuzz/guest.h"
#include "tests/fuzz/input.h"
#include "tests/fuzz/running_title.h"

using namespace tavrin;

namespace {

std::string MakeRecording(tests::Input* input) {
  constexpr const char* kPuzzles[] = {"behind_the_brook", "first_light", "owls"};
  const std::string puzzle = kPuzzles[input->Take(std::size(kPuzzles))];
  std::string bytes = tests::ReadTitleFile("data/puzzles/" + puzzle + ".rec");
  // Between the head and the positions of the board lie the lengths of the frames.
  const size_t size = bytes.size(), head = 64, positions = size * 2 / 5;
  for (size_t changes = input->Take(6); changes > 0; --changes) {
    const size_t place = input->Take(head + size - positions);
    tests::ChangeBytes(&bytes, place < head ? place : place - head + positions, input);
  }
  return bytes;
}

void Watch(const std::string& bytes, tests::Input* input) {
  const tests::UserFolder user;
  tests::RunningTitle title;
  ShowScreenByName("data\\screens\\history.scr");
  for (int i = 0; i < 8; ++i) title.Frame(0, 0, 0.25);

  const RefPtr<ReplayScreen> screen = new ReplayScreen;
  if (!screen) return;
  auto* const copy = static_cast<uint8_t*>(TrackedNew(bytes.size()));
  bytes.copy(reinterpret_cast<char*>(copy), bytes.size());
  screen->SetRecording(copy, static_cast<uint32_t>(bytes.size()));
  ShowScreen(screen.get());
  const auto frames = [&](int count, double seconds, uint16_t buttons = 0) {
    for (; count > 0; --count, buttons = 0) {
      title.Frame(buttons, 0, seconds);
      if (screen->board && screen->board->replay) screen->board->replay->Update();
    }
  };
  frames(8, 0.25);
  frames(16, 0.25, kPadA);  // it is ready, and the cards fly in
  for (int i = 0; i < 20; ++i) {
    constexpr uint16_t kButtons[] = {0, 0, 0, 0, 0, 0, kPadLeftShoulder, kPadRightShoulder, kPadA};
    frames(10, 1 / 60.0, kButtons[input->Take(std::size(kButtons))]);
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const tests::SmallTitle files;
  tests::RunOnLoadedTitle([=] {
    tests::Input input(data, size);
    Watch(MakeRecording(&input), &input);
  });
  return 0;
}
