#pragma once

namespace kiv {

// The program's version, such as "1.0". It comes from CMakeLists.txt.
extern const char kVersion[];

}  // namespace kiv
