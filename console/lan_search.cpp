#include "console/lan_search.h"

#include <algorithm>
#include <random>
#include <utility>

#include "runtime/network/node.h"

namespace console {
namespace {

using kiv::net::Address;
using kiv::net::GetTime;

constexpr double kSearchTime = 1.2, kQuestionTime = 0.3;  // seconds; twice while nobody answers
constexpr int kMostAtOnce = 20;
// Strangers may answer with any number of matches that don't exist.
constexpr size_t kMostFinds = 100;
constexpr int kMostOfOneMachine = 2;

}  // namespace

LanSearch::LanSearch(uint16_t port, size_t most, LanTerms wanted)
    : port_(port), most_(most), wanted_(std::move(wanted)), start_(GetTime()) {}

bool LanSearch::Update() {
  const double time = GetTime() - start_, longest = kSearchTime * (finds_.empty() ? 2 : 1);
  if (time < longest && time >= questions_ * kQuestionTime) {
    ++questions_;
    MessageWriter question;
    WriteGreeting(question);
    question.Carry(static_cast<uint32_t>(time * 1000));
    datagrams_.SendToAll(port_, question.data());
  }
  for (int i = 0; i < kMostAtOnce; ++i) {
    const auto answer = datagrams_.Receive();
    if (!answer) break;
    Take(answer->first, answer->second);
  }
  if (time < longest) return true;
  if (finds_.empty() && std::exchange(other_version_, false)) TellOfOtherVersion();
  if (finds_.size() > most_) {  // any of them, not always those of who answers first
    std::ranges::shuffle(finds_, std::random_device());
    finds_.erase(finds_.begin() + static_cast<ptrdiff_t>(most_), finds_.end());
  }
  return false;
}

void LanSearch::Take(Address from, std::string_view answer) {
  MessageReader reader(answer);
  if (reader.Get<uint32_t>() != kGreeting) return;
  if (reader.Get<uint16_t>() != kVersion) {
    other_version_ = true;
    return;
  }
  const auto asked = reader.Get<uint32_t>();
  Find find;
  find.address = {from.ip, reader.Get<uint16_t>()};
  CarryTerms(reader, find.terms);
  const LanTerms& terms = find.terms;
  if (!reader.IsWhole() || !IsSound(terms)) return;
  find.latency =
      std::max(static_cast<int>((GetTime() - start_) * 1000) - static_cast<int>(asked), 0);

  const auto has = [](const auto& all, const auto& each) {
    return each.first == kNetworkProperty || std::ranges::find(all, each) != all.end();
  };
  for (const auto& context : wanted_.contexts)
    if (!has(terms.contexts, context)) return;
  for (const auto& property : wanted_.properties)
    if (!has(terms.properties, property)) return;

  // A match on this machine answers twice. Otherwise, another address is another machine, which may
  // only say that it has the match.
  const auto known = std::ranges::find_if(finds_, [&](const Find& each) {
    return each.terms.session == terms.session &&
           (each.address.ip == from.ip || each.address.IsLoopback() != from.IsLoopback());
  });
  if (known == finds_.end()) {
    const auto of_machine =
        std::ranges::count(finds_, from.ip, [](const Find& each) { return each.address.ip; });
    if (finds_.size() < kMostFinds && of_machine < kMostOfOneMachine)
      finds_.push_back(std::move(find));
  } else if (known->address.IsLoopback()) {
    known->address = find.address;  // one that the other players can reach, too
  }
}

std::string AnswerSearch(std::string_view question, const LanTerms& session, uint16_t port) {
  MessageReader reader(question);
  if (reader.Get<uint32_t>() != kGreeting) return {};
  MessageWriter answer;
  WriteGreeting(answer);
  if (reader.Get<uint16_t>() != kVersion) return answer.data();
  LanTerms terms = session;
  for (LanPlayer& player : terms.players) {
    player.address = {};
    player.results.clear();
  }
  answer.Carry(reader.Get<uint32_t>());  // when it was asked
  answer.Carry(port);
  CarryTerms(answer, terms);
  return answer.data();
}

}  // namespace console
