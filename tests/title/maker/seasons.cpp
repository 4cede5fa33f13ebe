#include <cmath>
#include <deque>
#include <random>

#include "tests/title/maker/file.h"
#include "tests/title/maker/models.h"
#include "tests/title/maker/scenery.h"

// The scene behind a game: the same place in four seasons, each with the trees of one suit. A large
// disc frames the field.
namespace tests {
namespace {

struct Colours {
  uint32_t sky[3];  // above, at 42 % and at 78 %
  uint32_t disc;
  uint32_t hills[4];  // from the back
};
constexpr Colours kSpring{0x071A22, 0x0F3840, 0x3B7A70, 0x4E9484,
                          0x21605A, 0x164A49, 0x0D3036, 0x081F26},
    kSummer{0x080E24, 0x13264C, 0x34608F, 0x4A76A6, 0x254A78, 0x1A355D, 0x112443, 0x0A162D},
    kAutumn{0x170F2C, 0x452550, 0xA4506A, 0xC87274, 0x6A3459, 0x4A2549, 0x311A38, 0x1D1027},
    kWinter{0x0B1930, 0x24476C, 0x7BA2BA, 0x9BBCCB, 0x4E7B98, 0x345E7D, 0x1F4260, 0x112A44};

enum class Weather { kClear, kClouds, kSnow };
struct Season {
  const char* name;
  const Colours& colours;
  int stars;
  Weather weather;
  const char* air;  // particles
  Suit trees;
};
const Season kSeasons[] = {
    {"spring", kSpring, 0, Weather::kClouds, "rain", Suit::kClubs},
    {"summer", kSummer, 70, Weather::kClear, "fireflies", Suit::kSpades},
    {"autumn", kAutumn, 28, Weather::kClear, "leaves", Suit::kHearts},
    {"winter", kWinter, 0, Weather::kSnow, "snow", Suit::kDiamonds},
};

// The picture is a little larger than the screen, as the camera moves. Places count from the corner
// of the screen.
constexpr Point kMargin{48, 27};
constexpr uint32_t kWidth = 1280 + 2 * 48, kHeight = 720 + 2 * 27;
constexpr Point At(float x, float y) { return {x + kMargin.x, y + kMargin.y}; }

constexpr Point kCentre = At(640, 336);
constexpr float kRadius = 318;

struct Hill {
  float height, wave_1, length_1, shift_1, wave_2, length_2, shift_2;

  float operator()(float place) const {
    const float x = place - kMargin.x;
    return kMargin.y + height - wave_1 * std::sin(x / length_1 + shift_1) -
           wave_2 * std::sin(x / length_2 + shift_2);
  }
};
constexpr Hill kHills[] = {{486, 26, 210, 0.4f, 14, 83, 1},
                           {548, 30, 260, 2.6f, 10, 97, 0},
                           {612, 24, 300, 0.2f, 9, 120, 2},
                           {676, 16, 240, 3.6f, 6, 90, 0}};
struct Trees {
  int count;
  float least, most;  // height
};
constexpr Trees kTrees[] = {{30, 26, 54}, {17, 56, 104}, {11, 90, 168}, {0, 0, 0}};

void DrawDisc(Picture& picture, Colour colour) {
  for (float y = kCentre.y - kRadius; y < kCentre.y + kRadius; ++y) {
    const float part = (y - kCentre.y + kRadius) / (2 * kRadius);
    colour.a = std::lerp(0.62f, 0.12f, part);
    picture.Fill({kCentre.x - kRadius, y}, {kCentre.x + kRadius, y + 1}, colour,
                 [](Point p) { return InDisc(p, kCentre, kRadius); });
  }
}

void DrawClouds(Picture& picture, Colour colour) {
  colour.a = 0.16f;
  for (const Point place : {At(130, 142), At(310, 272), At(1110, 92), At(1140, 272)}) {
    const auto in_bar = [](Point p, Point middle, float width) {
      return InBox(p - middle, {width, 23}, 23);
    };
    picture.Fill(
        {place.x - 240, place.y - 70}, {place.x + 240, place.y + 30}, colour, [=](Point p) {
          return in_bar(p, place, 230) ||
                 (p.y < place.y && InBox(p - Point{place.x - 30, place.y - 20}, {100, 36}, 34));
        });
  }
}

Picture DrawSeason(const Season& season) {
  Picture picture(kWidth, kHeight, [&](Point p) {
    constexpr float kMiddle = 0.42f, kEnd = 0.78f;
    const auto& [top, middle, end] = season.colours.sky;
    return p.y < kMiddle
               ? Mix(Hex(top), Hex(middle), p.y / kMiddle)
               : Mix(Hex(middle), Hex(end), std::min((p.y - kMiddle) / (kEnd - kMiddle), 1.0f));
  });
  DrawStars(picture, season.stars);
  if (season.weather == Weather::kClouds) DrawClouds(picture, Hex(season.colours.disc));
  DrawDisc(picture, Hex(season.colours.disc));
  if (season.weather == Weather::kSnow)
    picture.Fill({0, 0}, {kWidth, kHeight}, Hex(0xDCEBF0, 0.3f), [](Point p) {
      return OnRing(p, kCentre, {kRadius + 44, kRadius + 44}, 1.5f);
    });

  std::minstd_rand random(11);
  const auto next = [&](float from, float to) {
    return std::uniform_real_distribution<float>(from, to)(random);
  };
  for (size_t i = 0; i < std::size(kHills); ++i) {
    const Hill& hill = kHills[i];
    // At both sides; the middle stays free.
    const int count = (kTrees[i].count + 1) / 2;
    for (int n = 0; n < 2 * count; ++n) {
      const float way = (float(n / 2) + next(0.1f, 0.9f)) / float(count) * 450;
      const float x = At(n % 2 ? 880 + way : 400 - way, 0).x;
      DrawTree(picture, season.trees, {x, hill(x) + 3}, next(kTrees[i].least, kTrees[i].most),
               Hex(season.colours.hills[i]));
    }
    DrawHill(picture, Hex(season.colours.hills[i]), hill);
    if (season.weather == Weather::kSnow)
      picture.Fill({0, 400}, {kWidth, kHeight}, Hex(0xDCEBF0, 0.3f),
                   [&](Point p) { return std::abs(p.y - hill(p.x)) < 1.2f; });
  }
  return picture;
}

// The same behind a menu: as large as the screen, and darker.
std::string MakePage(const Season& season) {
  const Picture whole = DrawSeason(season);
  Picture page(1280, 720, [](Point) { return Colour{}; });
  for (uint32_t y = 0; y < page.height; ++y)
    for (uint32_t x = 0; x < page.width; ++x)
      page.pixels[y * page.width + x] =
          Mix(whole.pixels[(y + uint32_t(kMargin.y)) * whole.width + x + uint32_t(kMargin.x)],
              Hex(kNight0), 0.5f);
  return page.Png();
}

std::string MakePageList(const std::string& name) {
  return "// What is behind menus in " + name + R"(.

items = {
  0 = {
    source         = "data\gfx\pages\)" +
         name + R"(.png"
    render_context = "Flat2D"
    position       = (0.8889 1.5 0)
    scale          = (1.7778 1 1)
    draw_order     = -9
    animations     = {
      0 = { name = "appear" motion_path = "data\paths\page_in.path" }
      1 = { name = "vanish" motion_path = "data\paths\page_out.path" }
    }
  }
}
)";
}

// Each has a list, which themes name: what is behind the game.
std::string MakeList(const Season& season) {
  std::string text = R"(// What is around a game in $name.

items = {
  0 = {
    source      = "data\models\seasons\$name.mdl"
    position    = (0 0 -10)
    scale       = (17.74326 9.98058 1)  // a pixel of it is one of the screen
    draw_order  = -1000
    depth_write = no
    depth_test  = 0
  }
  1 = {
    source         = "data\gfx\plates\board.dds"
    render_context = "World"
    position       = (0 0 -0.02)
    scale          = (0.5648 0.9432 1)
    draw_order     = 1
    depth_write    = no
    depth_test     = 0
  }
  2 = {
    source         = "data\models\ground.mdl"  // hides what is below the field
    render_context = "World"
    position       = (0 -0.5526 0.06)
    scale          = (0.5556 0.25 1)
    draw_order     = 3
  }
  3 = {
    source         = "data\models\light.mdl"  // the upper edge of the field
    render_context = "World"
    position       = (0 0.4688 -0.02)
    scale          = (0.5648 0.0056 1)
    draw_order     = 2
    depth_write    = no
    depth_test     = 0
  }
}
placements = {
  0 = { definition = "data\particles\$air.def" position = (0 0 -0.5) }
}
)";
  const std::pair<std::string, std::string> names[] = {{"$name", season.name},
                                                       {"$air", season.air}};
  for (const auto& [from, to] : names)
    for (size_t at; (at = text.find(from)) != text.npos;) text.replace(at, from.size(), to);
  return text;
}

TITLE_FILE("data/gfx/air/rain.dds", MakeShape(Hex(0xFFFFFF), [](Point p) {
             return OnStroke(p, {0.16f, -0.8f}, {-0.16f, 0.8f}, 0.035f);
           }));
TITLE_FILE("data/gfx/air/leaf.dds",
           MakeShape(Hex(0xFFFFFF), [](Point p) { return InSuit(p, Suit::kHearts); }));
TITLE_FILE("data/gfx/air/flake.dds",
           MakeShape(Hex(0xFFFFFF), [](Point p) { return InSuit(p, Suit::kDiamonds); }));
TITLE_FILE("data/gfx/air/firefly.dds", MakeSquare(64, [](Point p) {
             const float rest = std::max(1 - std::hypot(p.x, p.y), 0.0f);
             return Hex(0xFFFFFF, std::min(rest * rest * 0.5f + (rest > 0.85f ? 1 : 0), 1.0f));
           }));

const std::deque<TitleFile> kFiles = [] {
  std::deque<TitleFile> files;
  for (const Season& season : kSeasons) {
    const std::string name = season.name;
    files.emplace_back("data/gfx/seasons/" + name + ".png",
                       [&season] { return DrawSeason(season).Png(); });
    files.emplace_back("data/models/seasons/" + name + ".mdl", [name] {
      return MakeSheet("seasons\\" + name + ".png", 0xFFFFFF, "backdrop.fx");
    });
    files.emplace_back("data/gfx/pages/" + name + ".png", [&season] { return MakePage(season); });
    files.emplace_back("data/lists/page_" + name + ".lst",
                       [&season] { return MakePageList(season.name); });
    files.emplace_back("data/lists/" + name + ".lst", [&season] { return MakeList(season); });
  }
  return files;
}();

}  // namespace
}  // namespace tests
