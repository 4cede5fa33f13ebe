#pragma once

#include <string>

namespace tests {

// Data for the game's decompressor: frames of up to 32 KiB, which aren't made smaller.
std::string PackFrames(const std::string& bytes);

// A file as it lies in a package, which is nothing but files one after another.
std::string PackageFile(const std::string& name, const std::string& bytes);

}  // namespace tests
