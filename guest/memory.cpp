#include "guest/memory.h"

#include <utility>

#include "guest/function.h"
#include "guest/system.h"

namespace guest {

void MapMemory() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  MapRanges();
  EnterFunctions();
}

}  // namespace guest
