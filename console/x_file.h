#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

// Meshes in the X format, as text or binary.
namespace console {

struct XEffect {
  struct Default {
    enum Type : uint32_t { kText = 1, kFloats = 2, kWord = 3 };
    std::string name;
    Type type;
    std::string text;
    std::vector<float> floats;
    uint32_t word = 0;
  };
  std::string file;  // empty when the material names none
  std::vector<Default> defaults;
};

// All meshes of a file in one, placed as their frames say.
struct XMesh {
  struct Channel {
    uint8_t usage, usage_index;  // as in vertex elements
    auto operator<=>(const Channel&) const = default;
  };
  struct Values {
    uint32_t components;
    std::vector<float> floats;  // by vertex
  };
  struct Range {
    uint32_t first_face, face_count;
    XEffect effect;
  };

  uint32_t vertex_count = 0;
  std::map<Channel, Values> channels;
  std::vector<uint32_t> indices;  // three for each face
  std::vector<Range> ranges;      // by material, without those that no face uses
};

// False, with a line in the log that names the file, when it is damaged or holds no mesh.
bool ReadXFile(std::span<const std::byte> data, const char* name, XMesh* mesh);

}  // namespace console
