#pragma once

namespace tavrin {

// Numbers that their use fixes, such as 0, 1 or a half turn, are written as such in the code. This
// compares them with the ones in the title's image, logs each that differs and counts them.
int CheckLiterals();

}  // namespace tavrin
