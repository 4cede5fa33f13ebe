#pragma once

#include <functional>

namespace tests {

// Runs a function again and again in a process of its own, with 0, 1, 2 and so on, and kills that
// at any moment after the first call is done. The function answers false when it fails.
void RunAndKill(const std::function<bool(int)>& function);

}  // namespace tests
