/*
 * Reads a picture file into a new texture with a single level. Size and format are read from the
 * data first, as the texture must exist before the picture can be unpacked into its memory. The
 * result stays null unless all steps succeed.
 */
#include "console/d3dx.h"

#include <vector>

#include "console/error.h"
#include "console/file.h"
#include "console/texture_tools.h"
#include "guest/function.h"

namespace console {
namespace {

using guest::Be;
using guest::Ptr;

}  // namespace

uint32_t CreateTextureFromFile(Device* /*device*/, const char* path, Ptr<TextureHeader>* result) {
  *result = nullptr;
  const std::vector<std::byte> data = ReadWholeFile(path);
  const auto size = static_cast<uint32_t>(data.size());
  Be<uint32_t> width, height, format;
  if (GetImageInfoFromMemory(data.data(), size, &width, &height, &format)) {
    // A file that gave no bytes fails without this message.
    if (size) guest::LogError("%s isn't a picture", path);
    return kFailed;
  }
  TextureHeader* const texture = CreateTextureResource(width, height, 1, 1, 0, format, 0, 3);
  if (!texture) return kOutOfMemory;
  LevelDescription level;
  // The rows are written at the pitch of the texture's own layout, which needn't match the
  // picture's width.
  GetTextureLevelDescription(texture, 0, &level);
  if (LoadImageIntoMemory(guest::ToHost(texture->base), level.row_pitch, width, height, format, 0,
                          data.data(), size)) {
    guest::LogError("%s is damaged", path);
    // Drops the sole reference, which frees the texel memory with the header.
    ReleaseGpuResource(texture);
    return kFailed;
  }
  *result = texture;
  return 0;
}

GUEST_FUNCTION(0x82243F38, CreateTextureFromFile);

}  // namespace console
