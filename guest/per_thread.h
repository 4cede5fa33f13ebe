#pragma once

#include <cstddef>
#include <cstdint>

#ifdef _WIN32
// The system gives each thread a copy of the sections .tls, which begin here, and lists them by the
// number of the program or library that they belong to.
#define GUEST_PER_THREAD [[gnu::section(".tls$T")]]
extern "C" char _tls_start;
extern "C" uint32_t _tls_index;
#else
#define GUEST_PER_THREAD thread_local
#endif

namespace guest {

// A value that each thread has for itself, where thread_local would be too slow: on Windows, g++
// turns each use into a call.
//   GUEST_PER_THREAD constinit PerThread<int> depth{0};
//   ++*depth;
template <class T>
class PerThread {
 public:
  constexpr explicit PerThread(const T& first) : value_(first) {}

  T& operator*() {
#ifdef _WIN32
    char* const* copies;
    asm("movq %%gs:0x58, %0" : "=r"(copies));
    const ptrdiff_t place = reinterpret_cast<char*>(&value_) - &_tls_start;
    return *reinterpret_cast<T*>(copies[_tls_index] + place);
#else
    return value_;
#endif
  }

 private:
  T value_;
};

}  // namespace guest
