#pragma once

#include <cstdint>

#include "game/core/title.h"

// What the player who opens a match chooses, and others can search for: whether long chains send
// junk to the other players, how fast points gain in value, and how many can play. Two players at
// one console choose the first two as well.
namespace tavrin {

// Tuning values. For junk, 0 means on.
inline constexpr title::Text kJunkRule{0x82003DC4}, kSpeedRule{0x82003DB4};
inline constexpr title::Text kWantedJunkRule{0x82003EFC}, kWantedSpeedRule{0x82003EE8};
inline constexpr title::Text kPlacesRule{0x82003DD4}, kPublicPlacesRule{0x820040D0};

// The texts of the speeds.
inline constexpr title::Text kSpeedTexts[] = {{0x82003924}, {0x82003934}, {0x82003948}};

// Properties of the session, with the same values.
inline constexpr uint32_t kJunkProperty = 0x10000004, kSpeedProperty = 0x10000005;

}  // namespace tavrin
