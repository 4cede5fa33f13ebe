#pragma once

#include <cstring>

#include "game/core/title.h"
#include "game/core/tracked_memory.h"
#include "guest/function.h"

namespace tavrin {

// Frees everything that the title's globals own, after its main function. The title can be started
// again then: zeroed memory is the empty state of them all.
void ReleaseGlobals();

// One step of that. Objects of this class are made before main.
class ReleaseStep {
 public:
  explicit ReleaseStep(void (*release)());

 private:
  friend void ReleaseGlobals();

  void (*const release_)();
  const ReleaseStep* const next_;
};

template <class T>
void ResetGlobal(title::Global<T> global, size_t count = 1) {
  for (size_t i = 0; i < count; ++i) global[i].~T();
  std::memset(static_cast<void*>(global.get()), 0, count * sizeof(T));
}

// The same for a pointer to something that was made with TrackedNew.
template <class T>
void DeleteGlobal(title::Global<guest::Ptr<T>> global) {
  if (T* const object = *global) {
    object->~T();
    TrackedDelete(object);
    *global = nullptr;
  }
}

}  // namespace tavrin

// Each global that owns memory has a line at the end of its source file:
//   RELEASE_AT_END(ResetGlobal(kCache));
#define RELEASE_AT_END(...) \
  static const ::tavrin::ReleaseStep GUEST_JOIN(release_step_, __COUNTER__)([] { __VA_ARGS__; })
