#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "console/lan_terms.h"
#include "runtime/network/datagrams.h"

namespace console {

// Looks for sessions for a second or two.
class LanSearch {
 public:
  struct Find {
    kiv::net::Address address;
    LanTerms terms;
    int latency = 0;  // in milliseconds
  };

  // Only the contexts and properties of `wanted` matter.
  LanSearch(uint16_t port, size_t most, LanTerms wanted);

  // Returns whether it goes on.
  bool Update();
  const std::vector<Find>& finds() const { return finds_; }

 private:
  void Take(kiv::net::Address from, std::string_view answer);

  const uint16_t port_;
  const size_t most_;
  const LanTerms wanted_;
  const double start_;
  kiv::net::Datagrams datagrams_{0};
  int questions_ = 0;
  bool other_version_ = false;  // there is a session of another version of the program
  std::vector<Find> finds_;
};

// A session's answer to the question of such a search; empty for anything else that comes.
std::string AnswerSearch(std::string_view question, const LanTerms& session, uint16_t port);

}  // namespace console
