#pragma once

#include "game/core/title.h"
#include "game/core/vector.h"
#include "game/engine/named_object_base.h"

namespace tavrin {

struct GpuSurface;
struct StatsReader;
struct TuningValue;

// Provides panels with the best five of all players, and of the player's friends, as tuning values.
// It works on its own thread; other threads only set its requests.
struct LeaderboardPublisher : Extends<LeaderboardPublisher, NamedObjectBase> {
  static constexpr int kRows = 5;

  // Values that switch the parts of a panel with such a list on and off.
  struct Values {
    RefPtr<TuningValue> wanted;  // set by whatever shows the panel
    RefPtr<TuningValue> panel, rows, notice;
  };

  LeaderboardPublisher();

  Be<double> unused_136;
  Atomic<bool> card_requested;  // +144: to show the card of the player in front
  Be<uint32_t> unused_148;
  Atomic<bool> best_requested;                // +152: to read the best players again
  RefPtr<StatsReader> best;                   // +156
  Be<uint64_t> best_players[kRows];           // +160: the players in the pictures
  RefPtr<GpuSurface> best_pictures[kRows];    // +200
  Atomic<bool> friends_requested;             // +220
  RefPtr<StatsReader> friends;                // +224
  Be<uint64_t> friend_players[kRows];         // +232
  RefPtr<GpuSurface> friend_pictures[kRows];  // +272
  Values best_values, friend_values;          // +292
  RefPtr<RefCountedObject> unused_324;

  // Asks it to read the best players again.
  void RequestBestPlayers();
};
GUEST_SIZE(LeaderboardPublisher, 328);

// The name of the only one.
inline constexpr title::Text kPublisher{0x82007D48};

}  // namespace tavrin
