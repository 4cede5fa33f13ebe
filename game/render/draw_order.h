#pragma once

#include <cstdint>

// The order in which the passes of a frame are drawn: priorities of render contexts, low ones
// first. Those of one priority follow each other as they were registered.
namespace tavrin::draw_order {

enum : uint32_t {
  // Into the scene's target.
  kClear = 0,
  kScenery = 97,  // what stands around a board
  kWorld = 100,   // also of contexts that say nothing else
  kWorldFront = 101,
  kWorldTop = 102,
  kCurtain = 103,  // between two themes
  kPieces = 104,
  kMarkers = 1000,  // and displays at the board
  kLessonCurtain = 5000,
  kObjects = 32'746,  // effects

  // Onto the screen.
  kScene = 32'747,    // all of the above
  kFilters = 32'763,  // glow and slow motion, and the cursor
  kFlat = 32'764,     // texts and panels
  kResults = 32'765,
  kFrontEnd = 32'766,  // menus
  kFlatLayer = 32'767,
  kHints = 32'867,  // while a game loads
  kPresenter = 32'967,
  kStatistics = 33'767,  // for developers
  kTopmost = 0x7FFF'FFFF,
  kSplash = 0xFFFE'7960,
};

}  // namespace tavrin::draw_order
