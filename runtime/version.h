#pragma once

namespace kiv {

// Of the program, as in "1.0". CMakeLists.txt has it.
extern const char kVersion[];

}  // namespace kiv
