#include "console/debugger.h"

#include "guest/function.h"

namespace console {

void BreakIntoDebugger() {
  guest::LogError("broken invariant: a debugger would stop here");
  guest::Trap(0);
}

GUEST_FUNCTION(0x8216DB50, BreakIntoDebugger);

}  // namespace console
