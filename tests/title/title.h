#pragma once

namespace tests {

// Maps guest memory and loads the sample title.
void LoadTitle();
// Puts its data back as it was loaded.
void ResetTitle();

}  // namespace tests
