#pragma once

#include "game/engine/path_buffer.h"
#include "game/scene/scene_node.h"

namespace tavrin {

struct KeyValueFile;
struct ResourceNode;
struct TextElement;
struct TuningValue;
struct ScreenPicture;

// What hints there are, and how they are shown.
struct HintTable {
  Vector<PathBuffer> hints;  // names of tuning values, each of which shows its hint while it is on
  Be<uint32_t> unused_16[7];
  Text<256> text_key;     // +44: the text below all hints
  Vector2 text_position;  // +300
  Be<float> text_size;    // +308
  PathBuffer unused_312;
  PathBuffer texture;         // +572: the picture behind it
  PathBuffer model;           // +832: of the node
  RefPtr<ResourceNode> node;  // +1092: drawn beside the text, or null

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(HintTable, 1096);

HintTable* GetHintTable();
// Reads the title's file of hints, if there is one.
void LoadHintTable();

// The picture that covers the screen while a game loads, with one hint after the other.
struct HintElement : Extends<HintElement, SceneNode> {
  HintElement();
  ~HintElement();

  RefPtr<ScreenPicture> picture;  // +300
  Be<bool> shows_model = true;    // +304: beside the hint
  RefPtr<TextElement> text;       // +308
  Be<int32_t> hint;               // +312
  Be<double> next_time;           // +320: when the next one comes, on the clock of the program

  // Hides the hint.
  void Reset();
};
GUEST_SIZE(HintElement, 328);

}  // namespace tavrin
