#pragma once

#include <new>
#include <utility>

#include "game/core/exceptions.h"
#include "game/core/tracked_memory.h"
#include "guest/log.h"
#include "guest/scalar.h"

namespace tavrin {

// A growing array in guest memory. Zeroed memory is an empty one. A vector may be given one of its
// own elements to add.
template <class T>
class Vector {
 public:
  static constexpr uint32_t kMaxSize = static_cast<uint32_t>(0xFFFFFFFFull / sizeof(T));

  Vector() = default;
  Vector(const Vector& other) {
    reserve(other.size());
    for (const T& element : other) push_back(element);
  }
  Vector(Vector&& other) noexcept { Swap(other); }
  Vector& operator=(Vector other) noexcept {
    Swap(other);
    return *this;
  }
  ~Vector() { Free(); }

  uint32_t size() const { return static_cast<uint32_t>(end() - begin()); }
  uint32_t capacity() const { return static_cast<uint32_t>(limit_ - first_); }
  bool empty() const { return begin() == end(); }
  T* begin() const { return first_; }
  T* end() const { return last_; }
  T* data() const { return first_; }
  T& back() const { return (*this)[size() - 1]; }

  // An index that is out of range traps and returns a blank element that belongs to no vector.
  T& operator[](uint32_t index) const {
    if (index < size()) [[likely]]
      return first_[index];
    return *static_cast<T*>(guest::TrapAccess(sizeof(T)));
  }

  void push_back(T element) {
    if (last_ == limit_) Grow(1);
    ::new (last_.get()) T(std::move(element));
    last_ = last_ + 1;
  }

  // Inserts before a position and returns where the element is now.
  T* insert(T* position, T element) {
    T* const place = Open(position, 1);
    *place = std::move(element);
    return place;
  }
  T* insert(T* position, uint32_t count, const T& element) {
    const T copy = element;
    T* const place = Open(position, count);
    for (uint32_t i = 0; i < count; ++i) place[i] = copy;
    return place;
  }

  // Returns the position of the element that followed.
  T* erase(T* position) {
    if (position < begin() || position >= end()) {
      guest::Trap(guest::kIndexTrap);
      return end();
    }
    return erase(position, position + 1);
  }
  T* erase(T* first, T* last) {
    T* const end = this->end();
    if (first == last) return first;
    T* to = first;
    while (last != end) *to++ = std::move(*last++);
    last_ = to;
    while (to != end) (to++)->~T();
    return first;
  }
  void pop_back() {
    if (!empty()) erase(end() - 1);
  }
  void clear() { erase(begin(), end()); }

  // Adds empty elements, or drops the last ones.
  void resize(uint32_t size) {
    if (size < this->size()) {
      erase(begin() + size, end());
      return;
    }
    reserve(size);
    for (T* const end = begin() + size; last_ != end; last_ = last_ + 1) ::new (last_.get()) T();
  }
  void reserve(uint32_t capacity) {
    if (capacity > this->capacity()) Reallocate(capacity);
  }

  // Drops the elements and their memory.
  void Free() {
    if (!first_) return;
    clear();
    TrackedDelete(first_);
    first_ = last_ = limit_ = nullptr;
  }

 private:
  void Swap(Vector& other) noexcept {
    std::swap(first_, other.first_);
    std::swap(last_, other.last_);
    std::swap(limit_, other.limit_);
  }

  // Moves the elements from a position on up by `count` places. Those still hold valid elements.
  T* Open(T* position, uint32_t count) {
    const auto index = position - begin();
    if (capacity() - size() < count) Grow(count);
    T* const place = first_ + index;
    T* const end = last_;
    for (T* to = end + count; to != end;) ::new (--to) T();
    for (T* from = end; from != place;) {
      --from;
      from[count] = std::move(*from);
    }
    last_ = end + count;
    return place;
  }

  // Makes room for `count` more elements, or for half as many again as there are, if that is more.
  void Grow(uint32_t count) {
    const uint32_t size = this->size(), capacity = this->capacity();
    if (kMaxSize - size < count) ThrowLengthError();
    const uint32_t half = capacity / 2;
    const uint32_t more = kMaxSize - half < capacity ? 0 : capacity + half;
    Reallocate(more < size + count ? size + count : more);
  }

  void Reallocate(uint32_t capacity) {
    if (capacity > kMaxSize) ThrowLengthError();
    const uint32_t size = this->size();
    T* const storage = static_cast<T*>(TrackedNew(size_t{capacity} * sizeof(T)));
    if (!storage) ThrowOutOfMemory();
    for (uint32_t i = 0; i < size; ++i) ::new (storage + i) T(std::move(first_[i]));
    Free();
    first_ = storage;
    last_ = storage + size;
    limit_ = storage + capacity;
  }

  guest::Be<uint32_t> allocator_;
  guest::Ptr<T> first_, last_, limit_;
};
GUEST_SIZE(Vector<int>, 16);

}  // namespace tavrin
