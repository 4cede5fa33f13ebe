/*
 * Tells whether a point belongs to a shape, and writes finished pictures as DDS or PNG. The shapes
 * are plain tests without any state, with y down, and bigger ones are put together from smaller
 * ones: OnStrokes asks OnStroke, and InSuit asks InDisc. Dds writes the header, the pixels and
 * then, if wanted, smaller levels, each halved from the one before it. Png writes a single picture
 * without alpha.
 */
#include "tests/title/maker/drawing.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <bit>
#include <stdexcept>

namespace tests {

bool InBox(Point p, Point half, float radius) {
  // How far the point lies beyond the inner box on which the round corners are centred. With half
  // {10, 5} and radius 2, {9.5, 4.5} gives 1.5 twice, and 4.5 is more than 4, so it is outside.
  const float x = std::max(std::abs(p.x) - half.x + radius, 0.0f);
  const float y = std::max(std::abs(p.y) - half.y + radius, 0.0f);
  return x * x + y * y <= radius * radius;
}

bool InDisc(Point p, Point centre, float radius) {
  return std::hypot(p.x - centre.x, p.y - centre.y) <= radius;
}

bool InStar(Point p, int points, float inner) {
  const float turn = 2 * 3.14159265f / static_cast<float>(points);
  // Counts the angle from straight up and folds it onto half a point of the star, so that one edge
  // is enough. With five points, 50 degrees become -22 and then 22.
  const float angle = std::abs(std::remainder(std::atan2(p.x, -p.y), turn));
  const float radius = std::hypot(p.x, p.y);
  // The edge runs from the point at radius 1 to the notch between two of them.
  const float nx = inner * std::cos(turn / 2), ny = inner * std::sin(turn / 2);
  const float x = radius * std::cos(angle), y = radius * std::sin(angle);
  // The sign tells the side of the edge; the centre gives -ny, which is inside.
  return (x - 1) * ny - y * (nx - 1) <= 0;
}

bool OnStroke(Point p, Point from, Point to, float width) {
  const Point line = to - from, way = p - from;
  // This is the square of the length, so t is the share of the way along the line. Holding it
  // between 0 and 1 makes the ends round. The two ends must differ, as it is a divisor.
  const float length = line.x * line.x + line.y * line.y;
  const float t = std::clamp((way.x * line.x + way.y * line.y) / length, 0.0f, 1.0f);
  return std::hypot(way.x - t * line.x, way.y - t * line.y) <= width;
}
bool OnStrokes(Point p, std::initializer_list<Point> points, float width) {
  for (const Point* at = points.begin(); at + 1 < points.end(); ++at)
    if (OnStroke(p, at[0], at[1], width)) return true;
  return false;
}
bool OnRing(Point p, Point centre, Point radius, float width, bool lower_half) {
  const Point d = p - centre;
  if (lower_half && d.y < 0) return false;
  const float from_centre = std::hypot(d.x, d.y);
  // The distance of the ellipse's edge in the point's direction. With radius {0.24, 0.5} and d
  // {0.3, 0} it is 0.3 / 1.25 = 0.24, so the point is 0.06 off. The width therefore counts along
  // the ray from the centre.
  const float edge = from_centre / std::hypot(d.x / radius.x, d.y / radius.y);
  return std::abs(from_centre - edge) <= width;
}

bool InSuit(Point p, Suit suit, Point centre, float size) {
  p = {(p.x - centre.x) / size, (p.y - centre.y) / size};
  // The curve has its y upwards. Hearts pass -p.y for that reason, while spades pass p.y to get
  // the heart upside down, raised and flattened to leave room for the stem.
  const auto heart = [](float x, float y) {
    x *= 1.16f;
    y = y * 1.17f + 0.12f;
    const float a = x * x + y * y - 1;
    return a * a * a <= x * x * y * y * y;
  };
  // Half the stem's width grows from 0.06 to 0.38 at the foot.
  const bool on_stem = p.y > 0.2f && p.y < 1 && std::abs(p.x) < 0.06f + 0.32f * std::pow(p.y, 4.0f);
  switch (suit) {
    case Suit::kHearts:
      return heart(p.x, -p.y);
    case Suit::kDiamonds:
      return std::pow(std::abs(p.x) * 1.3f, 0.9f) + std::pow(std::abs(p.y), 0.9f) <= 1;
    case Suit::kClubs:
      return on_stem || InDisc(p, {0, -0.52f}, 0.45f) || InDisc(p, {-0.5f, 0.2f}, 0.45f) ||
             InDisc(p, {0.5f, 0.2f}, 0.45f) || InDisc(p, {0, 0}, 0.25f);
    case Suit::kSpades:
      return on_stem || heart(p.x, (p.y + 0.25f) * 1.2f);
    case Suit::kNone:
      break;
  }
  return false;
}

Colour ColourOf(Suit suit) {
  // The suit's number is the index, so the order must stay that of the enumeration.
  constexpr Colour kColours[] = {Hex(0xBE1E37), Hex(0x1E4FC2), Hex(0x119C83), Hex(0x161A2E),
                                 Hex(0x6B5A3A)};
  return kColours[static_cast<int>(suit)];
}

namespace {

void AppendWord(std::string& bytes, uint32_t word) {
  // Low byte first on any host: 0x01020304 becomes 04 03 02 01.
  for (int i = 0; i < 4; ++i) bytes += static_cast<char>(word >> 8 * i);
}

void AppendTexels(std::string& bytes, const std::vector<Colour>& pixels) {
  // Parts must be from 0 to 1, or they would spill into their neighbours' bits.
  const auto byte = [](float value) { return static_cast<uint32_t>(std::lround(value * 255)); };
  for (const Colour& c : pixels)
    AppendWord(bytes, byte(c.a) << 24 | byte(c.r) << 16 | byte(c.g) << 8 | byte(c.b));
}

Picture Halved(const Picture& picture) {
  const uint32_t width = std::max(picture.width / 2, 1u), height = std::max(picture.height / 2, 1u);
  // Steps to the neighbours in the list of pixels. They are 0 where a side is only 1 long, so that
  // the same pixel counts twice instead of one beyond the end.
  const uint32_t right = picture.width > 1, down = picture.height > 1 ? picture.width : 0;
  Picture half = picture;
  half.width = width;
  half.height = height;
  half.pixels.resize(size_t{width} * height);
  for (uint32_t i = 0; i < half.pixels.size(); ++i) {
    // From 8 by 8 pixels, i = 5 is row 1, column 1 of the half, and takes 18, 19, 26 and 27. An
    // odd last row or column is left out.
    const Colour* const from =
        &picture.pixels[(i / width << (down > 0)) * picture.width + (i % width << right)];
    const Colour upper = Mix(from[0], from[right], 0.5f);
    half.pixels[i] = Mix(upper, Mix(from[down], from[down + right], 0.5f), 0.5f);
  }
  return half;
}

}  // namespace

std::string Picture::Dds(bool with_levels) const {
  // Levels go down to a single pixel: 232 by 116 has 8, with widths 232, 116, 58, 29, 14, 7, 3 and
  // 1.
  const uint32_t levels =
      with_levels ? static_cast<uint32_t>(std::bit_width(std::max(width, height))) : 1;
  std::string bytes = "DDS ";
  std::array<uint32_t, 31> header{};
  // The header's own size in bytes, 31 words of 4, without the mark before it.
  header[0] = 124;
  header[1] = 0x2100F;  // which fields of the header count
  header[2] = height;
  header[3] = width;
  header[4] = width * 4;
  header[6] = levels;
  header[18] = 32;
  header[19] = 0x41;  // red, green, blue and alpha, with these masks
  header[21] = 32;
  header[22] = 0xFF0000;
  header[23] = 0xFF00;
  header[24] = 0xFF;
  header[25] = 0xFF000000;
  header[26] = 0x401008;
  for (const uint32_t word : header) AppendWord(bytes, word);
  AppendTexels(bytes, pixels);
  Picture level = *this;
  for (uint32_t i = 1; i < levels; ++i) {
    level = Halved(level);
    AppendTexels(bytes, level.pixels);
  }
  return bytes;
}

std::string Picture::Png() const {
  std::vector<uint8_t> texels;
  for (const Colour& c : pixels)
    for (const float part : {c.r, c.g, c.b})
      texels.push_back(static_cast<uint8_t>(std::lround(part * 255)));
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = width;
  image.height = height;
  image.format = PNG_FORMAT_RGB;
  // An upper bound for the buffer. Writing replaces it with the true size, to which the string is
  // cut afterwards.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string bytes(size, '\0');
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, texels.data(), 0, nullptr))
    throw std::runtime_error(image.message);
  bytes.resize(size);
  return bytes;
}

}  // namespace tests
