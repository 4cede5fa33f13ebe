#include <algorithm>
#include <cmath>
#include <utility>

#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"
#include "tests/title/maker/models.h"
#include "tests/title/maker/strokes.h"

// Everything on the board: cards on their side, with the rank at the left and the suit at the
// right, junk, and the cursor. All measures are pixels of a screen 720 high; models are in screen
// heights.
namespace tests {
namespace {

constexpr float kScreen = 720;
constexpr Point kCard{36, 25};  // half of it
constexpr float kRadius = 8, kSign = 15, kSignMargin = 1.1f;

// Corners go round from the upper right one. Points count upwards.
std::vector<Point> MakeOutline(Point half, float radius) {
  constexpr int kSteps = 6;
  std::vector<Point> outline;
  for (int i = 0; i < 4 * (kSteps + 1); ++i) {
    const int corner = i / (kSteps + 1);
    const float angle = (float(corner) + float(i % (kSteps + 1)) / kSteps) * 1.57079633f;
    outline.push_back({(corner % 3 == 0 ? 1 : -1) * (half.x - radius) + std::cos(angle) * radius,
                       (corner < 2 ? 1 : -1) * (half.y - radius) + std::sin(angle) * radius});
  }
  return outline;
}

// A flat model, made from points and triangles.
class FlatModel {
 public:
  unsigned Add(Point p, float z = 0, bool to_viewer = true) {
    const float u = 0.5f + (to_viewer ? p.x : -p.x) / (2 * kCard.x);
    vertices_.push_back({p.x / kScreen, p.y / kScreen, z / kScreen, 0, 0, to_viewer ? 1.0f : -1.0f,
                         u, 0.5f - p.y / (2 * kCard.y)});
    return unsigned(vertices_.size()) - 1;
  }
  // With the place in the picture.
  unsigned AddAt(Point p, Point uv, float z) {
    vertices_.push_back({p.x / kScreen, p.y / kScreen, z / kScreen, 0, 0, 1, uv.x, uv.y});
    return unsigned(vertices_.size()) - 1;
  }
  void Fill(Section* section, const std::vector<Point>& outline, float z, bool to_viewer) {
    const auto first = unsigned(vertices_.size());
    for (const Point& p : outline) Add(p, z, to_viewer);
    for (unsigned i = first + 1; i + 1 < vertices_.size(); ++i)
      AddTriangle(section, first, to_viewer ? i : i + 1, to_viewer ? i + 1 : i);
  }
  static void AddTriangle(Section* section, unsigned a, unsigned b, unsigned c) {
    section->indices.insert(section->indices.end(), {a, b, c});
  }
  std::string Write(const std::vector<Section>& sections) const {
    return WriteModel(vertices_, sections);
  }
  // On its back, as the game raises it again.
  std::string WriteLying(const std::vector<Section>& sections) const {
    std::vector<Vertex> vertices = vertices_;
    for (Vertex& v : vertices) {
      v.y = std::exchange(v.z, -v.y);
      v.ny = std::exchange(v.nz, -v.ny);
    }
    return WriteModel(vertices, sections);
  }

 private:
  std::vector<Vertex> vertices_;
};

std::string MakeSheet(const std::string& face, const std::string& rear = "board\\back",
                      const char* effect = "standard.fx") {
  FlatModel model;
  Section front{face, 0xFFFFFF, {}, effect}, back{rear, 0xFFFFFF, {}};
  const auto outline = MakeOutline(kCard, kRadius);
  model.Fill(&front, outline, 0.3f, true);
  model.Fill(&back, outline, -0.3f, false);
  return model.Write({front, back});
}
std::string MakeFace(const std::string& name) {
  return MakeSheet("board\\" + name, "board\\back", "card.fx");
}

// A card in the hands of other players, upright, with the suit below its rank.
std::string MakeSmallCard(const std::string& name) {
  constexpr Point kHalf{37, 50}, kMiddle{17, 22};  // seen from the middle of a lying card
  FlatModel model;
  Section front{"board\\small_" + name, 0xFFFFFF, {}, "suit_sign.fx"};  // it can fade
  for (const Point& p : MakeOutline(kHalf, kRadius)) {
    const Point uv{0.5f + p.x / (2 * kHalf.x), 0.5f - p.y / (2 * kHalf.y)};
    const unsigned i = model.AddAt({p.x + kMiddle.x, p.y + kMiddle.y}, uv, 0.3f);
    if (i > 1) model.AddTriangle(&front, 0, i - 1, i);
  }
  return model.Write({front});
}

// A rectangle with a whole picture.
void AddSheet(FlatModel* model, Section* section, Point from, Point to, float z = 0) {
  const unsigned a = model->AddAt(from, {0, 1}, z);
  model->AddAt({to.x, from.y}, {1, 1}, z);
  model->AddAt(to, {1, 0}, z);
  model->AddAt({from.x, to.y}, {0, 0}, z);
  model->AddTriangle(section, a, a + 1, a + 2);
  model->AddTriangle(section, a, a + 2, a + 3);
}

// The sign of a suit, and the ink for the rank beside it. The game shows both at half their size.
std::string MakeSuit(const std::string& name) {
  FlatModel model;
  Section ink{"board\\" + name + "_ink", 0xFFFFFF, {}, "rank_ink.fx"};
  Section sign{"board\\" + name, 0xFFFFFF, {}, "suit_sign.fx"};
  AddSheet(&model, &ink, {-98, -46}, {-36, 34});
  constexpr float kHalf = 2 * kSign * kSignMargin;
  AddSheet(&model, &sign, {-kHalf, -kHalf}, {kHalf, kHalf});
  return model.Write({ink, sign});
}

// The area between two outlines with the same number of points.
void AddFrame(FlatModel* model, Section* section, const std::vector<Point>& inner,
              const std::vector<Point>& outer, float z) {
  for (size_t i = 0; i < inner.size(); ++i) {
    const size_t next = (i + 1) % inner.size();
    const unsigned a = model->Add(inner[i], z);
    model->Add(outer[i], z);
    model->Add(outer[next], z);
    model->Add(inner[next], z);
    model->AddTriangle(section, a, a + 1, a + 2);
    model->AddTriangle(section, a, a + 2, a + 3);
  }
}

// A frame around the card, with an arrow at the sides to which it is about to go.
std::string MakeCursor(bool left, bool right) {
  constexpr float kFrame = 5.5f, kInFront = 3;
  FlatModel model;
  Section gold{"white", kGold, {}};
  AddFrame(&model, &gold, MakeOutline(kCard, kRadius),
           MakeOutline({kCard.x + kFrame, kCard.y + kFrame}, 11), kInFront);
  for (const float side : {-1.0f, 1.0f}) {
    const bool chosen = side < 0 ? left : right;
    if (!chosen) continue;
    const float x = kCard.x + kFrame - 1;
    const unsigned a = model.Add({side * x, side * 11}, kInFront);
    model.Add({side * x, -side * 11}, kInFront);
    model.Add({side * (x + 8), 0}, kInFront);  // short of the next card's rank
    model.AddTriangle(&gold, a, a + 1, a + 2);
  }
  return model.Write({gold});
}

// A frame around the card of a lesson that the player is sent to. The game draws it this much of
// the screen's height in front of the card, but it should seem to lie on it.
std::string MakeStepMark() {
  constexpr float kBefore = 0.2f * kScreen, kWidth = 4.5f;
  FlatModel model;
  Section cream{"white", kCream, {}}, night{"white", kNight0, {}};
  const auto outline = [](float edge) {
    return MakeOutline({kCard.x + edge, kCard.y + edge}, kRadius + edge);
  };
  AddFrame(&model, &cream, outline(1), outline(1 + kWidth), 4 - kBefore);
  AddFrame(&model, &night, outline(1 + kWidth), outline(3 + kWidth), 4 - kBefore);
  return model.Write({cream, night});
}

std::vector<Point> MakeCircle(float radius) { return MakeOutline({radius, radius}, radius); }

// Behind the seconds that are left for a goal.
std::string MakeClock() {
  constexpr float kRadius = 31;
  FlatModel model;
  Section face{"white", kNight2, {}}, rim{"white", kCream, {}};
  model.Fill(&face, MakeCircle(kRadius - 1.5f), 0, true);
  AddFrame(&model, &rim, MakeCircle(kRadius - 3), MakeCircle(kRadius), 0.5f);
  return model.WriteLying({face, rim});
}

// A ring on a card that is being crushed.
std::string MakeCrushMark() {
  constexpr float kRadius = 21, kInFront = 2;
  FlatModel model;
  Section sky{"white", kSky, {}}, night{"white", kNight0, {}};
  AddFrame(&model, &sky, MakeCircle(kRadius - 4.5f), MakeCircle(kRadius), kInFront);
  AddFrame(&model, &night, MakeCircle(kRadius), MakeCircle(kRadius + 2), kInFront);
  AddFrame(&model, &night, MakeCircle(kRadius - 6.5f), MakeCircle(kRadius - 4.5f), kInFront);
  return model.Write({sky, night});
}

// Lies on the upper edge of the field while the stack is too high.
std::string MakeWarning() {
  FlatModel model;
  Section coral{"white", kCoral, {}};
  model.Fill(&coral, MakeOutline({200, 4}, 4), 1, true);
  return model.Write({coral});
}

// Marks the point that the stick's camera looks at.
std::string MakeFocus() {
  FlatModel model;
  Section gold{"white", kGold, {}};
  model.Fill(&gold, MakeOutline({6, 6}, 6), 1, true);
  return model.Write({gold});
}

// Painters get points from the middle of a card, with y down.
template <class Paint>
Picture Draw(Paint paint) {
  return Picture(144, 100, [&](Point p) {
    return paint(Point{(p.x * 2 - 1) * kCard.x, (p.y * 2 - 1) * kCard.y});
  });
}
template <class Paint>
std::string MakePicture(Paint paint) {
  return Draw(paint).Dds();
}

Colour PaintSheet(Point p, Point half, float radius) {
  if (!InBox(p, {half.x - 1.5f, half.y - 1.5f}, radius - 1.5f)) return Hex(0xB9AC93);
  return Mix(Hex(0xFFFDF6), Hex(0xF3ECDC), 0.5f + p.y / (2 * half.y));
}
Colour PaintPaper(Point p) { return PaintSheet(p, kCard, kRadius); }

// A rank of this height, and at most this wide. Its points count from its middle.
class Rank {
 public:
  Rank(std::u16string_view text, float height, float most) : strokes_(1), height_(height) {
    strokes_.AddText(text);
    size_ = height / std::max(strokes_.top(), 1.0f);
    const float width = (strokes_.right() - strokes_.left()) * size_;
    squeeze_ = std::min(1.0f, most / width);
  }
  bool Covers(Point p) const {
    const float middle = (strokes_.left() + strokes_.right()) / 2;
    const Point place{p.x / (size_ * squeeze_) + middle, (height_ / 2 - p.y) / size_};
    return strokes_.DistanceFrom(place) * size_ < height_ / 10;
  }

 private:
  Strokes strokes_;
  float height_, size_, squeeze_;
};

constexpr Point kUpright{21.5f, 29};  // half of an upright card
Colour PaintUpright(Point p) { return PaintSheet(p, kUpright, 4.5f); }

// As a card lies on the board and, at the right, as it stands in a goal. Its rank on the board is
// black and clear, so that the suit's ink can flow in.
std::string MakeFacePicture(std::u16string_view text) {
  constexpr Point kSize{116, 58}, kLyingMiddle = kCard, kUprightMiddle{94.5f, 29};
  const Rank on_board(text, 26, 25), in_goal(text, 31, 27);
  Picture picture(232, 116, [&](Point p) {
    const Point place{p.x * kSize.x, p.y * kSize.y};
    if (place.x > 2 * kCard.x + 0.5f) {
      const Point at = place - kUprightMiddle;
      return in_goal.Covers(at) ? ColourOf(Suit::kSpades) : PaintUpright(at);
    }
    const Point at = place - kLyingMiddle;
    return on_board.Covers({at.x + 17, at.y}) ? Hex(0, 0) : PaintPaper(at);
  });
  for (Colour& c : picture.pixels) c = {c.r * c.a, c.g * c.a, c.b * c.a, c.a};
  return picture.Dds();
}

std::string MakeSmallPicture(std::u16string_view text) {
  const Rank rank(text, 21, 27);
  return Picture(86, 116,
                 [&](Point p) {
                   const Point at{(p.x * 2 - 1) * kUpright.x, (p.y * 2 - 1) * kUpright.y};
                   return rank.Covers({at.x, at.y + 13.5f}) ? ColourOf(Suit::kSpades)
                                                            : PaintUpright(at);
                 })
      .Dds();
}

// The colour lies in the picture: the game gives some cards a colour of their own.
std::string MakeInk(Suit suit) {
  return Picture(4, 4, [=](Point) { return ColourOf(suit); }).Dds(false);
}
std::string MakeSign(Suit suit) {
  constexpr float kReach = 1.2f;
  float top = kReach, bottom = -kReach;
  for (float y = -kReach; y < kReach; y += 0.005f) {
    for (float x = 0; x < kReach; x += 0.01f) {
      if (!InSuit({x, y}, suit)) continue;
      top = std::min(top, y);
      bottom = std::max(bottom, y);
      break;
    }
  }
  const float middle = (top + bottom) / 2, size = (bottom - top) / 2 * kSignMargin;
  return MakeShape(ColourOf(suit), [=](Point p) {
    return InSuit({p.x * size, p.y * size + middle}, suit);
  });
}

Colour PaintBack(Point p) {
  if (!InBox(p, {kCard.x - 4, kCard.y - 4}, kRadius - 3)) return PaintPaper(p);
  const float a = std::abs(std::remainder(p.x + p.y * 1.4f, 12.0f));
  const float b = std::abs(std::remainder(p.x - p.y * 1.4f, 12.0f));
  if (std::min(a, b) < 0.9f) return Hex(kSky);
  return Hex(0x1E4FC2);
}

// A trunk that was cut, and one that lies on its side.
Colour PaintStump(Point p) {
  const float radius = std::hypot(p.x / kCard.x, p.y / kCard.y);
  if (radius > 0.86f) return Hex(0x4C3730);
  if (radius > 0.78f) return Hex(0x8A6A58);
  return Hex(std::abs(std::remainder(radius, 0.19f)) < 0.025f ? 0xB98F66 : 0xE2C79B);
}
Colour PaintLog(Point p) {
  const Colour bark = Mix(Hex(0x8A6A58), Hex(0x4C3730), 0.5f + p.y / (2 * kCard.y));
  const float groove = std::abs(std::remainder(p.y + 2 * std::sin(p.x / 11.46f), 10.0f));
  return groove < 0.8f ? Mix(bark, Hex(0x4C3730), 0.6f) : bark;
}

}  // namespace

TITLE_FILE("data/gfx/board/ten.dds", MakeFacePicture(u"10"));
TITLE_FILE("data/gfx/board/jack.dds", MakeFacePicture(u"J"));
TITLE_FILE("data/gfx/board/queen.dds", MakeFacePicture(u"Q"));
TITLE_FILE("data/gfx/board/king.dds", MakeFacePicture(u"K"));
TITLE_FILE("data/gfx/board/ace.dds", MakeFacePicture(u"A"));
TITLE_FILE("data/gfx/board/small_ten.dds", MakeSmallPicture(u"10"));
TITLE_FILE("data/gfx/board/small_jack.dds", MakeSmallPicture(u"J"));
TITLE_FILE("data/gfx/board/small_queen.dds", MakeSmallPicture(u"Q"));
TITLE_FILE("data/gfx/board/small_king.dds", MakeSmallPicture(u"K"));
TITLE_FILE("data/gfx/board/small_ace.dds", MakeSmallPicture(u"A"));
TITLE_FILE("data/gfx/board/hearts.dds", MakeSign(Suit::kHearts));
TITLE_FILE("data/gfx/board/hearts_ink.dds", MakeInk(Suit::kHearts));
TITLE_FILE("data/gfx/board/diamonds.dds", MakeSign(Suit::kDiamonds));
TITLE_FILE("data/gfx/board/diamonds_ink.dds", MakeInk(Suit::kDiamonds));
TITLE_FILE("data/gfx/board/clubs.dds", MakeSign(Suit::kClubs));
TITLE_FILE("data/gfx/board/clubs_ink.dds", MakeInk(Suit::kClubs));
TITLE_FILE("data/gfx/board/spades.dds", MakeSign(Suit::kSpades));
TITLE_FILE("data/gfx/board/spades_ink.dds", MakeInk(Suit::kSpades));
TITLE_FILE("data/gfx/board/paper.dds", MakeFacePicture(u""));
TITLE_FILE("data/gfx/board/back.dds", MakePicture(PaintBack));
TITLE_FILE("data/gfx/board/stump.dds", MakePicture(PaintStump));
TITLE_FILE("data/gfx/board/log.dds", MakePicture(PaintLog));

TITLE_FILE("data/models/r10.mdl", MakeFace("ten"));
TITLE_FILE("data/models/jack.mdl", MakeFace("jack"));
TITLE_FILE("data/models/queen.mdl", MakeFace("queen"));
TITLE_FILE("data/models/king.mdl", MakeFace("king"));
TITLE_FILE("data/models/ace.mdl", MakeFace("ace"));
TITLE_FILE("data/models/r10_small.mdl", MakeSmallCard("ten"));
TITLE_FILE("data/models/jack_small.mdl", MakeSmallCard("jack"));
TITLE_FILE("data/models/queen_small.mdl", MakeSmallCard("queen"));
TITLE_FILE("data/models/king_small.mdl", MakeSmallCard("king"));
TITLE_FILE("data/models/ace_small.mdl", MakeSmallCard("ace"));
TITLE_FILE("data/models/symbol.mdl", MakeFace("paper"));
TITLE_FILE("data/models/blank.mdl", MakeSheet("board\\back"));
TITLE_FILE("data/models/wild.mdl", MakeSheet("board\\stump", "board\\stump"));
TITLE_FILE("data/models/tile.mdl", MakeSheet("board\\log", "board\\log"));
TITLE_FILE("data/models/suit_1.mdl", MakeSuit("hearts"));
TITLE_FILE("data/models/suit_2.mdl", MakeSuit("diamonds"));
TITLE_FILE("data/models/suit_3.mdl", MakeSuit("clubs"));
TITLE_FILE("data/models/suit_4.mdl", MakeSuit("spades"));
TITLE_FILE("data/models/clock.mdl", MakeClock());
TITLE_FILE("data/models/crush.mdl", MakeCrushMark());
TITLE_FILE("data/models/step.mdl", MakeStepMark());
TITLE_FILE("data/models/dot.mdl", MakeWarning());
TITLE_FILE("data/models/marker.mdl", MakeFocus());
TITLE_FILE("data/models/cursor.mdl", MakeCursor(true, true));
TITLE_FILE("data/models/cursor_left.mdl", MakeCursor(true, false));
TITLE_FILE("data/models/cursor_right.mdl", MakeCursor(false, true));

}  // namespace tests
