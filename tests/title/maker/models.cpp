#include "tests/title/maker/models.h"

#include <cmath>
#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <deque>
#include <string>
#include <vector>

#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"

// Slices of wood, which stand for points, the light above a field and the ground below it, and
// whole cards, which only tests of pictures show.
namespace tests {
namespace {

[[gnu::format(printf, 2, 3)]] void Add(std::string& text, const char* format, ...) {
  char line[256];
  va_list arguments;
  va_start(arguments, format);
  std::vsnprintf(line, sizeof line, format, arguments);
  va_end(arguments);
  text += line;
}

void AddMaterial(std::string& text, size_t number, const Section& section) {
  const float r = float(section.colour >> 16) / 255, g = float(section.colour >> 8 & 255) / 255,
              b = float(section.colour & 255) / 255;
  Add(text, "  material = %zu {\n    name = \"%s\"\n", number, section.effect);
  Add(text, "    texture_0 = \"data\\gfx\\%s%s\"\n", section.picture.c_str(),
      section.picture.find('.') == std::string::npos ? ".dds" : "");
  for (int stage = 1; stage < 4; ++stage)
    Add(text, "    texture_%d = \"data\\gfx\\white.dds\"\n", stage);
  Add(text, "    diffuse = %.3f %.3f %.3f\n", r, g, b);
  Add(text, "    vector1 = 1 1 1\n    vector2 = 1 1 1\n    value_a = 0\n  }\n");
}

}  // namespace

std::string WriteModel(const std::vector<Vertex>& vertices, const std::vector<Section>& sections) {
  std::string text;
  Add(text, "material_list (%zu) = {\n", sections.size());
  for (size_t i = 0; i < sections.size(); ++i) AddMaterial(text, i, sections[i]);
  text += "}\npart {\n  transform = { 1 0 0 0  0 1 0 0  0 0 1 0  0 0 0 1 }\n";
  size_t first = 0;
  for (size_t i = 0; i < sections.size(); ++i) {
    const size_t end = first + sections[i].indices.size();
    Add(text, "  section = { material = %zu first_index = %zu end_index = %zu }\n", i, first, end);
    first = end;
  }
  // Place, normal, place in the picture from below, tangent and binormal.
  Add(text, "  vertices (%zu) = {\n    uv_sets = 1\n", vertices.size());
  for (const Vertex& v : vertices) {
    const float side = v.nz < 0 ? -1 : 1;
    Add(text, "    %.4f %.4f %.4f  %.4f %.4f %.4f  %.4f %.4f  %.0f 0 0  0 -1 0\n", v.x, v.y, v.z,
        v.nx, v.ny, v.nz, v.u, 1 - v.v, side);
  }
  Add(text, "  }\n  indices (%zu) = {\n", first);
  for (const Section& section : sections) {
    text += "   ";
    for (unsigned index : section.indices) Add(text, " %u", index);
    text += "\n";
  }
  return text + "  }\n}\n";
}

std::string MakeSheet(const std::string& picture, uint32_t colour, const char* effect) {
  return WriteModel({{-0.5f, -0.5f, 0, 0, 0, 1, 0, 1},
                     {0.5f, -0.5f, 0, 0, 0, 1, 1, 1},
                     {0.5f, 0.5f, 0, 0, 0, 1, 1, 0},
                     {-0.5f, 0.5f, 0, 0, 0, 1, 0, 0}},
                    {{picture, colour, {0, 1, 2, 0, 2, 3}, effect}});
}

namespace {

// A sheet with round corners, 1 wide and 1.4 high.
std::string MakeCard(const std::string& face) {
  constexpr float kHalfWidth = 0.5f, kHalfHeight = 0.7f, kRadius = 0.085f, kHalfDepth = 0.006f;
  constexpr unsigned kSteps = 5, kCount = 4 * (kSteps + 1);  // points of the outline
  std::vector<Vertex> vertices;
  const auto add_outline = [&](float z, float normal, bool is_rim) {
    for (unsigned i = 0; i < kCount; ++i) {
      const unsigned corner = i / (kSteps + 1), step = i % (kSteps + 1);
      const float angle = (float(corner) + float(step) / kSteps) * 1.57079633f;
      const float nx = std::cos(angle), ny = std::sin(angle);
      const float x = (corner % 3 == 0 ? 1 : -1) * (kHalfWidth - kRadius) + nx * kRadius;
      const float y = (corner < 2 ? 1 : -1) * (kHalfHeight - kRadius) + ny * kRadius;
      const float u = 0.5f + (normal < 0 ? -x : x) / (2 * kHalfWidth);
      vertices.push_back({x, y, z, is_rim ? nx : 0, is_rim ? ny : 0, is_rim ? 0 : normal, u,
                          0.5f - y / (2 * kHalfHeight)});
    }
  };
  add_outline(kHalfDepth, 1, false);
  add_outline(-kHalfDepth, -1, false);
  add_outline(kHalfDepth, 1, true);
  add_outline(-kHalfDepth, 1, true);

  Section front{"cards\\" + face, 0xFFFFFF, {}}, rear{"cards\\back", 0xFFFFFF, {}},
      rim{"white", 0xB9AC93, {}};
  for (unsigned i = 1; i + 1 < kCount; ++i) {
    front.indices.insert(front.indices.end(), {0, i, i + 1});
    rear.indices.insert(rear.indices.end(), {kCount, kCount + i + 1, kCount + i});
  }
  for (unsigned i = 0; i < kCount; ++i) {
    const unsigned a = 2 * kCount + i, b = 2 * kCount + (i + 1) % kCount;
    rim.indices.insert(rim.indices.end(), {a, a + kCount, b, b, a + kCount, b + kCount});
  }
  return WriteModel(vertices, {front, rear, rim});
}

// A slice of a trunk that lies on the first two axes, 1 wide. Points are piles of them.
std::string MakeSlice(float height, uint32_t wood, uint32_t bark) {
  constexpr unsigned kCount = 28;  // points of the outline
  std::vector<Vertex> vertices;
  for (const float z : {height / 2, -height / 2})
    for (unsigned i = 0; i < kCount; ++i) {
      const float angle = float(i) / kCount * 6.28318531f;
      const float x = std::cos(angle), y = std::sin(angle);
      vertices.push_back({x / 2, y / 2, z, 0, 0, 1, (1 + x) / 2, (1 - y) / 2});
      vertices.push_back({x / 2, y / 2, z, x, y, 0, float(i) / kCount, z > 0 ? 0.0f : 1.0f});
    }
  Section top{"slice", wood, {}}, rim{"bark", bark, {}};
  for (unsigned i = 1; i + 1 < kCount; ++i)
    top.indices.insert(top.indices.end(), {0, 2 * i, 2 * i + 2});
  for (unsigned i = 0; i < kCount; ++i) {
    const unsigned a = 2 * i + 1, b = 2 * ((i + 1) % kCount) + 1, below = 2 * kCount;
    rim.indices.insert(rim.indices.end(), {a, a + below, b, b, a + below, b + below});
  }
  return WriteModel(vertices, {top, rim});
}

// From the one that is worth the least to the one that is worth the most.
constexpr struct {
  float height;
  uint32_t wood, bark;
} kSlices[] = {{0.3f, 0xC9A878, 0x6A4A38},  {0.28f, 0xD8BC90, 0x8A6248},
               {0.26f, 0xC9A878, 0x6A4A38}, {0.24f, 0xE8CFA4, 0xA67C5C},
               {0.22f, 0xD8BC90, 0x8A6248}, {0.21f, 0xF0DCB8, 0xB08868},
               {0.2f, 0xF0DCB8, 0x94483A},  {0.19f, 0xF4E6CC, 0xB8583E},
               {0.18f, kCream, kNight3},    {0.17f, 0xFFFDF6, 0x161A2E}};
const std::deque<TitleFile> kFiles = [] {
  std::deque<TitleFile> files;
  for (const auto& slice : kSlices)
    files.emplace_back("data/models/slices/" + std::to_string(files.size()) + ".mdl",
                       [&slice] { return MakeSlice(slice.height, slice.wood, slice.bark); });
  for (const std::string card : {"ten_spades", "jack_spades", "queen_spades", "king_spades",
                                 "ace_spades", "queen_hearts", "king_clubs"})
    files.emplace_back("data/models/cards/" + card + ".mdl", [card] { return MakeCard(card); });
  files.emplace_back("data/models/light.mdl",
                     [] { return MakeSheet("white", kCream, "light.fx"); });
  files.emplace_back("data/models/ground.mdl",
                     [] { return MakeSheet("white", kCream, "hidden.fx"); });
  return files;
}();

}  // namespace
}  // namespace tests
