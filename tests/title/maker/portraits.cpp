#include <cmath>

#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"

// Player pictures that the shop sells: a suit on a light disc.
namespace tests {
namespace {

std::string MakePortrait(Suit suit, uint32_t ink) {
  return MakeSquare(128, [=](Point p) {
    if (InSuit(p, suit, {0, 0}, 0.62f)) return Hex(ink);
    return std::hypot(p.x, p.y) < 0.97f ? Hex(0xFFFDF6) : Hex(0xFFFDF6, 0);
  });
}

TITLE_FILE("data/gfx/offer_heart.dds", MakePortrait(Suit::kHearts, 0xBE1E37));
TITLE_FILE("data/gfx/offer_diamond.dds", MakePortrait(Suit::kDiamonds, 0x1E4FC2));
TITLE_FILE("data/gfx/offer_club.dds", MakePortrait(Suit::kClubs, 0x119C83));
TITLE_FILE("data/gfx/offer_spade.dds", MakePortrait(Suit::kSpades, 0x161A2E));

}  // namespace
}  // namespace tests
