#include <cmath>

#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"
#include "tests/title/maker/scenery.h"
#include "tests/title/maker/strokes.h"

// Small pictures for pages with lists: players, marks, frames, meters. All in pixels.
namespace tests {
namespace {

Picture Blank(uint32_t width, uint32_t height, uint32_t rgb) {
  return Picture(width, height, [=](Point) { return Hex(rgb, 0); });
}

// A box with round corners; points count from its middle.
struct Box {
  Point centre, half;
  float radius;
  bool operator()(Point p) const { return InBox(p - centre, half, radius); }
};
Box Inset(const Picture& picture, float edge, float radius) {
  const Point half{float(picture.width) / 2, float(picture.height) / 2};
  return {half, {half.x - edge, half.y - edge}, radius - edge};
}

// Unlike Fill, this also changes how opaque a pixel is.
template <class Shape>
void Paint(Picture& picture, Colour colour, Shape shape) {
  const Picture layer(picture.width, picture.height, [&](Point p) {
    const Point place{p.x * float(picture.width), p.y * float(picture.height)};
    return Colour{colour.r, colour.g, colour.b, shape(place) ? colour.a : 0};
  });
  for (size_t i = 0; i < picture.pixels.size(); ++i) {
    const Colour over = layer.pixels[i];
    Colour& under = picture.pixels[i];
    const float alpha = over.a + under.a * (1 - over.a);
    if (alpha == 0) continue;
    under = Mix(under, {over.r, over.g, over.b}, over.a / alpha);
    under.a = alpha;
  }
}

// A disc with a tree.
std::string MakePlayer(uint32_t rgb, Suit suit) {
  Picture picture = Blank(128, 128, rgb);
  Paint(picture, Hex(rgb), [](Point p) { return InDisc(p, {64, 64}, 63); });
  DrawTree(picture, suit, {64, 124}, 104, Hex(kNight0));
  return picture.Dds();
}

std::string MakeRing(uint32_t size, float width, uint32_t rgb) {
  Picture picture = Blank(size, size, rgb);
  const float middle = float(size) / 2;
  Paint(picture, Hex(rgb), [=](Point p) {
    return InDisc(p, {middle, middle}, middle - 0.5f) &&
           !InDisc(p, {middle, middle}, middle - 0.5f - width);
  });
  return picture.Dds();
}

std::string MakeTick() {
  Picture picture = Blank(68, 68, kCream);
  Paint(picture, Hex(kCream), [](Point p) { return InDisc(p, {34, 34}, 33.5f); });
  Paint(picture, Hex(kNight1), [](Point p) {
    return OnStrokes(p, {{20, 35}, {30, 45}, {49, 24}}, 3.5f);
  });
  return picture.Dds();
}

// The frame around a chosen entry, with room for its glow.
constexpr float kGlow = 14;
Picture MakeFrame(uint32_t width, uint32_t height, uint32_t rgb) {
  Picture picture = Blank(width + 2 * uint32_t(kGlow), height + 2 * uint32_t(kGlow), rgb);
  for (int step = 7; step > 0; --step)
    Paint(picture, Hex(rgb, 0.05f), [&, step](Point p) {
      const float edge = kGlow - 2 * float(step);
      return Inset(picture, edge, 16 + kGlow)(p) && !Inset(picture, kGlow + 3, 16 + kGlow)(p);
    });
  Paint(picture, Hex(rgb), [&](Point p) {
    return Inset(picture, kGlow - 1, 16 + kGlow)(p) && !Inset(picture, kGlow + 4, 16 + kGlow)(p);
  });
  return picture;
}

// With arrows where the sides change it.
std::string MakeChosen(uint32_t width, uint32_t height, float arrows = 0) {
  Picture picture = MakeFrame(width, height, kGold);
  const Point centre{float(picture.width) / 2, float(picture.height) / 2};
  if (arrows > 0)
    Paint(picture, Hex(kGold), [=](Point p) {
      const float x = centre.x + arrows, y = centre.y;
      return OnStrokes(p, {{x + 150, y - 10}, {x + 159, y}, {x + 150, y + 10}}, 2.5f) ||
             OnStrokes(p, {{x - 150, y - 10}, {x - 159, y}, {x - 150, y + 10}}, 2.5f);
    });
  return picture.Dds(false);
}

// As dark as rows are. The game multiplies it by (21.3 10.2 2.1) where something is chosen, which
// makes it gold.
constexpr uint32_t kHiddenGold = 0x0C1422;

std::string MakePlate(uint32_t width, uint32_t height, Colour colour, float radius) {
  Picture picture = Blank(width, height, kNight0);
  Paint(picture, colour, Inset(picture, 0, radius));
  return picture.Dds(false);
}

// Covers five puzzles, as dark as their plate on its page.
std::string MakeLocked(std::u16string_view first_line, std::u16string_view second_line) {
  constexpr uint32_t kPlate = 0x0B1824;
  Picture picture = Blank(440, 496, kPlate);
  Paint(picture, Hex(kPlate), Inset(picture, 0, 16));
  Paint(picture, Hex(kCream), [](Point p) {
    const bool is_shackle = OnRing(p, {220, 226}, {13, 18}, 3) && p.y < 234;
    return is_shackle || InBox(p - Point{220, 248}, {21, 16}, 5);
  });
  DrawText(picture, first_line, {220, 316}, 2, 3, Hex(kMist));
  DrawText(picture, second_line, {220, 350}, 2, 3, Hex(kMist));
  return picture.Dds(false);
}

// Five puzzles on their page. Only a picture can tell how to open them: the game takes it away
// then.
std::string MakeGroup(const std::string& language) {
  return R"(// Five puzzles. A plate covers them until they are open.

carousels = {
  0 = {
    position          = (0 160)
    item_step         = (0 -80 0)
    layout_mode       = 1
    full_weight_range = 100
    far_scale         = 1
    duration          = 0.2
    items = {
      0 = "data\layouts\level.lay"
      1 = "data\layouts\level.lay"
      2 = "data\layouts\level.lay"
      3 = "data\layouts\level.lay"
      4 = "data\layouts\level.lay"
    }
  }
}
pictures = {
  0 = {  // until the group is open
    texture     = "data\gfx\plates\locked_)" +
         language + R"(.dds"
    place_xy    = (-220 -248)
    visual_size = (440 496)
    draw_order  = 6
  }
  1 = {
    texture     = "data\gfx\plates\puzzles.dds"
    place_xy    = (-220 -248)
    visual_size = (440 496)
  }
}
)";
}

// Whose turn it is.
std::string MakeTurn(uint32_t width, uint32_t height) {
  Picture picture = Blank(width, height, kGold);
  Paint(picture, Hex(kGold),
        [&](Point p) { return Inset(picture, 0, 16)(p) && !Inset(picture, 4, 16)(p); });
  Paint(picture, Hex(kNight0, 0.74f), Inset(picture, 4, 16));
  return picture.Dds(false);
}

// A place that nobody has taken: dots around it. It lies over its text, which looks fainter then.
std::string MakeFreePlace(uint32_t width, uint32_t height) {
  constexpr float kRadius = 16, kDots = 12;
  constexpr uint32_t kVeil = 0x12303A;
  Picture picture = Blank(width + 2 * uint32_t(kGlow), height + 2 * uint32_t(kGlow), kVeil);
  Paint(picture, Hex(kVeil, 0.5f), Inset(picture, kGlow, kRadius + kGlow));
  Paint(picture, Hex(kNight3), [&](Point p) {
    if (!Inset(picture, kGlow, kRadius + kGlow)(p) || Inset(picture, kGlow + 3, kRadius + kGlow)(p))
      return false;
    const Point place{p.x - float(picture.width) / 2, p.y - float(picture.height) / 2};
    const bool upright = std::abs(place.x) > float(width) / 2 - kRadius;
    return std::abs(std::remainder(upright ? place.y : place.x, kDots)) < 3;
  });
  return picture.Dds(false);
}

// Marks the player who has opened a match.
bool InCrown(Point p) {
  const float to_peak = std::abs(std::remainder(p.x, 0.8f));
  return std::abs(p.x) < 0.85f && p.y < 0.65f && p.y > 1.6f * to_peak - 0.6f;
}

// The background of a board: its columns, and the line that the stack must not reach.
std::string MakeField() {
  constexpr uint32_t kWidth = 400, kHeight = 668;
  constexpr float kEdge = 10, kRight = kWidth - kEdge, kCell = 76, kDanger = 176;
  Picture picture = Blank(kWidth, kHeight, kNight0);
  Paint(picture, Hex(kNight0, 0.86f), Inset(picture, 0, 14));
  Paint(picture, Hex(kNight3, 0.25f), [](Point p) {
    const float column = std::remainder(p.x - kEdge, kCell);
    return p.x > 2 * kEdge && p.x < kRight - kEdge && p.y > 14 && p.y < kHeight - kEdge &&
           std::abs(column) < 1;
  });
  Paint(picture, Hex(kCoral), [](Point p) {
    const float dot = std::remainder(p.x - kEdge, 12.0f);
    return p.x > kEdge && p.x < kRight && std::abs(p.y - kDanger) < 1.5f && std::abs(dot) < 3;
  });
  Paint(picture, Hex(kCream), [](Point p) { return p.y < 4; });
  return picture.Dds(false);
}

// The table after a game, and a sign that there are more rows. They have no plates, as they may
// stand anywhere once somebody has scrolled.
std::string MakeTable(uint32_t width, uint32_t height, float end) {
  const float middle = float(width) / 2;
  Picture picture = Blank(width, height, kNight0);
  Paint(picture, Hex(kNight0, 0.74f), Inset(picture, 0, 16));
  Paint(picture, Hex(kMist), [=](Point p) {
    return OnStrokes(p, {{middle - 10, end - 14}, {middle, end - 6}, {middle + 10, end - 14}},
                     2.5f);
  });
  return picture.Dds(false);
}

// Of meters and switches.
std::string MakeTrough(uint32_t width, uint32_t height) {
  Picture picture = Blank(width, height, kNight3);
  const float radius = float(std::min(width, height)) / 2;
  Paint(picture, Hex(kNight3), Inset(picture, 0, radius));
  Paint(picture, Hex(kNight0), Inset(picture, 2, radius));
  return picture.Dds(false);
}

}  // namespace

// The shop sells them, and two players at one machine have the first two.
TITLE_FILE("data/gfx/players/hearts.dds", MakePlayer(0xE58A84, Suit::kHearts));
TITLE_FILE("data/gfx/players/clubs.dds", MakePlayer(0x8CCBB4, Suit::kClubs));
TITLE_FILE("data/gfx/players/diamonds.dds", MakePlayer(0x9BC4E6, Suit::kDiamonds));
TITLE_FILE("data/gfx/players/spades.dds", MakePlayer(0xC9B6E8, Suit::kSpades));

TITLE_FILE("data/gfx/marks/button.dds", MakeRing(76, 5, kCream));
TITLE_FILE("data/gfx/marks/open.dds", MakeRing(68, 5, kNight3));
TITLE_FILE("data/gfx/marks/done.dds", MakeTick());
TITLE_FILE("data/gfx/marks/tab.dds", MakePlate(4, 4, Hex(kHiddenGold), 0));
TITLE_FILE("data/gfx/marks/host.dds", MakeShape(Hex(kCream), InCrown));
TITLE_FILE("data/gfx/marks/dot.dds", MakeShape(Hex(kSky), [](Point p) {
             return InDisc(p, {0, 0}, 0.95f);
           }));

TITLE_FILE("data/gfx/plates/row.dds", MakePlate(380, 39, Hex(kNight0, 0.74f), 8));
TITLE_FILE("data/gfx/plates/row_chosen.dds", MakeChosen(760, 78, 185));
TITLE_FILE("data/gfx/plates/row_frame.dds", MakeFrame(760, 78, kHiddenGold).Dds(false));
TITLE_FILE("data/gfx/plates/puzzle_chosen.dds", MakeChosen(408, 70));
TITLE_FILE("data/gfx/plates/locked_en.dds", MakeLocked(u"Solve four of", u"the five before."));
TITLE_FILE("data/gfx/plates/locked_de.dds", MakeLocked(u"Schaffe erst", u"vier der anderen."));
TITLE_FILE("data/layouts/level_group.lay", MakeGroup("en"));
TITLE_FILE("data/layouts/de/level_group.lay", MakeGroup("de"));
TITLE_FILE("data/gfx/plates/article.dds", MakePlate(264, 320, Hex(kNight0, 0.74f), 16));
TITLE_FILE("data/gfx/plates/article_chosen.dds", MakeChosen(264, 320));
TITLE_FILE("data/gfx/plates/owned.dds", MakePlate(236, 40, Hex(kNight2), 20));
TITLE_FILE("data/gfx/plates/seat.dds", MakePlate(225, 150, Hex(kNight0, 0.74f), 8));
TITLE_FILE("data/gfx/plates/player.dds", MakePlate(338, 92, Hex(kNight0, 0.74f), 16));
TITLE_FILE("data/gfx/plates/place.dds", MakePlate(556, 42, Hex(kNight0, 0.74f), 8));
TITLE_FILE("data/gfx/plates/place_free.dds", MakeFreePlace(1112, 84));
TITLE_FILE("data/gfx/plates/opponent.dds", MakePlate(338, 76, Hex(kNight0, 0.74f), 16));
TITLE_FILE("data/gfx/plates/turn.dds", MakeTurn(338, 76));
TITLE_FILE("data/gfx/plates/line.dds", MakePlate(4, 4, Hex(kNight3), 0));
TITLE_FILE("data/gfx/plates/round.dds", MakePlate(300, 300, Hex(kNight0, 0.7f), 150));
TITLE_FILE("data/gfx/plates/board.dds", MakeField());
TITLE_FILE("data/gfx/plates/score.dds", MakePlate(338, 164, Hex(kNight0, 0.74f), 16));
TITLE_FILE("data/gfx/plates/table.dds", MakeTable(792, 596, 595));
TITLE_FILE("data/gfx/plates/two_table.dds", MakeTable(1112, 500, 490));
TITLE_FILE("data/gfx/plates/puzzles.dds", MakePlate(220, 248, Hex(kNight0, 0.8f), 8));
TITLE_FILE("data/gfx/plates/puzzle.dds", MakePlate(408, 70, Hex(kNight2, 0.9f), 12));
TITLE_FILE("data/gfx/plates/statistics.dds", MakePlate(556, 204, Hex(kNight0, 0.74f), 8));
TITLE_FILE("data/gfx/plates/best_players.dds", MakePlate(228, 198, Hex(kNight0, 0.74f), 8));
TITLE_FILE("data/gfx/plates/ranks.dds", MakePlate(350, 260, Hex(kNight0, 0.8f), 8));
TITLE_FILE("data/gfx/plates/rank.dds", MakePlate(672, 42, Hex(kNight2, 0.5f), 10));

TITLE_FILE("data/gfx/trough.dds", MakeTrough(270, 24));
TITLE_FILE("data/gfx/trough_season.dds", MakeTrough(299, 16));
TITLE_FILE("data/gfx/trough_slow.dds", MakeTrough(146, 18));
TITLE_FILE("data/gfx/trough_high.dds", MakeTrough(14, 128));
TITLE_FILE("data/gfx/switch.dds", MakeTrough(135, 42));

}  // namespace tests
