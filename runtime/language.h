#pragma once

#include <cstddef>

namespace kiv {

// The player's language, as its place among those of the console: from the setting "language", or
// else from the system, or else English.
size_t GetLanguage();

}  // namespace kiv
