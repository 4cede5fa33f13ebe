#include "tests/title/maker/scenery.h"

#include <algorithm>
#include <random>

namespace tests {

void DrawLight(Picture& picture, Point centre, float radius, Colour colour, float disc) {
  picture.Blend({centre.x - radius, centre.y - radius}, {centre.x + radius, centre.y + radius},
                colour, [=](Point p) {
                  const float way = std::hypot(p.x - centre.x, p.y - centre.y) - disc;
                  const float rest = std::clamp(1 - way / (radius - disc), 0.0f, 1.0f);
                  return rest * rest;
                });
}

void DrawStars(Picture& picture, int count) {
  std::minstd_rand random(7);
  const auto next = [&](float from, float to) {
    return std::uniform_real_distribution<float>(from, to)(random);
  };
  for (int i = 0; i < count; ++i) {
    const Point place{next(0, float(picture.width)), next(0, 240)};
    const float size = next(0.8f, 2.1f);
    picture.Fill({place.x - size, place.y - size}, {place.x + size, place.y + size},
                 Hex(0xDCE6F8, next(0.25f, 0.8f)), [=](Point p) { return InDisc(p, place, size); });
  }
}

void DrawTree(Picture& picture, Suit suit, Point place, float height, Colour colour) {
  struct Form {
    float width, top;  // of the crown, by its own size
  };
  constexpr Form kForms[] = {{1, 1}, {0.82f, 1.3f}, {1, 1}, {0.92f, 1.1f}};
  const auto [wide, tall] = kForms[static_cast<int>(suit)];
  const float size = 0.36f * height;
  const Point crown{place.x, place.y - height + size * tall};
  const auto in_crown = [=](Point p) {
    const Point q{(p.x - crown.x) / (size * wide), (p.y - crown.y) / (size * tall)};
    const auto is_stem = [&] { return q.y > 0.2f && std::abs(q.x) < 0.06f + 0.32f * q.y * q.y; };
    if (suit == Suit::kSpades) return InSuit({q.x, -q.y}, Suit::kHearts);
    if (suit == Suit::kClubs && is_stem()) return false;
    return InSuit(q, suit);
  };
  const float trunk = 0.035f * height;
  picture.Fill({place.x - size * 1.1f, place.y - height}, {place.x + size * 1.1f, place.y + 24},
               colour, [=](Point p) {
                 const float width = trunk * (1 + 0.3f * (p.y - crown.y) / height);
                 return in_crown(p) || (p.y > crown.y && std::abs(p.x - place.x) < width);
               });
}

}  // namespace tests
