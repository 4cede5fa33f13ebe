#pragma once

namespace tavrin {

// Loads the texture, material and effect that others fall back to, and keeps them. After the device
// was made.
void CreateGraphicsDefaults();

}  // namespace tavrin
