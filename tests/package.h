#pragma once

#include <string>

namespace tests {

// What the game's decompressor reads: frames of up to 32 KiB. Nothing is made smaller.
std::string PackFrames(const std::string& bytes);

// A file as it lies in a package. A package is one after another.
std::string PackageFile(const std::string& name, const std::string& bytes);

}  // namespace tests
