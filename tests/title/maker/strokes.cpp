#include "tests/title/maker/strokes.h"

#include <algorithm>

namespace tests {
namespace {

Point Mix(Point a, Point b, float t) { return {std::lerp(a.x, b.x, t), std::lerp(a.y, b.y, t)}; }
float Distance(Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

float DistanceTo(Point place, Point a, Point b) {
  const float x = b.x - a.x, y = b.y - a.y, length = x * x + y * y;
  const float along = length > 0 ? ((place.x - a.x) * x + (place.y - a.y) * y) / length : 0;
  return Distance(place, Mix(a, b, std::clamp(along, 0.0f, 1.0f)));
}

}  // namespace

auto Strokes::RoundCorners(const Line& line) const -> Line {
  const float radius = 3 * unit_;
  Line result;
  // A closed one begins in the middle of an edge.
  result.push_back(line.front());
  for (size_t i = 1; i + 1 < line.size(); ++i) {
    const Point before = line[i - 1], corner = line[i], after = line[i + 1];
    const auto from_corner = [&](Point end) {
      const bool ends = (end.x == line.front().x && end.y == line.front().y) ||
                        (end.x == line.back().x && end.y == line.back().y);
      const float length = Distance(corner, end);
      return Mix(corner, end, std::min(radius, ends ? length : length / 2) / length);
    };
    const Point start = from_corner(before), end = from_corner(after);
    for (float t = 0; t <= 1; t += 0.125f)
      result.push_back(Mix(Mix(start, corner, t), Mix(corner, end, t), t));
  }
  result.push_back(line.back());
  return result;
}

void Strokes::Add(std::string_view strokes, Point at) {
  while (!strokes.empty()) {
    std::string_view stroke = strokes.substr(0, strokes.find(','));
    strokes.remove_prefix(std::min(stroke.size() + 2, strokes.size()));
    const bool round = stroke[0] == '(';
    stroke.remove_prefix(round);
    Line line;
    for (size_t i = 0; i < stroke.size(); i += 3) {
      const int up = stroke[i + 1] >= 'a' ? 'a' - 1 - stroke[i + 1] : stroke[i + 1] - '0';
      const Point point{at.x + float(stroke[i] - '0') * unit_, at.y + float(up) * unit_};
      line.push_back(point);
      left_ = std::min(left_, point.x);
      right_ = std::max(right_, point.x);
      top_ = std::max(top_, point.y);
    }
    lines_.push_back(round ? RoundCorners(line) : line);
  }
}

float Strokes::DistanceFrom(Point place) const {
  float nearest = 1e9f;
  for (const Line& line : lines_)
    for (size_t i = 1; i < line.size(); ++i)
      nearest = std::min(nearest, DistanceTo(place, line[i - 1], line[i]));
  return nearest;
}

void DrawText(Picture& picture, std::u16string_view text, Point place, float unit, float pen,
              Colour colour) {
  Strokes strokes(unit);
  strokes.AddText(text);
  const float left = place.x - strokes.right() / 2;
  picture.Blend({left - pen, place.y - strokes.top() - pen},
                {left + strokes.right() + pen, place.y + 3 * unit + pen}, colour, [&](Point p) {
                  const float distance = strokes.DistanceFrom({p.x - left, place.y - p.y});
                  return std::clamp((pen + 1) / 2 - distance, 0.0f, 1.0f);
                });
}

}  // namespace tests
