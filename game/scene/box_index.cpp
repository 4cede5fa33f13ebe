#include "game/scene/box_index.h"

#include <algorithm>
#include <exception>

#include "game/core/vector_routines.h"
#include "guest/log.h"
#include "guest/table.h"

namespace tavrin {
namespace {

using guest::Be;
using guest::Ptr;
using Entry = BoxIndexEntry;
using Entries = Vector<Ptr<Entry>>;
using Corner = Vector3 BoundingBox::*;
using Coordinate = Be<float> Vector3::*;

// Boxes sorted by one coordinate of their lowest or highest corner.
template <Corner kCorner, Coordinate kCoordinate>
struct Order {
  static const Be<float>& Of(const Entry* entry) { return entry->box.*kCorner.*kCoordinate; }

  static Ptr<Entry>* LowerBound(Ptr<Entry>* first, Ptr<Entry>* last, const Be<float>* value) {
    const float limit = *value;
    return std::partition_point(first, last, [=](Entry* entry) { return Of(entry) < limit; });
  }
  static Ptr<Entry>* UpperBound(Ptr<Entry>* first, Ptr<Entry>* last, const Be<float>* value) {
    const float limit = *value;
    return std::partition_point(first, last, [=](Entry* entry) { return !(limit < Of(entry)); });
  }
  static Ptr<Entry>* FindInsert(Ptr<Entry>* first, Ptr<Entry>* last, const Ptr<Entry>* entry) {
    return LowerBound(first, last, &Of(*entry));
  }

  // Among equal boxes, the one with the highest number comes first.
  static void Fill(Entries* order, const Vector<Entry>& entries) {
    order->reserve(entries.size());
    for (uint32_t i = entries.size(); i-- > 0;) order->push_back(&entries[i]);
    std::stable_sort(order->begin(), order->end(),
                     [](Entry* a, Entry* b) { return Of(a) < Of(b); });
  }
  static uint32_t RankOf(const Entries& order, const Entry* entry) {
    return static_cast<uint32_t>(LowerBound(order.begin(), order.end(), &Of(entry)) -
                                 order.begin());
  }
};

template <Coordinate kCoordinate>
struct Axis {
  using Begin = Order<&BoundingBox::min, kCoordinate>;
  using End = Order<&BoundingBox::max, kCoordinate>;

  // How many boxes begin at the key or before it.
  static uint32_t CountBegun(const BoxIndexAxis* axis, float key) {
    const Be<float> value = key;
    const Entries& order = axis->by_min;
    return static_cast<uint32_t>(Begin::UpperBound(order.begin(), order.end(), &value) -
                                 order.begin());
  }
  // How many end before the key.
  static uint32_t CountEnded(const BoxIndexAxis* axis, float key) {
    const Be<float> value = key;
    const Entries& order = axis->by_max;
    return static_cast<uint32_t>(End::LowerBound(order.begin(), order.end(), &value) -
                                 order.begin());
  }

  static void Summarise(BoxIndexAxis* axis) {
    axis->max_prefix.clear();
    axis->min_suffix.clear();
    const uint32_t count = axis->by_min.size();
    if (count == 0) return;
    float largest = End::Of(axis->by_min[0]);
    for (const Ptr<Entry>& entry : axis->by_min) {
      if (largest < End::Of(entry)) largest = End::Of(entry);
      axis->max_prefix.push_back(largest);
    }
    axis->min_suffix.resize(count);
    float smallest = Begin::Of(axis->by_max[count - 1]);
    for (uint32_t i = count; i-- > 0;) {
      if (smallest > Begin::Of(axis->by_max[i])) smallest = Begin::Of(axis->by_max[i]);
      axis->min_suffix[i] = smallest;
    }
  }

  static void Build(BoxIndex* index, int number) {
    BoxIndexAxis& axis = index->axes[number];
    Begin::Fill(&axis.by_min, index->entries);
    End::Fill(&axis.by_max, index->entries);
    Summarise(&axis);
    for (Entry& entry : index->entries)
      entry.ranks[number] = {Begin::RankOf(axis.by_min, &entry), End::RankOf(axis.by_max, &entry)};
  }
};
using AxisX = Axis<&Vector3::x>;
using AxisY = Axis<&Vector3::y>;
using AxisZ = Axis<&Vector3::z>;

void BoxIndexAxisClear(BoxIndexAxis* axis) {
  axis->by_min.clear();
  axis->by_max.clear();
  axis->max_prefix.clear();
  axis->min_suffix.clear();
}

// The title's callers also pass how deep its own sort may recurse.
void SortEntriesById(Entry* first, Entry* last, int32_t) {
  std::stable_sort(first, last, [](const Entry& a, const Entry& b) { return a.id < b.id; });
}

// Which boxes overlap a given one on an axis: the first `begun` in the order of beginnings, if they
// are also among those from `ended` on in the order of ends.
struct Overlap {
  uint32_t begun, ended;

  bool Has(const BoxIndexEntry::Ranks& ranks) const {
    return ranks.by_min < begun && ranks.by_max >= ended;
  }
};

}  // namespace

void BoxIndex::Clear() {
  entries.clear();
  for (BoxIndexAxis& axis : axes) BoxIndexAxisClear(&axis);
}

void BoxIndex::Add(const BoundingBox& box, uint32_t id) { entries.push_back({box, id, {}}); }

void BoxIndex::Build() try {
  SortEntriesById(entries.begin(), entries.end(), entries.size());
  AxisX::Build(this, 0);
  AxisY::Build(this, 1);
  AxisZ::Build(this, 2);
} catch (const std::exception& error) {
  guest::LogError("An index of %u boxes stays incomplete: %s", entries.size(), error.what());
}

void BoxIndex::Query(const BoundingBox& box, Entries* result) const {
  const Overlap overlaps[] = {
      {AxisX::CountBegun(&axes[0], box.max.x), AxisX::CountEnded(&axes[0], box.min.x)},
      {AxisY::CountBegun(&axes[1], box.max.y), AxisY::CountEnded(&axes[1], box.min.y)},
      {AxisZ::CountBegun(&axes[2], box.max.z), AxisZ::CountEnded(&axes[2], box.min.z)}};

  // Each of these six runs holds all boxes that overlap, so it is enough to search the shortest.
  const Ptr<Entry>* first = axes[0].by_min.begin();
  uint32_t count = overlaps[0].begun;
  const auto choose = [&](const Entries& order, uint32_t from, uint32_t to) {
    if (to - from >= count) return;
    first = order.begin() + from;
    count = to - from;
  };
  for (int i = 0; i < 3; ++i) {
    choose(axes[i].by_min, 0, overlaps[i].begun);
    choose(axes[i].by_max, overlaps[i].ended, axes[i].by_max.size());
  }
  for (uint32_t i = 0; i < count; ++i) {
    Entry* const entry = first[i];
    if (overlaps[0].Has(entry->ranks[0]) && overlaps[1].Has(entry->ranks[1]) &&
        overlaps[2].Has(entry->ranks[2]))
      result->push_back(entry);
  }
}

GUEST_ALIAS(0x821EE910, BoxIndexConstruct, guest::Construct<BoxIndex>);
GUEST_ALIAS(0x821EE838, ClearRecord64, guest::Construct<BoxIndexAxis>);
GUEST_ALIAS(0x821F2DF8, BoxIndexClear, BoxIndex::Clear);
GUEST_FUNCTION(0x821F2BB0, BoxIndexAxisClear);
GUEST_ALIAS(0x821F3470, BoxIndexAdd, BoxIndex::Add);
GUEST_ALIAS(0x821F3F28, BoxIndexBuild, BoxIndex::Build);
GUEST_ALIAS(0x821F47B0, BoxIndexQuery, BoxIndex::Query);
GUEST_ALIAS(0x821F34C0, BuildAxisSummaryX, AxisX::Summarise);
GUEST_ALIAS(0x821F3830, BuildAxisSummaryY, AxisY::Summarise);
GUEST_ALIAS(0x821F3BA8, BuildAxisSummaryZ, AxisZ::Summarise);
GUEST_ALIAS(0x821F2808, BoxIndexMinUpperBoundX, AxisX::CountBegun);
GUEST_ALIAS(0x821F28A0, BoxIndexMaxLowerBoundX, AxisX::CountEnded);
GUEST_ALIAS(0x821F2940, BoxIndexMinUpperBoundY, AxisY::CountBegun);
GUEST_ALIAS(0x821F29D8, BoxIndexMaxLowerBoundY, AxisY::CountEnded);
GUEST_ALIAS(0x821F2A78, BoxIndexMinUpperBoundZ, AxisZ::CountBegun);
GUEST_ALIAS(0x821F2B10, BoxIndexMaxLowerBoundZ, AxisZ::CountEnded);
GUEST_ALIAS(0x821F1C18, FindInsertMinX, AxisX::Begin::FindInsert);
GUEST_ALIAS(0x821F1C88, FindInsertMaxX, AxisX::End::FindInsert);
GUEST_ALIAS(0x821F1CF8, FindInsertMinY, AxisY::Begin::FindInsert);
GUEST_ALIAS(0x821F1D68, FindInsertMaxY, AxisY::End::FindInsert);
GUEST_ALIAS(0x821F1DD8, FindInsertMinZ, AxisZ::Begin::FindInsert);
GUEST_ALIAS(0x821F1E48, FindInsertMaxZ, AxisZ::End::FindInsert);
GUEST_ALIAS(0x821F1EB8, LowerBoundMinX, AxisX::Begin::LowerBound);
GUEST_ALIAS(0x821F1F20, UpperBoundMinX, AxisX::Begin::UpperBound);
GUEST_ALIAS(0x821F1F88, LowerBoundMaxX, AxisX::End::LowerBound);
GUEST_ALIAS(0x821F1FF0, LowerBoundMinY, AxisY::Begin::LowerBound);
GUEST_ALIAS(0x821F2058, UpperBoundMinY, AxisY::Begin::UpperBound);
GUEST_ALIAS(0x821F20C0, LowerBoundMaxY, AxisY::End::LowerBound);
GUEST_ALIAS(0x821F2128, LowerBoundMinZ, AxisZ::Begin::LowerBound);
GUEST_ALIAS(0x821F2190, UpperBoundMinZ, AxisZ::Begin::UpperBound);
GUEST_ALIAS(0x821F21F8, LowerBoundMaxZ, AxisZ::End::LowerBound);

using EntryRoutines = VectorRoutines<Entry>;
GUEST_ALIAS(0x821F3398, EntryVectorPushBack, EntryRoutines::PushBack);
GUEST_ALIAS(0x821F32B0, EntryVectorInsert, EntryRoutines::Insert);
GUEST_ALIAS(0x821F2E70, EntryVectorInsertN, EntryRoutines::InsertN);
GUEST_ALIAS(0x821F1BB8, EntryRangeCopy, EntryRoutines::CopyRange);
GUEST_ALIAS(0x821F1B60, EntryRangeConstructCopy, EntryRoutines::CopyNew);
GUEST_ALIAS(0x821F31C0, PtrVectorReserve, Entries::reserve);
GUEST_ALIAS(0x821F2708, PtrRangeMove, VectorRoutines<Ptr<Entry>>::CopyRange);
GUEST_FUNCTION(0x821F2CE8, SortEntriesById);

}  // namespace tavrin
