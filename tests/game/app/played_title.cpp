#include "tests/game/app/played_title.h"

#include <SDL2/SDL.h>
#include <unistd.h>

#include <mutex>
#include <utility>

#include "console/time.h"
#include "console/title.h"
#include "game/app/main.h"
#include "game/core/title.h"
#include "game/engine/app_state.h"
#include "game/engine/name_registry.h"
#include "game/frontend/screen_manager.h"
#include "guest/gate.h"
#include "guest/log.h"
#include "guest/thread.h"
#include "guest/turns.h"
#include "runtime/file_system.h"
#include "runtime/flags.h"
#include "runtime/runtime.h"
#include "tests/title/title.h"

namespace tests {
namespace {

using namespace tavrin;

constexpr title::Global<Be<double>> kShortestSplash{0x82004838};

// All threads stand still between frames, and time is counted in frames. The thread sanitizer,
// though, has to see threads that run side by side.
#if defined(GUEST_THREAD_SANITIZER)
constexpr bool kTakesTurns = false;
#else
constexpr bool kTakesTurns = true;
#endif

std::mutex complaints_lock;
std::vector<std::string> complaints;

void NoteLine(guest::LogLevel level, const char* line) {
  if (level == guest::LogLevel::kInfo) return;
  std::fprintf(stderr, "%s\n", line);
  std::scoped_lock lock(complaints_lock);
  complaints.emplace_back(line);
}

// Where the game's main thread waits for the test, once a frame.
guest::Gate stands, may_go;
std::atomic<bool> is_open;

struct FrameGate : Extends<FrameGate, NamedObjectBase> {};
void StandStill(FrameGate* /*gate*/, uint32_t /*frame*/) {
  if (is_open) return;
  stands.Open();
  may_go.Pass();
}
GUEST_TABLE(FrameGate, 0, {kUpdate, Fn<StandStill>});

}  // namespace

PlayedTitle::PlayedTitle() {
  TakeComplaints();
  guest::SetLogSink(NoteLine);
  for (auto& pad : pads_) pad = std::make_unique<VirtualPad>();
  Hold(0, 0);
  auto& files = kiv::filesystem::GetFileSystem();
  files.RegisterDevice("game:", TitleFolder());
  files.RegisterSymbolicLink("data", "game:\\data");  // of which the game lists some folders
  // Nobody else is in this title's network.
  kiv::cvar::SetFlagByName("network_play", "true");
  kiv::cvar::SetFlagByName("network_port", std::to_string(28'000 + getpid() % 900));
  if (!kTakesTurns) *kShortestSplash = 0.0;
  InstallTitle();
  is_open = false;
  guest::TakeTurns(kTakesTurns);
  guest::StartThread([this] { Start(); });
  while (!stands.TryPass(200) && !ended_) {
  }
  if (!kTakesTurns && !ended_) clock_ = std::make_unique<StoppedClock>();
}

// One of the title's threads, so that all titles stop at the same moment.
void PlayedTitle::Start() {
  guest::StartThread([this] {
    console::RunTitle();
    ended_ = true;
  });
  while (!GetShownScreen() && !ended_) {
    recorder_.Record(0.01);
    console::SleepMilliseconds(10);
  }
  const RefPtr<FrameGate> gate = new FrameGate;
  gate->SetName("frame gate");
  if (!ended_) RegisterAndAttachObject(gate, 0);
}

PlayedTitle::~PlayedTitle() {
  is_open = true;
  may_go.Open();
  clock_.reset();
  while (!ended_) {
    RequestQuit();
    recorder_.Record(0.01);
    console::SleepMilliseconds(1);
  }
  guest::JoinEndedThreads();
  guest::TakeTurns(false);
  stands.TryPass();
  may_go.TryPass();
  kiv::SetTitleProgram({});
  for (const char* const name : {"data", "game:"})
    kiv::filesystem::GetFileSystem().Unregister(name);
  kiv::cvar::SetFlagByName("network_play", "false");
  guest::SetLogSink(nullptr);
}

void PlayedTitle::Hold(int pad, uint16_t buttons) {
  constexpr std::pair<SDL_GameControllerButton, uint16_t> kButtons[] = {
      {SDL_CONTROLLER_BUTTON_A, kPadA},
      {SDL_CONTROLLER_BUTTON_B, kPadB},
      {SDL_CONTROLLER_BUTTON_X, kPadX},
      {SDL_CONTROLLER_BUTTON_Y, kPadY},
      {SDL_CONTROLLER_BUTTON_BACK, kPadBack},
      {SDL_CONTROLLER_BUTTON_START, kPadStart},
      {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, kPadLeftShoulder},
      {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, kPadRightShoulder},
      {SDL_CONTROLLER_BUTTON_DPAD_UP, kPadUp},
      {SDL_CONTROLLER_BUTTON_DPAD_DOWN, kPadDown},
      {SDL_CONTROLLER_BUTTON_DPAD_LEFT, kPadLeft},
      {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, kPadRight},
  };
  for (const auto& [button, bit] : kButtons)
    if ((held_[pad] ^ buttons) & bit) pads_[pad]->Press(button, buttons & bit);
  held_[pad] = buttons;
  SDL_Event event;
  while (SDL_PollEvent(&event)) input_.OnEvent(event);
}

// The game may be waiting for files. It gives up by itself after a while.
void PlayedTitle::WaitForFrame() {
  while (!stands.TryPass(200) && !ended_)
    if (clock_) clock_->Pass(0.1);
}

void PlayedTitle::Frames(int count, uint16_t first, uint16_t second) {
  for (; count > 0; --count, ++frames_) {
    if (ended_) continue;
    Hold(0, first);
    Hold(1, second);
    if (clock_) clock_->Pass(1 / 60.0);
    recorder_.Record(1 / 60.0);
    may_go.Open();
    WaitForFrame();
  }
}

std::vector<std::string> PlayedTitle::TakeComplaints() {
  std::scoped_lock lock(complaints_lock);
  return std::exchange(complaints, {});
}

}  // namespace tests
