#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

// Textures and targets of the graphics back end. Any thread may make and release them; the drawing
// thread records the rest, as with commands.h.
namespace kiv::gpu {

enum class TexelFormat : uint8_t {
  kColour,  // 32 bits: bytes for blue, green, red and alpha
  kDxt1,
  kDxt3,
  kDxt5,
  kDepth,  // filled from a target only
};
// Where the red, green, blue and alpha that a program reads come from.
enum class Channel : uint8_t { kRed, kGreen, kBlue, kAlpha, kZero, kOne };

struct TextureDescription {
  uint16_t width, height;
  uint8_t levels;
  TexelFormat format;
  Channel channels[4] = {Channel::kRed, Channel::kGreen, Channel::kBlue, Channel::kAlpha};

  bool operator==(const TextureDescription&) const = default;
};

struct Texture;
Texture* CreateTexture(const TextureDescription& description);
void ReleaseTexture(Texture* texture);
// Sets the texels of all levels, rows from the top, without gaps. A new texture has none.
void SetTexels(Texture* texture, std::unique_ptr<std::byte[]> texels);

// Draws go to targets.
struct Target;
Target* CreateTarget(int width, int height, bool depth, int samples);
void ReleaseTarget(Target* target);

inline constexpr int kColourTargets = 4;
struct Targets {
  Target* colours[kColourTargets] = {};
  Target* depth = nullptr;
  uint16_t width = 0, height = 0;  // of the area that is drawn to

  bool operator==(const Targets&) const = default;
};
void SetTargets(const Targets& targets);

struct Area {
  int32_t left, top, right, bottom;

  bool operator==(const Area&) const = default;
};
// Clears the targets that are set, within an area of them.
struct ClearValues {
  uint8_t colours = 0;  // bit n: colour target n
  bool clear_depth = false, clear_stencil = false;
  float colour[4] = {};
  float depth = 1;
  uint8_t stencil = 0;
  Area area = {0, 0, 0x4000, 0x4000};
};
void Clear(const ClearValues& values);

// Copies a part of a target into the base level of a texture, clipped to both. After the last copy,
// that part of the target may hold anything.
void CopyTarget(Target* source, const Area& area, Texture* texture, int x, int y,
                bool is_last = false);

// Ends the frame: the texture is shown, and the call returns when it is. Returns at once when the
// back end isn't running.
void Present(Texture* picture);

// Changes when the back end starts: by then, textures have lost their contents.
uint32_t Epoch();

}  // namespace kiv::gpu
