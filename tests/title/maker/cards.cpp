/*
 * Paints playing cards one point at a time and makes pictures of them. MakeCard turns places from
 * 0 to 1 into card units and asks a painter for each colour. PaintCard returns as soon as a layer
 * covers the point, so the order of its tests decides what hides what: the corner signs come
 * before the middle, and the letter before the suit behind it.
 */
#include "tests/title/maker/cards.h"

#include <algorithm>

#include "tests/title/maker/file.h"

// The faces of the cards, and their back.
namespace tests {
namespace {

// From 0 to 1 downwards, at its widest place.
bool InRank(Point p, char rank) {
  // A distance to either side of the line, so a full stroke is 0.17 wide.
  constexpr float kWidth = 0.085f;
  switch (rank) {
    case 'A':
      return OnStrokes(p, {{-0.36f, 1}, {0, 0}, {0.36f, 1}}, kWidth) ||
             OnStroke(p, {-0.24f, 0.66f}, {0.24f, 0.66f}, kWidth * 0.8f);
    case 'K':
      return OnStroke(p, {-0.3f, 0}, {-0.3f, 1}, kWidth) ||
             OnStroke(p, {0.3f, 0}, {-0.3f, 0.6f}, kWidth) ||
             OnStroke(p, {-0.06f, 0.42f}, {0.34f, 1}, kWidth);
    case 'Q':
      return OnRing(p, {0, 0.5f}, {0.37f, 0.5f}, kWidth) ||
             OnStroke(p, {0.08f, 0.68f}, {0.38f, 1.04f}, kWidth);
    case 'J':
      return OnStroke(p, {0.22f, 0}, {0.22f, 0.74f}, kWidth) ||
             OnRing(p, {-0.04f, 0.74f}, {0.26f, 0.26f}, kWidth, true);
    case 'T':
      return OnStrokes(p, {{-0.42f, 0.18f}, {-0.26f, 0}, {-0.26f, 1}}, kWidth) ||
             OnRing(p, {0.18f, 0.5f}, {0.24f, 0.5f}, kWidth);
  }
  return false;
}

// Cards are 5 wide and 7 high; points count from the middle.
constexpr Point kCardHalf{2.5f, 3.5f};

// The sheet with its edge, clear around the corners.
Colour PaintSheet(Point p, Colour paper, Colour edge) {
  // Points outside lose only their alpha and keep the edge's colour. Both painters take an alpha
  // of 0 as the sign to stop, or the patterns would run over the round corners.
  if (!InBox(p, {kCardHalf.x - 0.04f, kCardHalf.y - 0.04f}, 0.38f)) {
    edge.a = 0;
    return edge;
  }
  return InBox(p, {kCardHalf.x - 0.12f, kCardHalf.y - 0.12f}, 0.3f) ? paper : edge;
}

// Ten in two columns and a middle one; the lower half stands on its head.
bool InTenPips(Point p, Suit suit) {
  // Five pips serve for ten: {0.85, 2.3} is tested as {-0.85, -2.3} and finds the first one.
  if (p.y > 0) p = {-p.x, -p.y};
  for (const Point pip :
       {Point{-0.85f, -2.3f}, {0.85f, -2.3f}, {0, -1.6f}, {-0.85f, -0.85f}, {0.85f, -0.85f}})
    if (InSuit(p, suit, pip, 0.42f)) return true;
  return false;
}

}  // namespace

Colour PaintCard(Point p, char rank, Suit suit) {
  const Colour ink = ColourOf(suit);
  Colour colour = PaintSheet(p, Mix(Hex(0xFFFDF6), Hex(0xF3ECDC), (p.y + 3.5f) / 7), Hex(0xB9AC93));
  if (colour.a == 0) return colour;

  // One corner serves for two by a half turn: {1.87, 3.1} becomes {-1.87, -3.1}, the middle of the
  // rank's upper end. InRank expects a height of 1, so dividing by 0.8 makes the rank 0.8 high.
  const Point turned = p.y + 0.4f * p.x > 0 ? Point{-p.x, -p.y} : p;
  const Point corner = turned - Point{-1.87f, -3.1f};
  if (InRank({corner.x / 0.8f, corner.y / 0.8f}, rank) ||
      InSuit(turned, suit, {-1.87f, -1.75f}, 0.33f))
    return ink;

  if (rank == 'A') return InSuit(p, suit, {0, 0}, 1.3f) ? ink : colour;
  if (rank == 'T') return InTenPips(p, suit) ? ink : colour;
  // A framed field with a large letter on the suit's picture.
  if (!InBox(p, {1.35f, 2.65f}, 0.2f)) return colour;
  if (!InBox(p, {1.27f, 2.57f}, 0.14f)) return ink;
  // Slanting stripes, with 13 or 20 percent of ink. Rounding down, instead of towards zero, keeps
  // them equally wide where x + y changes its sign.
  colour = Mix(colour, ink, 0.13f + 0.07f * float(int(std::floor((p.x + p.y) * 2.5f)) & 1));
  const Point letter = p - Point{0, -0.62f};
  if (InRank({letter.x / 1.1f, letter.y / 1.1f}, rank)) return Hex(0xFFFBEF);
  if (InSuit(p, suit, {0, 0}, 1.22f)) return ink;
  const Point upper = p.y > 0 ? Point{-p.x, -p.y} : p;
  // The remainder is 0 at x = 0 and ±0.75, where the crown's points reach up to -2.25, and 0.375
  // halfway between them, where the notches go down to about -1.69.
  const bool crown = upper.y > -2.25f && upper.y < -1.45f && std::abs(upper.x) < 0.75f &&
                     upper.y > -2.25f + 1.5f * std::abs(std::remainder(upper.x, 0.75f));
  return crown ? Hex(0xD9A032) : colour;
}

namespace {

Colour PaintCardBack(Point p) {
  Colour colour = PaintSheet(p, Hex(0xFFFDF6), Hex(0xB9AC93));
  if (colour.a == 0 || !InBox(p, {2.15f, 3.15f}, 0.2f)) return colour;
  // Distances, measured along x, from the nearest line of two sloping families that are 0.7 apart.
  // Where both are small the lines cross, and the sum below puts a lighter diamond there.
  const float a = std::abs(std::remainder(p.x + p.y * 0.7f, 0.7f));
  const float b = std::abs(std::remainder(p.x - p.y * 0.7f, 0.7f));
  if (std::min(a, b) < 0.05f) return Hex(0x9CB9DD);
  return Hex(a + b < 0.2f ? 0xE8EEF7 : 0x2B4F86);
}

template <class Paint>
std::string MakeCard(Paint paint) {
  // The picture isn't 5 to 7, so the card is squeezed in it and looks right only when it is drawn
  // in a card's shape.
  return Picture(128, 256,
                 [&](Point p) {
                   return paint(Point{(p.x * 2 - 1) * kCardHalf.x, (p.y * 2 - 1) * kCardHalf.y});
                 })
      .Dds();
}
std::string MakeCard(char rank, Suit suit) {
  return MakeCard([=](Point p) { return PaintCard(p, rank, suit); });
}

}  // namespace

// On the shop's shelf of solutions.
TITLE_FILE("data/gfx/cards/queen_hearts.dds", MakeCard('Q', Suit::kHearts));
TITLE_FILE("data/gfx/cards/queen_spades.dds", MakeCard('Q', Suit::kSpades));
TITLE_FILE("data/gfx/cards/back.dds", MakeCard(PaintCardBack));
// For tests of pictures.
TITLE_FILE("data/gfx/cards/ten_spades.dds", MakeCard('T', Suit::kSpades));
TITLE_FILE("data/gfx/cards/jack_spades.dds", MakeCard('J', Suit::kSpades));
TITLE_FILE("data/gfx/cards/king_spades.dds", MakeCard('K', Suit::kSpades));
TITLE_FILE("data/gfx/cards/ace_spades.dds", MakeCard('A', Suit::kSpades));
TITLE_FILE("data/gfx/cards/king_clubs.dds", MakeCard('K', Suit::kClubs));

}  // namespace tests
