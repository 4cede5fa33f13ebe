#pragma once

#include "game/core/bounding_box.h"
#include "game/core/vector.h"

namespace tavrin {

// One box with its number, and where it stands in each order of its index: by how many boxes that
// begin, or end, before it does.
struct BoxIndexEntry {
  struct Ranks {
    guest::Be<uint32_t> by_min, by_max;
  };
  BoundingBox box;
  guest::Be<uint32_t> id;  // +24
  Ranks ranks[3];          // +28: by axis
};
GUEST_SIZE(BoxIndexEntry, 52);

// The boxes in the order in which they begin and end on one axis.
struct BoxIndexAxis {
  Vector<guest::Ptr<BoxIndexEntry>> by_min, by_max;
  // The largest end of the boxes up to each one, by their beginnings; and the smallest beginning of
  // those from each one on, by their ends.
  Vector<guest::Be<float>> max_prefix, min_suffix;  // +32
};
GUEST_SIZE(BoxIndexAxis, 64);

// Finds which of many boxes overlap a given one. Clear it, add all boxes, build it, then ask.
struct BoxIndex {
  Vector<BoxIndexEntry> entries;  // by their numbers, once it is built
  BoxIndexAxis axes[3];           // +16

  void Clear();
  void Add(const BoundingBox& box, uint32_t id);
  void Build();
  // Adds the boxes that overlap this one, or touch it, to the result.
  void Query(const BoundingBox& box, Vector<guest::Ptr<BoxIndexEntry>>* result) const;
};
GUEST_SIZE(BoxIndex, 208);

}  // namespace tavrin
