#pragma once

#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "guest/memory.h"

namespace guest {

// Host form of a scalar <-> the bits that lie in guest memory.
template <class T>
struct Swapped {
  static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
  using Bits = std::conditional_t<
      sizeof(T) == 1, uint8_t,
      std::conditional_t<sizeof(T) == 2, uint16_t,
                         std::conditional_t<sizeof(T) == 4, uint32_t, uint64_t>>>;

  static constexpr Bits Swap(Bits bits) {
    if constexpr (sizeof(T) == 2)
      return __builtin_bswap16(bits);
    else if constexpr (sizeof(T) == 4)
      return __builtin_bswap32(bits);
    else if constexpr (sizeof(T) == 8)
      return __builtin_bswap64(bits);
    else
      return bits;
  }
  static constexpr Bits Encode(T value) {
    if constexpr (std::is_same_v<T, bool>)
      return value;
    else
      return Swap(std::bit_cast<Bits>(value));
  }
  static constexpr T Decode(Bits bits) {
    if constexpr (std::is_same_v<T, bool>)
      return bits != 0;  // the title's data may hold any byte
    else
      return std::bit_cast<T>(Swap(bits));
  }
};

// A scalar in the console's byte order and with its alignment. It reads and writes like a T, and is
// zero at first. may_alias: the game reads the same bytes as different types.
template <class T>
class [[gnu::may_alias]] Be {
 public:
  constexpr Be() : bits_(0) {}
  template <std::convertible_to<T> U>
  constexpr Be(const U& value) : bits_(Swapped<T>::Encode(static_cast<T>(value))) {}
  constexpr operator T() const { return Swapped<T>::Decode(bits_); }

  constexpr Be& operator+=(T value) { return *this = static_cast<T>(T(*this) + value); }
  constexpr Be& operator-=(T value) { return *this = static_cast<T>(T(*this) - value); }
  constexpr Be& operator*=(T value) { return *this = static_cast<T>(T(*this) * value); }
  constexpr Be& operator/=(T value) { return *this = static_cast<T>(T(*this) / value); }
  constexpr Be& operator|=(T value) { return *this = static_cast<T>(T(*this) | value); }
  constexpr Be& operator&=(T value) { return *this = static_cast<T>(T(*this) & value); }
  constexpr Be& operator^=(T value) { return *this = static_cast<T>(T(*this) ^ value); }
  constexpr Be& operator++() { return *this += T{1}; }
  constexpr Be& operator--() { return *this -= T{1}; }
  constexpr T operator++(int) {
    const T old = *this;
    *this += T{1};
    return old;
  }
  constexpr T operator--(int) {
    const T old = *this;
    *this -= T{1};
    return old;
  }

  template <class Stream>
  friend Stream& operator<<(Stream& out, Be value) {
    if constexpr (std::is_enum_v<T>)
      out << +static_cast<std::underlying_type_t<T>>(T(value));
    else
      out << +T(value);
    return out;
  }

 private:
  typename Swapped<T>::Bits bits_;
};

// A big-endian scalar at any place: in the bytes of files and network messages.
template <class T>
class [[gnu::packed, gnu::may_alias]] Packed {
 public:
  constexpr Packed() : bits_(0) {}
  constexpr Packed(T value) : bits_(Swapped<T>::Encode(value)) {}
  constexpr operator T() const { return Swapped<T>::Decode(bits_); }

 private:
  typename Swapped<T>::Bits bits_;
};

// Sleeps while the word holds the value, until WakeOnWord or the time is over (in milliseconds; -1
// for no limit). May also return early.
void WaitOnWord(const uint32_t* word, uint32_t value, int milliseconds = -1);
void WakeOnWord(const uint32_t* word, int threads = 1);

// A field that threads share without a lock, such as a reference count or a flag that another
// thread polls. Naturally aligned, and the class that holds it is too.
template <class T>
class Atomic {
  using Bits = typename Swapped<T>::Bits;

 public:
  constexpr Atomic(T value = {}) : bits_(Swapped<T>::Encode(value)) {}
  Atomic(const Atomic&) = delete;
  Atomic& operator=(const Atomic&) = delete;

  operator T() const { return Swapped<T>::Decode(__atomic_load_n(&bits_, __ATOMIC_ACQUIRE)); }
  void operator=(T value) { __atomic_store_n(&bits_, Swapped<T>::Encode(value), __ATOMIC_RELEASE); }

  T Exchange(T value) {
    return Swapped<T>::Decode(
        __atomic_exchange_n(&bits_, Swapped<T>::Encode(value), __ATOMIC_ACQ_REL));
  }
  // Stores the value if the old one is there.
  bool Replace(T old, T value) { return Swap(Swapped<T>::Encode(old), value); }

  // Replaces the value by change(value) and returns what is stored now.
  template <class Change>
  T Update(Change change) {
    for (;;) {
      const Bits old = __atomic_load_n(&bits_, __ATOMIC_RELAXED);
      const T value = change(Swapped<T>::Decode(old));
      if (old == Swapped<T>::Encode(value) || Swap(old, value)) return value;
    }
  }
  // Adds these bits, and returns the value before.
  T SetBits(T bits) {
    return Swapped<T>::Decode(
        __atomic_fetch_or(&bits_, Swapped<T>::Encode(bits), __ATOMIC_ACQ_REL));
  }
  T operator++() {
    return Update([](T value) { return static_cast<T>(value + 1); });
  }
  T operator--() {
    return Update([](T value) { return static_cast<T>(value - 1); });
  }

  // Sleeps until Wake, unless the value has already changed. May also return early.
  void Wait(T value, int milliseconds = -1) const requires(sizeof(T) == 4) {
    WaitOnWord(&bits_, Swapped<T>::Encode(value), milliseconds);
  }
  void Wake(int threads = 1) requires(sizeof(T) == 4) { WakeOnWord(&bits_, threads); }

 private:
  bool Swap(Bits old, T value) {
    return __atomic_compare_exchange_n(&bits_, &old, Swapped<T>::Encode(value), false,
                                       __ATOMIC_ACQ_REL, __ATOMIC_RELAXED);
  }

  alignas(sizeof(Bits)) Bits bits_;
};

// A 32-bit pointer into guest memory. Null is address 0.
template <class T>
class Ptr {
 public:
  constexpr Ptr() = default;
  constexpr Ptr(std::nullptr_t) {}
  Ptr(T* pointer) : address_(ToGuest(pointer)) {}
  operator T*() const { return get(); }
  T* operator->() const { return get(); }
  T* get() const { return static_cast<T*>(ToHost(address_)); }
  Address address() const { return address_; }

 private:
  Be<Address> address_;
};

}  // namespace guest

// Check the size of a class in guest memory and the place of a field.
#define GUEST_SIZE(type, size) static_assert(sizeof(type) == (size), #type " has another size")
#define GUEST_OFFSET(type, field, offset) \
  static_assert(offsetof(type, field) == (offset), #type "::" #field " lies elsewhere")
