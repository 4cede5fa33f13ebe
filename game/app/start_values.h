#pragma once

namespace tavrin {

// Gives the title's globals their start values, unless those are zero or come with the title's
// image. Runs before the main function.
void SetStartValues();

}  // namespace tavrin
