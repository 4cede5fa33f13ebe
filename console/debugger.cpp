#include "console/debugger.h"

#include "guest/function.h"

namespace console {
namespace {

void BreakByAddress() { BreakIntoDebugger(); }

}  // namespace

void BreakIntoDebugger(std::source_location place) {
  guest::LogError("%s:%u: broken invariant in %s; a debugger would stop here", place.file_name(),
                  static_cast<unsigned>(place.line()), place.function_name());
  guest::Trap(0);
}

GUEST_ALIAS(0x8216DB50, BreakIntoDebugger, BreakByAddress);

}  // namespace console
