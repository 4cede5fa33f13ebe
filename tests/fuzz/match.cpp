// Messages of another player's program in a match, with some values changed. The match is played
// and shown on the machine that gets them.
#include "game/app/class_registration.h"
#include "game/board/match_messages.h"
#include "game/engine/memory_stream.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/start_settings.h"
#include "game/profile/catalogue.h"
#include "game/render/frame.h"
#include "game/screens/match/match_play_screen.h"
#include "tests/fuzz/guest.h"
#include "tests/fuzz/input.h"
#include "tests/game/match/party.h"

using namespace tavrin;

namespace {

constexpr int kLeader = 0, kOwn = 1, kMachines = 3;

// A sound message of each kind.
RefPtr<NumberedMessage> MakeMessage(tests::Input* input, uint64_t subject) {
  const auto add_cards = [](auto* message) {
    for (int suit = 1; suit <= 3; ++suit) message->cards.push_back({CardValue::kTen, suit});
    message->junk_rows = uint16_t{1};
  };
  switch (input->Take(7)) {
    case 0: {
      const RefPtr<HandScoredMessage> message = new HandScoredMessage(300);
      add_cards(message.get());
      return message;
    }
    case 1: {
      const RefPtr<PlayerUpdate> message = new PlayerUpdate;
      add_cards(message.get());
      message->subject = subject;
      message->amount = 40'000;
      return message;
    }
    case 2: {
      const RefPtr<PlayerStatsRecord> message = new PlayerStatsRecord;
      message->subject = subject;
      return message;
    }
    case 3:
      return new PlayerTurnMessage;
    case 4:
      return new RoundStartMessage;
    case 5:
      return new SessionStateMessage;
    default:
      return new MatchMessage(kPlayerOutMessage);
  }
}

void Play(tests::Input* input) {
  tests::Party party(kMachines);
  CreateStartupObjects();
  LoadGameConfig();
  RebuildContentLists();
  party.SetState(console::SessionState::kMatch);
  party.Frame();
  const RefPtr<MatchPlayScreen> screen = new MatchPlayScreen;
  screen->match = party.Use(kOwn);
  screen->mode = PlayMode::kGuest;
  screen->Start();
  ShowScreen(screen);
  const auto frames = [&](int count) {
    for (; count > 0; --count) {
      party.Frame();
      party.Use(kOwn);
      screen->Update(0);
      ScreenManagerUpdate();
      if (count % 8 == 1) GfxBeginFrame();
    }
  };
  const auto play_until = [&](PlayState state) {
    for (int i = 0; i < 500 && screen->state != state; ++i) frames(1);
  };
  const auto tell_state = [&](PlayState phase) {
    for (const int other : {kLeader, 2}) party.Use(other)->SetPlayState(phase);
  };
  play_until(PlayState::kReady);
  tell_state(PlayState::kReady);
  play_until(PlayState::kPlaying);
  tell_state(PlayState::kPlaying);
  frames(3);

  while (!input->IsAtEnd()) {
    const int from = input->Take(4) ? kLeader : 2;
    const auto message = MakeMessage(input, party.Player(kLeader, input->Take(3))->player_id);
    message->player = party.Player(kLeader, from)->player_id;
    MemoryStream packet;
    message->Serialize(&packet);
    std::string bytes(reinterpret_cast<const char*>(packet.data.get()), packet.size);
    for (size_t changes = input->Take(4); changes > 0; --changes)
      tests::ChangeBytes(&bytes, input->Take(bytes.size()), input);
    party.Send(from, bytes.data(), static_cast<uint32_t>(bytes.size()));
    frames(static_cast<int>(input->Take(16)));
  }
  frames(60);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  tests::RunOnLoadedTitle([=] {
    tests::Input input(data, size);
    Play(&input);
  });
  return 0;
}
