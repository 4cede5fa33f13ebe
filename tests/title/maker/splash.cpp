#include <algorithm>
#include <random>

#include "tests/title/maker/file.h"
#include "tests/title/maker/scenery.h"
#include "tests/title/maker/strokes.h"

// The first picture: a small wood at night, whose trees have the shapes of the suits.
namespace tests {
namespace {

constexpr uint32_t kWidth = 1280, kHeight = 720;
constexpr Colour kNight = Hex(0x0A1022), kTree = Hex(0x0C1834);

Colour Sky(Point p) {
  constexpr Colour kSky[] = {Hex(0x080E24), Hex(0x13264C), Hex(0x34608F)};
  constexpr float kMiddle = 0.42f, kEnd = 0.78f;
  return p.y < kMiddle ? Mix(kSky[0], kSky[1], p.y / kMiddle)
                       : Mix(kSky[1], kSky[2], std::min((p.y - kMiddle) / (kEnd - kMiddle), 1.0f));
}

void DrawMoon(Picture& picture, float right) {
  const Point centre{640 + right, 268};
  constexpr float kRadius = 196;
  DrawLight(picture, centre, 430, Hex(0x7FA5DC, 0.55f), kRadius);
  for (float y = centre.y - kRadius; y < centre.y + kRadius; ++y) {
    const float part = (y - centre.y + kRadius) / (2 * kRadius);
    picture.Fill({centre.x - kRadius, y}, {centre.x + kRadius, y + 1},
                 Mix(Hex(0xFFFDF4), Hex(0xF3E6C4), part),
                 [=](Point p) { return InDisc(p, centre, kRadius); });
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

// The place is that of the middle of the base line.
void DrawText(Picture& picture, std::u16string_view text, Point place, float unit, float pen,
              Colour colour) {
  Strokes strokes(unit);
  strokes.AddText(text);
  const float left = place.x - strokes.right() / 2;
  picture.Blend({left - pen, place.y - strokes.top() - pen},
                {left + strokes.right() + pen, place.y + 3 * unit + pen}, colour, [&](Point p) {
                  const float distance = strokes.DistanceFrom({p.x - left, place.y - p.y});
                  return std::clamp((pen + 1) / 2 - distance, 0.0f, 1.0f);
                });
}

// The moon and its trees stand in the middle, or so far to the right of it.
Picture DrawWood(float right = 0) {
  Picture picture(kWidth, kHeight, Sky);
  DrawStars(picture, 70);
  DrawMoon(picture, right);
  DrawFarWood(picture);
  DrawFireflies(picture);
  DrawTree(picture, Suit::kDiamonds, {477 + right, 452}, 126, kTree);
  DrawTree(picture, Suit::kHearts, {578 + right, 450}, 162, kTree);
  DrawTree(picture, Suit::kSpades, {697 + right, 450}, 190, kTree);
  DrawTree(picture, Suit::kClubs, {819 + right, 454}, 140, kTree);
  const auto round = [right](float top, float fall) {
    return [=](float x) {
      const float part = (x - 640 - right) / 640;
      return top + fall * part * part;
    };
  };
  DrawHill(picture, kTree, round(446, 58));
  DrawHill(picture, kNight, round(500, 74));
  return picture;
}

// The i has a heart for its dot.
void DrawName(Picture& picture, Point place, float size) {
  DrawText(picture, u"Pıpwood", place, 9.5f * size, 17 * size, Hex(0xF8F1E0));
  const Point dot{place.x - 162 * size, place.y - 92.5f * size};
  const float room = 18 * size;
  picture.Fill({dot.x - room, dot.y - room}, {dot.x + room, dot.y + room}, Hex(0xE4546A),
               [=](Point p) { return InSuit(p, Suit::kHearts, dot, 16 * size); });
}

std::string MakeSplash() {
  Picture picture = DrawWood();
  DrawName(picture, {640, 610.5f}, 1);
  DrawText(picture, u"A small card game", {640, 681}, 2, 3, Hex(0xB4C2DA));
  return picture.Dds(false);
}

// Behind the first menu.
std::string MakeFirstPage() {
  Picture picture = DrawWood(322);
  DrawName(picture, {266, 132}, 0.712f);
  return picture.Png();
}

// Behind all other menus.
std::string MakePage() {
  Picture picture = DrawWood(322);
  picture.Fill({0, 0}, {kWidth, kHeight}, Hex(0x0A1022, 0.6f), [](Point) { return true; });
  return picture.Png();
}

}  // namespace

TITLE_FILE("data/gfx/first_page.png", MakeFirstPage());
TITLE_FILE("data/gfx/page.png", MakePage());
TITLE_FILE("data/gfx/logo.dds", MakeSplash());
TITLE_FILE("data/gfx/cover.dds", DrawWood().Dds(false));

}  // namespace tests
