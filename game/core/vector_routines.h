#pragma once

#include <algorithm>
#include <memory>

#include "game/core/pointer_set.h"
#include "game/core/types.h"
#include "game/core/vector.h"

namespace tavrin {

// The title has routines of its own for the vectors of each size of element. They are entered in
// the function table as instances of these; the game's code has no use for them.
template <class T>
struct VectorRoutines {
  // A place in a vector travels in one register: the vector's address, then the element's. Routines
  // that return one store it where their first argument points.
  using Position = uint64_t;
  static T* ElementAt(Position position) {
    return static_cast<T*>(guest::ToHost(static_cast<uint32_t>(position)));
  }
  static void Answer(Be<Position>* result, Vector<T>* vector, T* element) {
    *result = Position{guest::ToGuest(vector)} << 32 | guest::ToGuest(element);
  }

  static bool ReserveExact(Vector<T>* vector, uint32_t count) {
    ::new (vector) Vector<T>;
    vector->reserve(count);
    return count != 0;
  }
  static Vector<T>* Copy(Vector<T>* vector, const Vector<T>* other) {
    return ::new (vector) Vector<T>(*other);
  }
  // Keeps its room if that is enough.
  static Vector<T>* Assign(Vector<T>* vector, const Vector<T>* other) {
    Vector<T> copy(*other);
    if (copy.size() > vector->capacity()) return &(*vector = std::move(copy));
    vector->clear();
    for (T& element : copy) vector->push_back(std::move(element));
    return vector;
  }
  static void Insert(Be<Position>* result, Vector<T>* vector, Position place, const T* value) {
    Answer(result, vector, vector->insert(ElementAt(place), *value));
  }
  static void InsertN(Vector<T>* vector, Position place, uint32_t count, const T* value) {
    vector->insert(ElementAt(place), count, *value);
  }
  // New elements get a value.
  static void Resize(Vector<T>* vector, uint32_t count, T value) {
    if (count <= vector->size()) return vector->resize(count);
    vector->insert(vector->end(), count - vector->size(), value);
  }
  static void PushBack(Vector<T>* vector, const T* value) { vector->push_back(*value); }
  static void Erase(Be<Position>* result, Vector<T>* vector, Position place) {
    Answer(result, vector, vector->erase(ElementAt(place)));
  }
  static void EraseRange(Be<Position>* result, Vector<T>* vector, Position first, Position last) {
    Answer(result, vector, vector->erase(ElementAt(first), ElementAt(last)));
  }

  static T* Allocate(uint32_t count) {
    if (count > Vector<T>::kMaxSize) ThrowOutOfMemory();
    return static_cast<T*>(TrackedNew(size_t{count} * sizeof(T)));
  }
  static T* CopyRange(const T* first, const T* last, T* to) { return std::copy(first, last, to); }
  // Into memory that holds no elements yet.
  static T* CopyNew(const T* first, const T* last, T* to) {
    return std::uninitialized_copy(first, last, to);
  }
  static T* CopyBackward(const T* first, const T* last, T* end) {
    return std::copy_backward(first, last, end);
  }
  static T* FillN(T* to, uint32_t count, const T* value) {
    return std::uninitialized_fill_n(to, count, *value);
  }
};

// The same for sets of counted pointers.
template <class T>
struct PointerSetRoutines : VectorRoutines<RefPtr<T>> {
  using Routines = VectorRoutines<RefPtr<T>>;
  using typename Routines::Position;

  static void LowerBound(Be<Position>* result, Position first, Position last,
                         const RefPtr<T>* key) {
    const auto* const place =
        std::lower_bound(Routines::ElementAt(first), Routines::ElementAt(last), key->get(),
                         [](const RefPtr<T>& a, T* b) { return a.get() < b; });
    *result = first >> 32 << 32 | guest::ToGuest(place);
  }
  static void Find(Be<Position>* result, PointerSet<T>* set, RefPtr<T> object) {
    const bool has = PtrSetContains(set, object.get());
    Routines::Answer(result, set, has ? PtrSetLowerBound(set, object.get()) : set->end());
  }
  static void Insert(Be<Position>* result, PointerSet<T>* set, const RefPtr<T>* object) {
    PtrSetInsert(set, object->get());
    Routines::Answer(result, set, PtrSetLowerBound(set, object->get()));
  }
};

}  // namespace tavrin
