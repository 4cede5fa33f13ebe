#pragma once

#include <source_location>

namespace console {

// What the console did when an invariant was broken. Here the game goes on, and the log says where
// that was.
[[gnu::cold]] void BreakIntoDebugger(std::source_location place = std::source_location::current());

}  // namespace console
