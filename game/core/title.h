#pragma once

#include "guest/scalar.h"

// Why 0.1 is an address: such values come with the player's copy of the game. For each address,
// tests/title/title-data.tsv has the sample title's. 0, 1, a half and 2 are simply written out.
namespace tavrin::title {

template <class T>
struct Constant {
  guest::Address address;
  operator T() const { return *reinterpret_cast<const guest::Be<T>*>(guest::kBase + address); }
};
using Float = Constant<float>;
using Double = Constant<double>;

struct Text {
  guest::Address address;
  operator const char*() const { return reinterpret_cast<const char*>(guest::kBase + address); }
};

// Big-endian units up to a zero.
struct WideText {
  guest::Address address;
  operator const guest::Be<char16_t>*() const {
    return reinterpret_cast<const guest::Be<char16_t>*>(guest::kBase + address);
  }
};

// A variable or table of the title, used like a pointer to it.
template <class T>
struct Global {
  guest::Address address;
  T* get() const { return reinterpret_cast<T*>(guest::kBase + address); }
  operator T*() const { return get(); }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  T& operator[](size_t i) const { return get()[i]; }
};

}  // namespace tavrin::title
