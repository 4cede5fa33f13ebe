#pragma once

#include "game/core/title.h"

namespace tavrin {

// What is seen and heard in a match, by its place in the list of files.
enum MatchCue : uint32_t {
  kLeadTakenCue = 1,
  kLeadLostCue,
  kLowPointsCue,
  kSafePointsCue,
  kOwnLongChainCue,
  kOtherLongChainCue,
  kMatchWonCue,
  kMatchLostCue,
  kOwnTurnCue = 10,
  kOtherTurnCue,
};
inline constexpr title::Text kMatchCues[] = {
    {0x82005FC0}, {0x82005F98}, {0x82005F6C}, {0x82005F44}, {0x82005F18}, {0x82005EEC}, {0x82005EC0},
    {0x82005E9C}, {0x82005E78}, {0x82005E50}, {0x82005E28}, {0x82005DFC}, {0x82005DD0}};

// When points become worth more.
inline constexpr title::Text kRaiseCue{0x82005D20};

}  // namespace tavrin
