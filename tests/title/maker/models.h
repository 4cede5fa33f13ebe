#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The models of the sample title, as text. They stand upright and face the third axis.
namespace tests {

struct Vertex {
  float x, y, z;
  float nx, ny, nz;
  float u, v;  // from the top left corner of the picture
};

struct Section {
  std::string picture;  // .dds where it names no other kind
  uint32_t colour;
  std::vector<unsigned> indices;
  const char* effect = "standard.fx";
};

std::string WriteModel(const std::vector<Vertex>& vertices, const std::vector<Section>& sections);
// A sheet, 1 wide and high.
std::string MakeSheet(const std::string& picture, uint32_t colour, const char* effect);

}  // namespace tests
