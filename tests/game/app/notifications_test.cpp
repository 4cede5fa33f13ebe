#include "game/app/notifications.h"

#include <gtest/gtest.h>

#include "console/notify.h"
#include "game/core/title.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "guest/thread.h"

namespace tavrin {
namespace {

using console::Notification;

constexpr title::Global<WeakPtr<ScreenBase>> kShownScreen{0x82702E0C}, kActiveScreen{0x82702DF0};
constexpr title::Global<Be<double>> kDelay{0x82001220};
constexpr title::Global<Be<double>> kDue{0x826A0358};  // of three reactions

std::string heard;

struct Listener : Extends<Listener, ScreenBase> {};
void Hear(Listener*, uint32_t, uint32_t) { heard += 'n'; }
// Puts another screen in its place.
void HearSignIn(Listener* listener) {
  heard += 's';
  *kShownScreen = listener->return_screen.get();
}
void HearConnection(Listener* listener) { heard += listener->return_screen ? "old" : "c"; }
GUEST_TABLE(Listener, 0, {kOnNotification, Fn<Hear>}, {kOnSignInChanged, Fn<HearSignIn>},
            {kOnConnectionChanged, Fn<HearConnection>});

std::string RunFrame() {
  heard.clear();
  NotificationPump();
  RunDelayedReactions();
  return heard;
}

TEST(Notifications, HaveTheirEffectOnceAfterTheirDelay) {
  InitTimers();
  *kDelay = 1000.0;
  const auto pass_delay = [] {
    for (int i = 0; i < 3; ++i) kDue[i] = kDue[i] - 1000;
  };
  StartNotifications();
  const RefPtr<ScreenBase> screen = new Listener;
  screen->return_screen = new Listener;
  *kShownScreen = screen.get();
  *kActiveScreen = screen.get();
  EXPECT_EQ(RunFrame(), "");
  // Two notifications of a kind cause one reaction.
  for (Notification id : {Notification::kSignIn, Notification::kConnection, Notification::kSignIn,
                          Notification::kMusic, Notification::kProfileSettings})
    console::PostNotification(id, 1);
  EXPECT_EQ(RunFrame(), "nnnnn");
  EXPECT_EQ(RunFrame(), "");
  pass_delay();
  EXPECT_EQ(RunFrame(), "sc");
  EXPECT_EQ(RunFrame(), "");
  pass_delay();
  EXPECT_EQ(RunFrame(), "");
  guest::JoinEndedThreads();
}

}  // namespace
}  // namespace tavrin
