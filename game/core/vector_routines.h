#pragma once

#include <algorithm>
#include <memory>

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
  static Vector<T>* Assign(Vector<T>* vector, const Vector<T>* other) {
    return &(*vector = *other);
  }
  static void Insert(Be<Position>* result, Vector<T>* vector, Position place, const T* value) {
    Answer(result, vector, vector->insert(ElementAt(place), *value));
  }
  static void InsertN(Vector<T>* vector, Position place, uint32_t count, const T* value) {
    vector->insert(ElementAt(place), count, *value);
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
  static T* FillN(T* to, uint32_t count, const T* value) { return std::fill_n(to, count, *value); }
};

}  // namespace tavrin
