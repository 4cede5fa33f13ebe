#pragma once

#include <string_view>
#include <vector>

#include "tests/title/maker/drawing.h"

namespace tests {

// Lines with round corners on a grid, from which letters are made. Strokes are separated by commas,
// and begin with '(' when their corners are round. Each point has two characters: x and y from the
// base line, in units of the grid; a, b and c are 1 to 3 units below it.
class Strokes {
 public:
  explicit Strokes(float unit) : unit_(unit) {}

  // A text in the letters of the sample title's font.
  void AddText(std::u16string_view text, Point at = {0, 0});
  // At a place that counts upwards from the left end of the base line.
  void Add(std::string_view strokes, Point at = {0, 0});
  float DistanceFrom(Point place) const;

  float left() const { return left_; }
  float right() const { return right_; }
  float top() const { return top_; }

 private:
  using Line = std::vector<Point>;

  Line RoundCorners(const Line& line) const;

  float unit_;
  std::vector<Line> lines_;
  float left_ = 0, right_ = 0, top_ = 0;
};

// Writes a text without accents in lines of this width. The place is that of the middle of the base
// line.
void DrawText(Picture& picture, std::u16string_view text, Point place, float unit, float pen,
              Colour colour);

}  // namespace tests
