#pragma once

#include "guest/scalar.h"

// Values that lie in the title's image; tests/title/title-data.tsv tells what is at each address.
// Those that their use fixes (0, 1, a half, 2) are written as such in the code.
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
