#include "console/system.h"

#include <gtest/gtest.h>

#include "console/notify.h"
#include "runtime/flags.h"

namespace console {
namespace {

TEST(Notifications, ReachListenersOfTheirAreaInOrder) {
  PostNotification(Notification::kSignIn, 1);  // before there is a listener
  const Handle all = CreateNotificationListener(0x6F), live = CreateNotificationListener(2);
  PostNotification(Notification::kStorageDevices);
  PostNotification(Notification::kConnection, 0x80151000);
  PostNotification(Notification::kMusic, 1);

  guest::Be<uint32_t> id, parameter;
  std::vector<uint32_t> heard;
  const auto hear = [&](Handle listener, uint32_t kind) {
    heard.clear();
    while (XNotifyGetNext(listener, kind, &id, &parameter)) heard.push_back(id);
    return heard;
  };
  EXPECT_EQ(hear(all, 0x0A000003), std::vector<uint32_t>{0x0A000003});
  EXPECT_EQ(parameter, 1u);
  EXPECT_EQ(hear(all, 0), (std::vector<uint32_t>{0x0B, 0x02000001}));
  EXPECT_EQ(hear(live, 0), std::vector<uint32_t>{0x02000001});
  EXPECT_EQ(parameter, 0x80151000);
  CloseSystemHandle(all);
  CloseSystemHandle(live);
  PostNotification(Notification::kMusic, 1);
  EXPECT_FALSE(XNotifyGetNext(all, 0, &id, &parameter));
}

TEST(SystemLanguage, FollowsTheSetting) {
  for (const auto& [text, language] : {std::pair("de", Language::kGerman),
                                       {"pt", Language::kPortuguese},
                                       {"xx", Language::kPortuguese},  // which there isn't
                                       {"en_US", Language::kEnglish}}) {
    kiv::cvar::SetFlagByName("language", text);
    EXPECT_EQ(GetSystemLanguage(), language) << text;
  }
}

}  // namespace
}  // namespace console
