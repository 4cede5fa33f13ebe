#include "console/player_picture.h"

#include <cmath>
#include <cstddef>
#include <map>
#include <mutex>

#include "console/achievements.h"
#include "console/user.h"
#include "guest/scalar.h"

namespace console {
namespace {

constexpr uint32_t kDiscs[] = {0x8CCBB4, 0xC9B6E8, 0xE58A84, 0x9BC4E6};
constexpr uint32_t kTree = 0x0A1022;
constexpr int kSamples = 4;  // of a texel, in each direction

// Places in the picture, from -1 to 1 and upwards.
struct Place {
  float x, y;
};

bool InDisc(Place p, float x, float y, float radius) {
  return std::hypot(p.x - x, p.y - y) < radius;
}

// A crown in the shape of a suit, on a trunk.
bool IsTree(Place p, uint32_t suit) {
  if (std::abs(p.x) < 0.07f && p.y < 0) return true;
  const float side = std::abs(p.x);
  switch (suit) {
    case 0:  // clubs
      return InDisc(p, 0, 0.42f, 0.24f) || InDisc({side, p.y}, 0.26f, 0.04f, 0.24f);
    case 1:  // spades
      return InDisc({side, p.y}, 0.2f, -0.05f, 0.25f) || (p.y > 0 && side < 0.62f * (0.7f - p.y));
    case 2:  // hearts
      return InDisc({side, p.y}, 0.23f, 0.3f, 0.26f) || (p.y < 0.2f && side < 0.6f * (p.y + 0.54f));
    default:  // diamonds
      return side / 0.36f + std::abs(p.y - 0.1f) / 0.6f < 1;
  }
}

struct Earned {
  std::mutex mutex;
  std::map<uint64_t, uint32_t> pictures;
};
Earned& GetEarned() {
  static auto* const earned = new Earned;  // outlives every thread
  return *earned;
}

uint32_t GetPicture(uint64_t player) {
  if (player == GetLocalPlayerId()) return GetEarnedPicture();
  std::scoped_lock lock(GetEarned().mutex);
  const auto found = GetEarned().pictures.find(player);
  return found == GetEarned().pictures.end() ? 0 : found->second;
}

}  // namespace

void KeepPicture(uint64_t player, uint32_t picture) {
  std::scoped_lock lock(GetEarned().mutex);
  GetEarned().pictures[player] = picture;
}

void DrawPlayerPicture(uint64_t player, void* texels, uint32_t row_pitch, uint32_t side) {
  const uint64_t mixed = player * 0x9E37'79B9'7F4A'7C15;  // ids are often neighbours
  const uint32_t picture = GetPicture(player);
  const uint32_t suit = picture ? (picture - 1) % 4 : mixed >> 62;
  const uint32_t disc = kDiscs[picture ? suit : mixed >> 60 & 3];
  const float step = 2.0f / static_cast<float>(side * kSamples);
  for (uint32_t y = 0; y < side; ++y) {
    auto* const row = reinterpret_cast<guest::Be<uint32_t>*>(static_cast<std::byte*>(texels) +
                                                             size_t{y} * row_pitch);
    for (uint32_t x = 0; x < side; ++x) {
      uint32_t on_disc = 0, on_tree = 0;
      for (uint32_t i = 0; i < kSamples * kSamples; ++i) {
        const Place p{(static_cast<float>(x * kSamples + i % kSamples) + 0.5f) * step - 1,
                      1 - (static_cast<float>(y * kSamples + i / kSamples) + 0.5f) * step};
        if (!InDisc(p, 0, 0, 0.98f)) continue;
        ++on_disc;
        on_tree += IsTree(p, suit);
      }
      const auto mix = [&](uint32_t shift) {
        const uint32_t tree = kTree >> shift & 255, ground = disc >> shift & 255;
        return on_disc ? (tree * on_tree + ground * (on_disc - on_tree)) / on_disc << shift
                       : ground << shift;  // filters mix it into the edge
      };
      row[x] = on_disc * 255 / (kSamples * kSamples) << 24 | mix(16) | mix(8) | mix(0);
    }
  }
}

}  // namespace console
