#pragma once

#include "game/core/vector.h"
#include "game/engine/named_object_base.h"

namespace tavrin {

struct GpuSurface;
struct StatsReader;
struct TuningValue;

// Shows the best five of all players and of the player's friends as tuning values, for panels. It
// works on a thread of its own: other threads only set its requests.
struct LeaderboardPublisher : Extends<LeaderboardPublisher, NamedObjectBase> {
  static constexpr int kRows = 5;

  // What a panel with such a list looks at.
  struct Values {
    RefPtr<TuningValue> wanted;  // who shows the panel sets this
    RefPtr<TuningValue> panel, rows, notice;
  };

  LeaderboardPublisher();

  Be<double> unused_136;
  Atomic<bool> card_requested;  // +144: of the player whose row is in front
  Be<uint32_t> unused_148;
  Atomic<bool> best_requested;                // +152: somebody wants to see them anew
  RefPtr<StatsReader> best;                   // +156
  Be<uint64_t> best_players[kRows];           // +160: whose pictures these are
  RefPtr<GpuSurface> best_pictures[kRows];    // +200
  Atomic<bool> friends_requested;             // +220
  RefPtr<StatsReader> friends;                // +224
  Be<uint64_t> friend_players[kRows];         // +232
  RefPtr<GpuSurface> friend_pictures[kRows];  // +272
  Values best_values, friend_values;          // +292
  RefPtr<RefCountedObject> unused_324;
};
GUEST_SIZE(LeaderboardPublisher, 328);

// Has it read the best players soon.
void RequestPublication(LeaderboardPublisher* publisher);

}  // namespace tavrin
