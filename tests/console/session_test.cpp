#include "console/session.h"

#include <gtest/gtest.h>

namespace console {
namespace {

using guest::Fn;
using guest::Ptr;

TEST(SessionEngine, IsIdleAndNobodyIsThere) {
  Ptr<SessionEngine> engine, second;
  ASSERT_EQ(CreateSessionEngine(2, nullptr, &engine), 0);
  EXPECT_EQ(CreateSessionEngine(2, nullptr, &second), kEngineExists);
  EXPECT_FALSE(second);
  engine->Update();
  EXPECT_EQ(engine->GetState(), SessionState::kIdle);
  EXPECT_EQ(engine->GetMemberCount(), 0u);
  EXPECT_FALSE(engine->GetLocalMember(0));
  EXPECT_FALSE(engine->GetContext(0x800A));
  EXPECT_LT(engine->Host(0, 1, 4, 0, 0, nullptr, 0, nullptr), 0);
  Ptr<SessionQuery> query;
  engine->Search(0, 1, 0, 10, 0, nullptr, 0, nullptr, &query);
  EXPECT_EQ(query->GetStatus(), SessionQuery::kFinished);
  EXPECT_EQ(query->GetResultCount(), 0u);
  query->Release();
  engine->Release();
  EXPECT_EQ(CreateSessionEngine(2, nullptr, &engine), 0);
  engine->Release();
}

TEST(SessionEngine, EverySlotLeadsSomewhere) {
  Ptr<SessionEngine> engine;
  ASSERT_EQ(CreateSessionEngine(2, nullptr, &engine), 0);
  const auto* const slots = static_cast<guest::Be<guest::Address>*>(guest::ToHost(engine->table));
  for (int i = 0; i <= 30; ++i) EXPECT_TRUE(guest::FindFunction(slots[i])) << i;
  engine->Release();
}

// Another engine answers through the same calls.
struct Lobby : guest::Extends<Lobby, SessionEngine> {
  Lobby() : Extends(nullptr) {}
  guest::Be<uint32_t> places = 4;
};
SessionState InLobby(Lobby*) { return SessionState::kLobby; }
int32_t TellPlaces(Lobby* lobby, uint32_t, guest::Be<uint32_t>* value, guest::Be<uint32_t>*) {
  *value = lobby->places;
  return 0;
}
GUEST_TABLE(Lobby, 0, {kGetState, Fn<InLobby>}, {kQuery, Fn<TellPlaces>});

TEST(SessionEngine, MayBeAnotherOne) {
  SessionEngine* const engine = new Lobby;
  EXPECT_EQ(engine->GetState(), SessionState::kLobby);
  guest::Be<uint32_t> value, size = 4;
  EXPECT_EQ(engine->Query(SessionEngine::kPublicPlaces, &value, &size), 0);
  EXPECT_EQ(value, 4u);
  EXPECT_EQ(engine->GetMemberCount(), 0u);
  engine->Release();
}

}  // namespace
}  // namespace console
