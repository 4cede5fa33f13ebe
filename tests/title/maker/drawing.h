#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <vector>

// Draws the textures of the sample title from simple shapes.
namespace tests {

struct Point {
  float x, y;  // y down
};
inline Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }

struct Colour {
  float r, g, b, a = 1;
};
constexpr Colour Hex(uint32_t rgb, float alpha = 1) {
  return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
}
inline Colour Mix(Colour a, Colour b, float t) {
  return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t,
          a.a + (b.a - a.a) * t};
}

// The colours of all pages. Gold is what the player has chosen, and nothing else.
constexpr uint32_t kNight0 = 0x0A1022;  // panels, and behind all
constexpr uint32_t kNight1 = 0x111C36;  // questions, dark text
constexpr uint32_t kNight2 = 0x1D2D50;  // every other row of a table
constexpr uint32_t kNight3 = 0x3A5380;  // rims, empty marks
constexpr uint32_t kMist = 0xB4C2DA;    // labels
constexpr uint32_t kCream = 0xF8F1E0;   // text and signs
constexpr uint32_t kGold = 0xFFCB47;    // what is chosen
constexpr uint32_t kCoral = 0xFF8A6B;   // danger
constexpr uint32_t kSky = 0x7FC8EE;     // amounts

// These return whether a point lies in a shape.
bool InBox(Point p, Point half, float radius);  // with round corners, about the origin
bool InDisc(Point p, Point centre, float radius);
bool InStar(Point p, int points, float inner);  // of radius 1, with notches
bool OnStroke(Point p, Point from, Point to, float width);
bool OnStrokes(Point p, std::initializer_list<Point> points, float width);
bool OnRing(Point p, Point centre, Point radius, float width, bool lower_half = false);

enum class Suit { kHearts, kDiamonds, kClubs, kSpades, kNone };
bool InSuit(Point p, Suit suit, Point centre = {0, 0}, float size = 1);
Colour ColourOf(Suit suit);

// Draws 32-bit texels. The painter gets points from the top left corner, 0 to 1 across.
class Picture {
 public:
  template <class Paint>
  Picture(uint32_t width, uint32_t height, Paint paint)
      : width(width), height(height), pixels(size_t{width} * height) {
    constexpr int kSamples = 4;  // in each direction
    for (uint32_t i = 0; i < pixels.size(); ++i) {
      Colour sum{0, 0, 0, 0}, light{0, 0, 0, 0};
      for (int s = 0; s < kSamples * kSamples; ++s) {
        const float x = float(i % width) + (float(s % kSamples) + 0.5f) / kSamples;
        const float y = float(i / width) + (float(s / kSamples) + 0.5f) / kSamples;
        const Colour c = paint(Point{x / float(width), y / float(height)});
        sum = {sum.r + c.r * c.a, sum.g + c.g * c.a, sum.b + c.b * c.a, sum.a + c.a};
        light = {light.r + c.r, light.g + c.g, light.b + c.b, 0};
      }
      constexpr float kAll = kSamples * kSamples;
      // Clear places keep their colour: filters mix it into the edges.
      pixels[i] = sum.a > 0 ? Colour{sum.r / sum.a, sum.g / sum.a, sum.b / sum.a, sum.a / kAll}
                            : Colour{light.r / kAll, light.g / kAll, light.b / kAll, 0};
    }
  }

  // Fills a shape that lies between two corners; all in pixels.
  template <class Shape>
  void Fill(Point from, Point to, Colour colour, Shape shape) {
    constexpr int kSamples = 4;
    ForEachIn(from, to, [&](Point corner, Colour& pixel) {
      int inside = 0;
      for (int s = 0; s < kSamples * kSamples; ++s)
        inside += shape(Point{corner.x + (float(s % kSamples) + 0.5f) / kSamples,
                              corner.y + (float(s / kSamples) + 0.5f) / kSamples});
      pixel = Mix(pixel, {colour.r, colour.g, colour.b},
                  colour.a * float(inside) / (kSamples * kSamples));
    });
  }
  // Mixes in a colour, as strongly as a function says for the middle of each pixel.
  template <class Strength>
  void Blend(Point from, Point to, Colour colour, Strength strength) {
    ForEachIn(from, to, [&](Point corner, Colour& pixel) {
      pixel = Mix(pixel, {colour.r, colour.g, colour.b},
                  colour.a * strength(Point{corner.x + 0.5f, corner.y + 0.5f}));
    });
  }

  // As a DDS file, with all smaller levels for things that may be seen from afar.
  std::string Dds(bool with_levels = true) const;
  // As a PNG file, which is much smaller. Good for pictures that fill the screen.
  std::string Png() const;

  uint32_t width, height;
  std::vector<Colour> pixels;

 private:
  template <class Change>
  void ForEachIn(Point from, Point to, Change change) {
    const auto limit = [](float place, uint32_t size) {
      return static_cast<uint32_t>(std::clamp(place, 0.0f, float(size)));
    };
    const uint32_t right = limit(std::ceil(to.x), width), bottom = limit(std::ceil(to.y), height);
    for (uint32_t y = limit(from.y, height); y < bottom; ++y)
      for (uint32_t x = limit(from.x, width); x < right; ++x)
        change(Point{float(x), float(y)}, pixels[size_t{y} * width + x]);
  }
};

// A square with points from -1 to 1, as a DDS file.
template <class Paint>
std::string MakeSquare(uint32_t size, Paint paint) {
  return Picture(size, size, [&](Point p) { return paint(Point{p.x * 2 - 1, p.y * 2 - 1}); }).Dds();
}

// A shape in one colour, on nothing.
template <class Shape>
std::string MakeShape(Colour colour, Shape shape) {
  return MakeSquare(64, [=](Point p) {
    return Colour{colour.r, colour.g, colour.b, shape(p) ? colour.a : 0};
  });
}

}  // namespace tests
