#pragma once

#include <cstdint>

namespace console {

// Everybody has a picture: a tree on a disc. Shape and colour follow from the id until the player
// earns a picture. It fills a square of linear 32-bit texels.
void DrawPlayerPicture(uint64_t player, void* texels, uint32_t row_pitch, uint32_t side);

// Keeps the number of the picture that another player has earned, or 0.
void KeepPicture(uint64_t player, uint32_t picture);

}  // namespace console
