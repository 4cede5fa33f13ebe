#pragma once

#include <string>

namespace tests {

// Maps guest memory, loads the sample title and gives the game's globals their start values.
void LoadTitle();
// Restores its data as it was when it was loaded.
void ResetTitle();

// The sample title's files: default.xex and the data folder. Tests only read there. New files come
// from tests/title/data and tests/title/maker.
std::string TitleFolder();

std::string ReadTitleFile(const std::string& name);

// A file of tests/data.
std::string ReadData(const std::string& name);

}  // namespace tests
