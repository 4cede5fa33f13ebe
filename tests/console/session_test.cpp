#include "console/session.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

#include "console/lan_session.h"
#include "console/statistics.h"
#include "runtime/flags.h"
#include "runtime/host/host.h"
#include "tests/folder.h"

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

// The game's objects of a match in the network, with a player at another machine.
struct Sink : guest::Extends<Sink, SessionEventSink> {
  guest::Be<uint32_t> joined, left, matches, heard;
};
void CountJoined(Sink* sink, SessionMember*) { ++sink->joined; }
void CountLeft(Sink* sink, SessionMember*) { ++sink->left; }
void CountMatches(Sink* sink, SessionState before, SessionState now, int32_t) {
  sink->matches += before == SessionState::kMatch && now == SessionState::kMatch;
}
void AddHeard(Sink* sink, SessionMember* from, SessionMember*, uint32_t, const void*,
              uint32_t size) {
  sink->heard += from ? size : 0;
}
// The game passes everybody's results to each machine, which keeps those of its own player.
void PostResult(Sink*, SessionMember* member) {
  PropertyRecord score{0x1000800Au, {}};
  score.value.int32 = 3;
  const StatsWriteView result{0xFFFFu, 1u, &score};
  member->WriteStats(1, &result);
}
GUEST_TABLE(Sink, 0, {kOnJoined, Fn<CountJoined>}, {kOnLeft, Fn<CountLeft>},
            {kOnState, Fn<CountMatches>}, {kOnData, Fn<AddHeard>}, {kOnStatistics, Fn<PostResult>});

struct Stranger : LanListener {
  void OnState(SessionState, SessionState, int32_t) override {}
  void OnJoined(const LanPlayer&) override {}
  void OnLeft(uint64_t) override {}
  void OnNewLeader(uint64_t) override {}
  void OnData(uint64_t, uint64_t, uint32_t, std::string_view) override {}
};

TEST(SessionEngine, PlaysInTheNetwork) {
  const int port = 11'000 + kiv::host::GetCurrentProcessId() % 900 * 10;
  kiv::cvar::SetFlagByName("network_play", "true");
  kiv::cvar::SetFlagByName("network_port", std::to_string(port));
  const tests::UserFolder folder;
  Sink sink;
  Ptr<SessionEngine> engine;
  ASSERT_EQ(CreateSessionEngine(2, &sink, &engine), 0);
  const auto wait = [&](const std::function<bool()>& done) {
    for (int i = 0; i < 10'000 && !done(); ++i) {
      engine->Update();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return done();
  };

  LanPlayer ann{42, "Ann", {}, false, "6 20000008=5\n"};
  SignResults(ann, kiv::net::SigningKey());
  LanSession other(ann, static_cast<uint16_t>(port));
  Stranger stranger;
  LanTerms terms;
  terms.public_places = 4;
  terms.contexts = {{0x800A, 1}};
  terms.properties = {{0x10000004, 7}};
  ASSERT_TRUE(other.Host(terms));

  const ContextRecord context{0x800A, 1};
  Ptr<SessionQuery> query;
  ASSERT_TRUE(wait([&] {
    other.Update(stranger);
    if (!query) engine->Search(0, 1, 0, 10, 0, nullptr, 1, &context, &query);
    if (query->GetStatus() != SessionQuery::kFinished) return false;
    if (query->GetResultCount() == 1) return true;
    query->Release();  // a busy machine may need another search
    query = nullptr;
    return false;
  }));
  const SearchResultRecord* const found = query->GetResult(0);
  EXPECT_EQ(found->open_public_places, 3u);
  EXPECT_EQ(found->properties[0].value.int32, 7);
  EXPECT_EQ(found->properties[1].value.int64, 42);
  ASSERT_EQ(engine->Join(0, 1, found), 0);
  query->Release();
  ASSERT_TRUE(wait([&] {
    other.Update(stranger);
    return sink.joined == 2u;
  }));
  EXPECT_EQ(engine->GetMember(0)->GetId(), 42u);
  EXPECT_EQ(engine->GetMember(0)->GetName()[0], u'A');
  EXPECT_EQ(engine->GetLocalMember(0), engine->GetMember(1));
  EXPECT_EQ(engine->GetProperty(0x10000004)->value.int32, 7);
  EXPECT_FALSE(engine->IsHost());

  engine->GetLocalMember(0)->SetReady(true);
  other.SetReady(true);
  ASSERT_TRUE(wait([&] {
    other.Update(stranger);
    return engine->IsEveryoneReady();
  }));
  other.SetState(SessionState::kMatch);
  const char message[] = {0, 1, 0, 6, 'h', 'i'};
  engine->GetLocalMember(0)->Send(nullptr, message, sizeof message, 3);
  ASSERT_TRUE(wait([&] {
    other.Update(stranger);
    return sink.matches == 1u && sink.heard == 6u;
  }));
  const auto players_met = folder.path / "profile/players";
  EXPECT_FALSE(std::filesystem::exists(players_met)) << "before the end of a match";
  other.SetState(SessionState::kAfterMatch);
  EXPECT_TRUE(wait([&] {
    other.Update(stranger);
    return std::filesystem::exists(players_met);
  }));
  EXPECT_NE(folder.Read("profile/players").find("Ann"), std::string::npos);
  for (const auto state : {SessionState::kLobby, SessionState::kAfterMatch}) {
    EXPECT_TRUE(GetOwnResults(100).ends_with("=3\n"));
    other.SetState(state);
    EXPECT_TRUE(wait([&] {
      other.Update(stranger);
      return engine->GetState() == state;
    }));
  }
  EXPECT_TRUE(GetOwnResults(100).ends_with("=3\n")) << "it counts once";
  engine->Leave();
  engine->Update();
  EXPECT_EQ(engine->GetState(), SessionState::kIdle);
  EXPECT_EQ(engine->GetMemberCount(), 0u);
  EXPECT_EQ(sink.left, 2u);

  ASSERT_EQ(engine->Host(0, 1, 3, 1, 0, nullptr, 0, nullptr), 0);
  engine->Update();
  guest::Be<uint32_t> places, size = 4;
  EXPECT_EQ(engine->Query(SessionEngine::kPublicPlaces, &places, &size), 0);
  EXPECT_EQ(places, 4u) << "nobody can be invited";
  engine->Release();
  kiv::cvar::SetFlagByName("network_play", "false");
}

}  // namespace
}  // namespace console
