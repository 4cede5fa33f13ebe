#pragma once

#include "console/session.h"
#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"
#include "game/core/vector3.h"

namespace tavrin {

enum class PlayState : int32_t;
struct CardValue;
struct MatchPlayerPanel;

// One player of a match. The match creates the record when the player joins, and owns it.
struct MatchPlayerRecord : TrackedObject {
  static constexpr int32_t kStartAmount = 50'000;

  MatchPlayerRecord();
  ~MatchPlayerRecord();

  Be<bool> active = true;                  // still in the round
  Be<int32_t> amount = kStartAmount;       // +4: the player's points
  Be<int32_t> pending_amount;              // +8: won since the others were last told
  Be<uint16_t> chain_level = uint16_t{1};  // +12: of the last hand
  Vector<CardValue> hand_cards;            // +16: of the last hand, until the panel has taken them
  Be<uint64_t> player_id;                  // +32
  Be<uint16_t> place;                      // +40: 0 until the player is out
  Be<uint16_t> rank, previous_rank;        // +42
  Be<float> win_factor = 1;                // +48
  RefPtr<RefCountedObject> unused_52;
  Be<int32_t> hand_frame;              // +56: when the last hand was found
  Be<PlayState> play_state;            // +60: as reported by the player
  Be<uint16_t> junk_rows;              // +64: of this frame
  RefPtr<MatchPlayerPanel> panel;      // +68: may be null
  Ptr<console::SessionMember> member;  // +72: the player in the online session

  // Resets the record to what a round starts with.
  void Reset();
  void SetRank(uint16_t rank);
  // Shows the record in its panel. The cards of a hand are passed on only once.
  void RefreshPanel();
  // Where numbers start that fly from this player's panel.
  Vector3 PanelPosition() const;
};
GUEST_SIZE(MatchPlayerRecord, 80);

}  // namespace tavrin
