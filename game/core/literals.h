#pragma once

namespace tavrin {

// Numbers that can't be any other, such as 0, 1 or a half turn, are written out in the code. This
// compares them with the title's image, logs those that differ and returns how many do.
int CheckLiterals();

}  // namespace tavrin
