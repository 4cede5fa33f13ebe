#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"

// The plates behind panels and rows. Each is drawn in its own proportions, so that corners stay
// round.
namespace tests {
namespace {

// Takes the size on a screen that is 720 pixels high. Half of that is enough.
std::string MakePlate(uint32_t width, uint32_t height) {
  const Point half{float(width) / 2, float(height) / 2};
  return Picture(width / 2, height / 2,
                 [=](Point p) {
                   const Point place{(p.x * 2 - 1) * half.x, (p.y * 2 - 1) * half.y};
                   return Hex(kNight0, InBox(place, half, 16) ? 0.74f : 0);
                 })
      .Dds(false);
}

// A question over a page: brighter, with a rim.
std::string MakeQuestion(uint32_t width, uint32_t height) {
  const Point half{float(width) / 2, float(height) / 2};
  return Picture(width / 2, height / 2,
                 [=](Point p) {
                   const Point place{(p.x * 2 - 1) * half.x, (p.y * 2 - 1) * half.y};
                   if (!InBox(place, half, 24)) return Hex(kNight3, 0);
                   return InBox(place, {half.x - 2, half.y - 2}, 22) ? Hex(kNight1) : Hex(kNight3);
                 })
      .Dds(false);
}

}  // namespace

TITLE_FILE("data/gfx/plates/level.dds", MakePlate(338, 128));
TITLE_FILE("data/gfx/plates/lesson.dds", MakePlate(338, 322));
TITLE_FILE("data/gfx/plates/best.dds", Picture(240, 44, [](Point p) {
                                         const Point place{(p.x * 2 - 1) * 120, (p.y * 2 - 1) * 22};
                                         return Hex(kCream, InBox(place, {120, 22}, 22) ? 1 : 0);
                                       }).Dds(false));
TITLE_FILE("data/gfx/plates/shade.dds",
           Picture(4, 4, [](Point) { return Hex(kNight0, 0.8f); }).Dds(false));
TITLE_FILE("data/gfx/plates/question.dds", MakeQuestion(620, 366));
TITLE_FILE("data/gfx/plates/question_low.dds", MakeQuestion(1160, 140));
TITLE_FILE("data/gfx/plates/text.dds", MakePlate(1112, 494));

}  // namespace tests
