#pragma once

#include <cstdint>

namespace console {

// Everybody has a picture that follows from the id: a tree on a disc, in one of four shapes and
// colours. It fills a square of linear 32-bit texels.
void DrawPlayerPicture(uint64_t player, void* texels, uint32_t row_pitch, uint32_t side);

}  // namespace console
