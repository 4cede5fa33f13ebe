#pragma once

#include <algorithm>
#include <memory>

#include "game/core/vector.h"

namespace tavrin {

// The title has routines of its own for the vectors of each size of element. They are entered in
// the function table as instances of these; the game's code has no use for them.
template <class T>
struct VectorRoutines {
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
  static T* Insert(Vector<T>* vector, T* position, const T* value) {
    return vector->insert(position, *value);
  }
  static void InsertN(Vector<T>* vector, T* position, uint32_t count, const T* value) {
    vector->insert(position, count, *value);
  }
  static void PushBack(Vector<T>* vector, const T* value) { vector->push_back(*value); }
  static T* Erase(Vector<T>* vector, T* position) { return vector->erase(position); }
  static T* EraseRange(Vector<T>* vector, T* first, T* last) { return vector->erase(first, last); }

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
