#pragma once

#include <algorithm>

#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"

namespace tavrin {

// A vector of counted pointers that holds each object once, sorted by address.
template <class T>
using PointerSet = Vector<RefPtr<T>>;

template <class T>
RefPtr<T>* PtrSetLowerBound(const PointerSet<T>* set, T* object) {
  return std::lower_bound(set->begin(), set->end(), object,
                          [](const RefPtr<T>& a, T* b) { return a.get() < b; });
}

template <class T>
bool PtrSetContains(const PointerSet<T>* set, T* object) {
  const RefPtr<T>* const place = PtrSetLowerBound(set, object);
  return place != set->end() && place->get() == object;
}

template <class T>
void PtrSetInsert(PointerSet<T>* set, T* object) {
  RefPtr<T>* const place = PtrSetLowerBound(set, object);
  if (place == set->end() || place->get() != object) set->insert(place, RefPtr<T>(object));
}

template <class T>
void PtrSetErase(PointerSet<T>* set, T* object) {
  RefPtr<T>* const place = PtrSetLowerBound(set, object);
  if (place != set->end() && place->get() == object) set->erase(place);
}

}  // namespace tavrin
