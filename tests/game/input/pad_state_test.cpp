#include "game/input/pad_state.h"

#include <gtest/gtest.h>

#include "game/core/title.h"
#include "game/engine/active_user.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

int changes = 0;

struct Users : testing::Test {
  Users() {
    InitTimers();
    changes = 0;
    SetActiveUserListener([] { ++changes; });
  }
  ~Users() { SetActiveUserListener(nullptr); }
};
using Pads = Users;

TEST_F(Users, TellTheApplicationWhenTheActiveOneChanges) {
  RefreshUserXuids();
  EXPECT_NE(GetActiveUserXuid(), 0u) << "the local player is signed in";
  EXPECT_EQ(GetUserXuidByIndex(1), 0u);
  EXPECT_EQ(changes, 1);
  RefreshUserXuids();
  SetActiveUserIndex(0);
  EXPECT_EQ(changes, 1);
  SetActiveUserIndex(2);
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(GetActiveUserIndex(), 2u);

  title::Global<Be<uint64_t>>{0x8270A708}[0] = 5u;  // another user's id
  RefreshUserXuids();
  EXPECT_EQ(changes, 2);
  SetActiveUserIndex(254);
  EXPECT_EQ(GetActiveUserXuid(), 0u);
  EXPECT_EQ(GetActiveUserIndex(), 0u);
}

TEST_F(Pads, LeadThroughMenus) {
  constexpr struct {
    Float2 stick;
    uint32_t buttons;
    const char* directions;
  } kCases[] = {{{0, 0.9f}, 0, "u"},        {{0, -0.9f}, 0, "d"},     {{-0.9f, 0}, 0, "l"},
                {{0.9f, 0}, 0, "r"},        {{0.7f, 0.7f}, 0, ""},    {{3, 3}, 0, ""},
                {{0.2f, 0}, kPadLeft, "l"}, {{0, 1}, kPadDown, "ud"}, {{0, 0}, kPadRight, "r"}};
  for (const auto& expected : kCases) {
    PadState pad;
    pad.left_stick = expected.stick;
    pad.buttons = expected.buttons;
    const auto [up, down, left, right] = pad.GetDirections();
    EXPECT_EQ(std::string(up, 'u') + std::string(down, 'd') + std::string(left, 'l') +
                  std::string(right, 'r'),
              expected.directions);
  }
  EXPECT_EQ(GetStickDirection({0.15f, 0.15f}), Float2());
  EXPECT_FLOAT_EQ(GetStickDirection({3, 4}).x, 0.6f);
}

TEST_F(Pads, ScaleSticksAndTriggers) {
  RefreshUserXuids();
  GamepadRecord gamepad{kPadA, 0, 255, 16384, -32768, 5, -5};
  UpdatePadState(0, &gamepad);
  const PadState* const pad = GetActivePadState();
  EXPECT_EQ(pad->user_id, GetActiveUserXuid());
  EXPECT_FLOAT_EQ(pad->left_stick.x, 0.5f);
  EXPECT_FLOAT_EQ(pad->left_stick.y, -1);
  EXPECT_EQ(Float2(pad->right_stick), (Float2{0, 0})) << "in the dead zone";
  EXPECT_FLOAT_EQ(pad->right_trigger, 1);
  EXPECT_TRUE(pad->Pressed(kPadA));

  gamepad.buttons = kPadA | kPadB;
  UpdatePadState(0, &gamepad);
  EXPECT_FALSE(pad->Pressed(kPadA));
  EXPECT_TRUE(pad->Pressed(kPadB));
  EXPECT_EQ(GetRawGamepad(9)->buttons, kPadA | kPadB);
}

TEST_F(Pads, AnswerOnPagesByStartAndBackOnlyWhenThoseAreKeys) {
  PadState pad;
  pad.buttons = kPadStart | kPadBack;
  EXPECT_FALSE(pad.Accepts() || pad.Refuses());
  pad.buttons = pad.buttons | PadState::kByKeyboard;
  EXPECT_TRUE(pad.Accepts() && pad.Refuses());
}

TEST_F(Pads, AreThoseOfTheRecordingDuringPlayback) {
  const GamepadRecord live{kPadA, 0, 0, 0, 0, 0, 0}, recorded{kPadY, 0, 0, 0, 0, 0, 0};
  UpdatePadState(1, &live);
  UpdatePlaybackPadState(&recorded);
  const auto buttons = [] { return +GetPadState(1)->buttons; };
  EXPECT_EQ(buttons(), kPadA);
  const RefPtr<TimeSource> source = new TimeSource;
  SetTimeSource(source.get());
  EXPECT_EQ(buttons(), kPadY);
  EXPECT_EQ(GetUserPadState(1)->buttons, kPadA);
  title::Global<TimerRecord> { 0x8270A3D8 } -> paused = true;
  EXPECT_EQ(buttons(), kPadA);
}

TEST_F(Pads, KeysLastForAFrame) {
  UpdateTimers();
  for (uint32_t key : {65, 66}) {
    BeginKeystrokeFrame();
    AddKeyDown(key, 0);
  }
  ASSERT_EQ(GetKeyDownList()->size(), 2u);
  EXPECT_EQ((*GetKeyDownList())[1].key, 66u);
  UpdateTimers();
  BeginKeystrokeFrame();
  EXPECT_TRUE(GetKeyDownList()->empty());
}

}  // namespace
}  // namespace tavrin
