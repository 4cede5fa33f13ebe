#include "game/online/session_manager.h"

#include <gtest/gtest.h>

#include <functional>

#include "game/board/match_messages.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

// A search that has found a match.
struct FoundMatch : Extends<FoundMatch, console::SessionQuery> {
  static uint32_t Count(FoundMatch*) { return 1; }
};
GUEST_TABLE(FoundMatch, 0, {kGetResultCount, Fn<FoundMatch::Count>});

TEST(SessionManager, TakesNoMessagesAlongToTheNextSession) {
  InitTimers();
  const RefPtr<SessionManager> manager = new SessionManager;
  manager->engine = new console::SessionEngine(manager.get());
  manager->query = new FoundMatch;
  const console::SessionDescription invitation{};
  const struct {
    const char* way;
    std::function<void()> go;
  } ways[] = {
      {"opens one", [&] { manager->Host(2, 0, 0, nullptr, 0, nullptr); }},
      {"joins one", [&] { manager->JoinSearchResult(0); }},
      {"is invited", [&] { manager->Tell(SessionEvents::kOnJoinRequest, 0u, &invitation); }},
  };
  for (const auto& [way, go] : ways) {
    const RefPtr<NumberedMessage> message = new MatchMessage(kPlayerOutMessage);
    manager->Post(message.get());
    manager->incoming.push_back(message);
    go();
    EXPECT_TRUE(manager->outgoing.empty()) << way;
    EXPECT_TRUE(manager->incoming.empty()) << way;
  }
}

}  // namespace
}  // namespace tavrin
