#pragma once

#include "game/core/title.h"

// Render contexts and cameras that several rooms look up by their names. draw_order.h has the order
// in which they are drawn.
namespace tavrin {

inline constexpr title::Text kWorldContext{0x820203D0};
inline constexpr title::Text kPiecesContext{0x82005B40};   // the cards of a board
inline constexpr title::Text kMarkersContext{0x82005B30};  // and displays beside them
inline constexpr title::Text kCursorContext{0x82005A70};
inline constexpr title::Text kObjectsContext{0x8200D614};  // effects
inline constexpr title::Text kScreenEffectsContext{0x82006004};
inline constexpr title::Text kFlatContext{0x82001738};       // texts and panels over the scene
inline constexpr title::Text kPlayTextsContext{0x82013258};  // texts and digits during the play
inline constexpr title::Text kFrontEndContext{0x820013E0};   // pages and menus
inline constexpr title::Text kStatisticsContext{0x820013C8};

inline constexpr title::Text kSceneCamera{0x82006500};
inline constexpr title::Text kFlatCamera{0x82004840};  // of pictures: the screen's height is 1

}  // namespace tavrin
