#pragma once

#include "game/core/text.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct CardValue;
struct Definition;
struct GpuSurface;
struct HandHistoryStrip;
struct Layout;

// Shows one player of a match: name, picture, points and last hands.
struct MatchPlayerPanel : Extends<MatchPlayerPanel, SceneNode> {
  MatchPlayerPanel();
  ~MatchPlayerPanel();

  RefPtr<RefCountedObject> unused_300;
  RefPtr<HandHistoryStrip> hands;    // +304
  Vector3 world_position;            // +308: when it was last drawn
  Be<int32_t> amount;                // +320
  Be<uint64_t> player_id;            // +328
  Be<bool> is_local = true;          // +336
  Be<bool> is_current;               // +337: it's this player's turn
  RefPtr<GpuSurface> frame;          // +340: around the picture
  RefPtr<GpuSurface> current_frame;  // +344
  Be<int32_t> chain_level = 1;       // +348
  Be<double> chain_time;             // +352: since when it is shown, on the game clock; 0 for none
  RefPtr<Definition> other_long_chain;  // +360: effects of chain level 7
  RefPtr<Definition> own_long_chain;    // +364
  RefPtr<Layout> layout;                // +368
  Be<uint32_t> padding_372;

  void SetAmount(int32_t amount);
  void SetName(const WideUnit* name);
  // Shows a hand, with a number beside it if that is above 1.
  void AddHand(Vector<CardValue> cards, int32_t count);

  // Shows the level of a chain for a while. Levels below 2 aren't shown.
  void SetChainLevel(uint32_t level);
  // Where numbers and effects that come from this player start: beside the points, in the scene.
  Float3 GetNumberPosition() const;
};
GUEST_SIZE(MatchPlayerPanel, 376);

}  // namespace tavrin
