#include <algorithm>

#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"

// Plain pictures for everything that the game shows besides cards.
namespace tests {
namespace {

std::string MakePlain(Colour colour) {
  return Picture(4, 4, [=](Point) { return colour; }).Dds(false);
}
// A field with a lighter rim, to put things on.
std::string MakePanel(Colour colour) {
  return MakeSquare(64, [=](Point p) {
    Colour result = Mix(colour, Hex(0), 0.15f * (p.y + 1));
    result.a = InBox(p, {0.98f, 0.98f}, 0.2f) ? colour.a : 0;
    if (result.a > 0 && !InBox(p, {0.92f, 0.92f}, 0.15f)) result = Mix(colour, Hex(0xFFFFFF), 0.5f);
    return result;
  });
}
// Only the rim.
std::string MakeFrame(Colour colour) {
  return MakeShape(colour, [](Point p) {
    return InBox(p, {0.98f, 0.98f}, 0.2f) && !InBox(p, {0.88f, 0.88f}, 0.12f);
  });
}
std::string MakeSignal(int bars) {
  return MakeSquare(32, [=](Point p) {
    const int bar = static_cast<int>((p.x + 1) * 2);
    const bool inside = std::abs(std::remainder(p.x + 0.75f, 0.5f)) < 0.18f && p.y < 0.9f &&
                        p.y > 0.5f - 0.45f * float(bar);
    Colour colour = bar < bars ? Hex(kSky) : Hex(kNight3);
    if (!inside) colour.a = 0;
    return colour;
  });
}
std::string MakeSky() {
  return Picture(8, 64, [](Point p) { return Mix(Hex(0x0E1830), Hex(0x3E7A9A), p.y * p.y); }).Dds();
}
std::string MakeGlow(Colour colour) {
  return MakeSquare(64, [=](Point p) {
    const float light = std::max(1 - std::hypot(p.x, p.y), 0.0f);
    return Colour{colour.r, colour.g, colour.b, colour.a * light * light * (3 - 2 * light)};
  });
}

}  // namespace

// Textures for things that have none of their own.
TITLE_FILE("data/gfx/white.dds", MakePlain(Hex(0xFFFFFF)));
TITLE_FILE("data/gfx/blank.dds", MakePlain(Hex(0xFFFFFF, 0)));
TITLE_FILE("data/gfx/flat_normal.dds", MakePlain(Hex(0x8080FF)));
TITLE_FILE("data/textures/default.dds", MakeSquare(32, [](Point p) {
             return Hex((p.x > 0) == (p.y > 0) ? 0xE8E8E8 : 0x9098A0);
           }));

// Fields and their rims.
TITLE_FILE("data/gfx/versus_panel.dds", MakePanel(Hex(0x4A3A78, 0.9f)));
TITLE_FILE("data/gfx/stats_back.dds", MakePanel(Hex(0x203040, 0.8f)));
TITLE_FILE("data/gfx/stats_title.dds", MakePanel(Hex(0x305878, 0.9f)));
TITLE_FILE("data/gfx/counter.dds", MakePanel(Hex(0x202830, 0.9f)));
TITLE_FILE("data/gfx/lobby_free.dds", MakePanel(Hex(0x606870, 0.5f)));
TITLE_FILE("data/gfx/row_front.dds", MakePanel(Hex(0x40809A, 0.6f)));
TITLE_FILE("data/gfx/row_back.dds", MakePanel(Hex(0x182830, 0.6f)));
TITLE_FILE("data/gfx/cell.dds", MakePanel(Hex(0x205038, 0.7f)));
TITLE_FILE("data/gfx/frame.dds", MakeFrame(Hex(0xE8E0C8)));
TITLE_FILE("data/gfx/goal_frame.dds", MakeFrame(Hex(0xE8B93E)));
TITLE_FILE("data/gfx/meter_frame.dds", MakeFrame(Hex(0xC0D0D8)));

// Signs.
TITLE_FILE("data/gfx/slot_open.dds", MakeShape(Hex(kNight3), [](Point p) {
             return OnRing(p, {0, 0}, {0.75f, 0.75f}, 0.12f);
           }));
TITLE_FILE("data/gfx/slot_filled.dds", MakeShape(Hex(kSky), [](Point p) {
             return InDisc(p, {0, 0}, 0.87f);
           }));
TITLE_FILE("data/gfx/signal_1.dds", MakeSignal(1));
TITLE_FILE("data/gfx/signal_2.dds", MakeSignal(2));
TITLE_FILE("data/gfx/signal_3.dds", MakeSignal(3));
TITLE_FILE("data/gfx/signal_4.dds", MakeSignal(4));
TITLE_FILE("data/gfx/arrow.dds", MakeShape(Hex(0xF6E7C0), [](Point p) {
             return OnStrokes(p, {{-0.3f, -0.7f}, {0.4f, 0}, {-0.3f, 0.7f}}, 0.16f);
           }));
TITLE_FILE("data/gfx/chain.dds", MakeShape(Hex(kCream), [](Point p) {
             return OnRing(p, {-0.35f, 0}, {0.45f, 0.3f}, 0.1f) ||
                    OnRing(p, {0.35f, 0}, {0.45f, 0.3f}, 0.1f);
           }));
TITLE_FILE("data/gfx/versus_line.dds",
           MakeShape(Hex(0xE8E0C8), [](Point p) { return std::abs(p.x) < 0.1f; }));
TITLE_FILE("data/gfx/ready.dds",
           MakeShape(Hex(0xE8B93E), [](Point p) { return InStar(p, 8, 0.7f); }));
TITLE_FILE("data/gfx/go.dds", MakeShape(Hex(0x6FD37A), [](Point p) { return InStar(p, 8, 0.7f); }));
TITLE_FILE("data/gfx/match_end.dds",
           MakeShape(Hex(0xE25566), [](Point p) { return InStar(p, 8, 0.7f); }));

// Light and shadow, and pictures that fill the screen.
TITLE_FILE("data/gfx/panel_light.dds", MakeGlow(Hex(0xFFF4D0)));
TITLE_FILE("data/gfx/shadow.dds", MakeGlow(Hex(0x000000, 0.7f)));
TITLE_FILE("data/gfx/slice.dds", MakeSquare(128, [](Point p) {
             const float distance = std::hypot(p.x, p.y);
             const bool is_ring = std::abs(std::remainder(distance - 0.16f, 0.28f)) < 0.035f;
             return Mix(Hex(0xFFFFFF), Hex(0x8A6040), distance > 0.9f ? 0.7f : is_ring ? 0.35f : 0);
           }));
TITLE_FILE("data/gfx/bark.dds", Picture(64, 16, [](Point p) {
                                  const float wave = std::sin(p.x * 60) * std::sin(p.x * 37 + 1);
                                  const float edge = std::abs(p.y * 2 - 1);
                                  return Mix(Hex(0xFFFFFF), Hex(0x604030),
                                             0.15f * (1 + wave) + (edge > 0.8f ? 0.3f : 0));
                                }).Dds());
TITLE_FILE("data/gfx/sky.dds", MakeSky());

}  // namespace tests
