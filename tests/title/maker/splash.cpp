#include <algorithm>
#include <random>

#include "tests/title/maker/cards.h"
#include "tests/title/maker/file.h"
#include "tests/title/maker/scenery.h"
#include "tests/title/maker/strokes.h"

// The first picture: a small wood at night, whose trees have the shapes of the suits.
namespace tests {
namespace {

constexpr uint32_t kWidth = 1280, kHeight = 720;
constexpr Colour kNight = Hex(kNight0), kTree = Hex(0x0C1834);

Colour Sky(Point p) {
  constexpr Colour kSky[] = {Hex(0x080E24), Hex(0x13264C), Hex(0x34608F)};
  constexpr float kMiddle = 0.42f, kEnd = 0.78f;
  return p.y < kMiddle ? Mix(kSky[0], kSky[1], p.y / kMiddle)
                       : Mix(kSky[1], kSky[2], std::min((p.y - kMiddle) / (kEnd - kMiddle), 1.0f));
}

void DrawMoon(Picture& picture, Point centre, float radius) {
  DrawLight(picture, centre, 2.2f * radius, Hex(0x7FA5DC, 0.55f), radius);
  for (float y = centre.y - radius; y < centre.y + radius; ++y) {
    const float part = (y - centre.y + radius) / (2 * radius);
    picture.Fill({centre.x - radius, y}, {centre.x + radius, y + 1},
                 Mix(Hex(0xFFFDF4), Hex(0xF3E6C4), part),
                 [=](Point p) { return InDisc(p, centre, radius); });
  }
}

void DrawFarWood(Picture& picture) {
  std::minstd_rand random(3);
  const auto next = [&](float from, float to) {
    return std::uniform_real_distribution<float>(from, to)(random);
  };
  const auto draw = [&](Colour colour, int trees, Point heights, auto line) {
    for (int i = 0; i < trees; ++i) {
      const float x = i % 2 ? next(-10, 400) : next(880, 1290);  // the middle stays free
      DrawTree(picture, Suit::kSpades, {x, line(x) + 2}, next(heights.x, heights.y), colour);
    }
    DrawHill(picture, colour, line);
  };
  draw(Hex(0x254A78), 30, {26, 54},
       [](float x) { return 486 - 26 * std::sin(x / 210 + 0.4f) - 14 * std::sin(x / 83 + 1); });
  draw(Hex(0x1A355D), 17, {56, 104},
       [](float x) { return 548 - 30 * std::sin(x / 260 + 2.6f) - 10 * std::sin(x / 97); });
}

void DrawFireflies(Picture& picture) {
  for (const Point place :
       {Point{90, 436}, {187, 448}, {1081, 453}, {1189, 469}, {1215, 458}, {1250, 447}}) {
    DrawLight(picture, place, 18, Hex(0xF8E8B0, 0.45f));
    picture.Fill({place.x - 3, place.y - 3}, {place.x + 3, place.y + 3}, Hex(0xFFF6D8),
                 [=](Point p) { return InDisc(p, place, 2.8f); });
  }
}

// One of each suit, around a place on the ground.
void DrawFourTrees(Picture& picture, Point place, float size) {
  const auto draw = [&](Suit suit, float x, float y, float height) {
    DrawTree(picture, suit, {place.x + x * size, place.y + y * size}, height * size, kTree);
  };
  draw(Suit::kDiamonds, -163, 2, 126);
  draw(Suit::kHearts, -62, 0, 162);
  draw(Suit::kSpades, 57, 0, 190);
  draw(Suit::kClubs, 179, 4, 140);
}

Picture DrawWood() {
  Picture picture(kWidth, kHeight, Sky);
  DrawStars(picture, 70);
  DrawMoon(picture, {640, 268}, 196);
  DrawFarWood(picture);
  DrawFireflies(picture);
  DrawFourTrees(picture, {640, 450}, 1);
  const auto round = [](float top, float fall) {
    return [=](float x) { return top + fall * (x - 640) * (x - 640) / (640 * 640); };
  };
  DrawHill(picture, kTree, round(446, 58));
  DrawHill(picture, kNight, round(500, 74));
  return picture;
}

// The i has a heart for its dot.
void DrawName(Picture& picture, Point place, float size) {
  DrawText(picture, u"Pıpwood", place, 9.5f * size, 17 * size, Hex(kCream));
  const Point dot{place.x - 162 * size, place.y - 92.5f * size};
  const float room = 18 * size;
  picture.Fill({dot.x - room, dot.y - room}, {dot.x + room, dot.y + room}, Hex(0xE4546A),
               [=](Point p) { return InSuit(p, Suit::kHearts, dot, 16 * size); });
}

// Comes before the wood, which is the second picture.
std::string MakeSplash() {
  Picture picture(kWidth, kHeight, [](Point) { return kNight; });
  DrawStars(picture, 70);
  DrawName(picture, {640, 400}, 1);
  return picture.Dds(false);
}

// A card that leans to a side by some degrees.
void DrawCard(Picture& picture, char rank, Point centre, float degrees) {
  constexpr float kSize = 15.2f;  // a fifth of its width
  const float turn = degrees * 3.14159265f / 180, c = std::cos(turn) / kSize,
              s = std::sin(turn) / kSize;
  const Point from{centre.x - 64, centre.y - 64};
  const Picture card(128, 128, [&](Point p) {
    const Point q{(p.x - 0.5f) * 128, (p.y - 0.5f) * 128};
    return PaintCard({q.x * c + q.y * s, q.y * c - q.x * s}, rank, Suit::kSpades);
  });
  for (uint32_t y = 0; y < 128; ++y)
    for (uint32_t x = 0; x < 128; ++x) {
      const Colour colour = card.pixels[y * 128 + x];
      const auto column = uint32_t(from.x) + x, row = uint32_t(from.y) + y;
      if (column >= picture.width || row >= picture.height) continue;
      Colour& under = picture.pixels[row * picture.width + column];
      under = Mix(under, {colour.r, colour.g, colour.b}, colour.a);
    }
}

// Behind the first menu, which stands at the left. Cards grow out of the ground.
std::string MakeFirstPage() {
  Picture picture(kWidth, kHeight, Sky);
  DrawStars(picture, 70);
  DrawMoon(picture, {1000, 250}, 168);
  DrawHill(picture, Hex(0x112443), [](float x) {
    return 520 - 40 * std::sin(x / 260 + 0.9f) + 30 * std::sin(x / 170 + 3.4f);
  });
  DrawHill(picture, Hex(0x0E1C3A), [](float x) { return 566 - 30 * std::cos(x / 190 + 0.3f); });
  DrawFourTrees(picture, {1000, 424}, 0.86f);
  DrawHill(picture, kTree, [](float x) {
    const float way = x - 1000;
    return 418 + way * way * (way < 0 ? 0.00057f - 3.24e-6f * way : 0.00042f);
  });
  DrawCard(picture, 'T', {789, 636}, -8);
  DrawCard(picture, 'J', {881, 606}, -3);
  DrawCard(picture, 'Q', {969, 592}, 1.5f);
  DrawCard(picture, 'K', {1060, 591}, 3);
  DrawCard(picture, 'A', {1148, 600}, 8);
  DrawHill(picture, kNight, [](float x) {
    const float way = x - 1030;
    return 604 + way * way * (way < 0 ? 0.00069f : 0.00033f);
  });
  // The menus stay readable.
  for (uint32_t i = 0; i < picture.pixels.size(); ++i) {
    const float x = float(i % kWidth);
    picture.pixels[i] =
        Mix(picture.pixels[i], kNight, 0.5f * std::clamp((760 - x) / 500, 0.0f, 1.0f));
  }
  DrawName(picture, {266, 132}, 0.712f);
  picture.Fill({502, 222}, {504, 528}, Hex(kNight3), [](Point) { return true; });
  return picture.Png();
}

}  // namespace

TITLE_FILE("data/gfx/first_page.png", MakeFirstPage());
TITLE_FILE("data/gfx/logo.dds", MakeSplash());
TITLE_FILE("data/gfx/cover.dds", DrawWood().Dds(false));

}  // namespace tests
