#pragma once

namespace console {

// What the console did when an invariant was broken. Here the log tells, and the game goes on.
[[gnu::cold]] void BreakIntoDebugger();

}  // namespace console
