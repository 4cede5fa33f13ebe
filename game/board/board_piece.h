#pragma once

#include "game/scene/game_object_base.h"

namespace tavrin {

struct Archive;
struct Definition;
struct GameObject;
struct Material;
struct RenderObject;
struct ResourceNode;
struct Visual;

// What lies in a cell of a board: a card, or a block of junk as wide as the field. The board tells
// it when to fall, slide and vanish, in times on the board's clock.
struct BoardPiece : Extends<BoardPiece, GameObjectBase> {
  static constexpr Slot<7, SceneNode*()> kGetNode{};
  static constexpr Slot<8, void(uint8_t)> kReset{};
  static constexpr Slot<9, bool()> kCanMatch{};
  static constexpr Slot<10, Material*()> kGetMaterial{};
  static constexpr Slot<12, uint32_t()> kGetMatchGroup{};
  static constexpr Slot<13, void(uint32_t)> kOnVanish{};
  static constexpr Slot<14, bool()> kCanFall{};
  static constexpr Slot<16, void(bool)> kSetTinted{};
  static constexpr Slot<17, void(Archive*)> kSerialize{};

  // Times that aren't set.
  static constexpr title::Double kNever{0x82004E38}, kNoDeadline{0x82007C38};
  // In seconds: how long a piece takes to turn over, and the unit of delays.
  static constexpr title::Double kTurnTime{0x826A03A0}, kTimeUnit{0x82008B38};
  static constexpr uint32_t kColours = 5;

  BoardPiece();
  ~BoardPiece();

  Be<bool> loose = true;                 // +84: may fall and be part of a hand
  Be<bool> face_down;                    // +85
  Be<uint32_t> colour;                   // +88
  RefPtr<Visual> visual;                 // +92: picture of a plain piece
  Vector<RefPtr<ResourceNode>> tiles;    // +96: pictures of one that covers several cells
  RefPtr<SceneNode> node;                // +112
  Be<uint32_t> columns = 1u, rows = 1u;  // +116: how many it covers
  Be<double> vanish_time = kNever;       // +128: when it leaves the board
  Be<double> vanish_start = kNever;      // +136
  Be<double> hide_time = kNever;         // +144: when it bursts
  Be<double> drop_time = kNever;         // +152: when it begins to sink
  Be<uint32_t> chain_level = 1u;         // +160: 1 at rest, and one more for each fall
  Be<double> chain_set_time;             // +168
  Be<double> chain_time = kNoDeadline;   // +176: when the chain began
  Be<uint32_t> chain_argument;           // +184: passed on with the chain, but nothing uses it
  Be<double> loose_time = kNever;        // +192: when it may fall again
  Be<double> turn_end = kNoDeadline;     // +200: when it lies face up
  Be<double> hold_until;                 // +208: it doesn't fall before this
  Vector3 move_start, move_end;          // +216
  Be<double> move_end_time;              // +240
  Be<uint32_t> unused_248;
  Be<float> width, height;               // +252
  RefPtr<Definition> vanish_effect;      // +260
  RefPtr<ResourceNode> crush_node;       // +264: shown while it is being crushed
  RefPtr<RenderObject> crush_model;      // +268
  Be<double> crush_end = kNoDeadline;    // +272
  Be<double> crush_start;                // +280
  RefPtr<Definition> crush_glow_effect;  // +288
  RefPtr<Definition> crush_end_effect;   // +292
  RefPtr<GameObject> crush_glow;         // +296
  RefPtr<Definition> drop_end_effect;    // +300
  RefPtr<Definition> countdown_effect;   // +304
  RefPtr<GameObject> countdown;          // +308: follows it until it vanishes
  Be<bool> airborne;                     // +312: junk that hasn't landed yet
  Be<uint8_t> padding_313[7];

  bool IsJunk() const { return columns > 1u || rows > 1u; }
  bool IsVanishing() const { return vanish_time != kNever; }
  bool IsTurning() const { return turn_end != kNoDeadline; }
  bool IsCrushed() const { return crush_end != kNoDeadline; }
  // Whether its time to leave the board has come.
  bool IsGone() const { return IsVanishing() && Now() > vanish_time; }
  // Whether it falls, or lies on something that does.
  bool IsFalling() const;
  double Now() const;

  // Junk covers several columns.
  void SetColumns(uint32_t columns);
  bool IsRestingJunk() const;

  void SetFaceDown(bool face_down);
  // Lets it turn over. It lies face up after this time.
  void EndTurnAfter(double seconds);
  // Whether it may fall and be part of a hand: from now on, or after this time.
  void SetLoose(bool loose);
  void LoosenAfter(double seconds);
  // Keeps it from falling before this time, unless it is held already.
  void HoldUntil(double time);

  // A chain starts at level 2, and keeps the time of that.
  void SetChain(uint32_t chain_level, uint32_t argument, double chain_time);
  void EndChain();

  // Lets it slide over from a neighbouring cell, and tells whether it still does.
  void BeginMove(const Vector3& target);
  bool IsMoving() const;
  bool IsMovingToLowerX() const;
  bool IsMovingToHigherX() const;

  // These happen after `delay` sixtieths of a second.
  void VanishAfter(uint32_t delay);
  void HideAfter(uint32_t delay);
  void DropAfter(uint32_t delay);
  // Crushes it, so that it vanishes at this time. Only works on a piece at rest.
  void Crush(double vanish_time);
  void ShowCrush();  // the mark on one that is being crushed

  // The node that stands for it in the scene.
  SceneNode* GetNode() { return Virtual(kGetNode); }
  // Makes it like new, with this card code or colour.
  void Reset(uint8_t code) { Virtual(kReset, code); }
  // Whether it can be part of a hand now.
  bool CanMatch() { return Virtual(kCanMatch); }
  Material* GetMaterial() { return Virtual(kGetMaterial); }
  // Plain pieces match others of their group.
  uint32_t GetMatchGroup() { return Virtual(kGetMatchGroup); }
  // It is about to vanish, in `delay` sixtieths of a second.
  void OnVanish(uint32_t delay) { Virtual(kOnVanish, delay); }
  bool CanFall() { return Virtual(kCanFall); }
  // The row that comes in from below is tinted.
  void SetTinted(bool tinted) { Virtual(kSetTinted, tinted); }
  void Serialize(Archive* archive) { Virtual(kSerialize, archive); }
};
GUEST_SIZE(BoardPiece, 320);

// What derived classes call in their own functions of these slots.
bool BoardPieceUpdate(BoardPiece* piece);
void BoardPieceReset(BoardPiece* piece, uint8_t colour);
bool BoardPieceIsSettled(BoardPiece* piece);
void BoardPieceSerialize(BoardPiece* piece, Archive* archive);

}  // namespace tavrin
