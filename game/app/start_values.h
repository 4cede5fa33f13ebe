#pragma once

namespace tavrin {

// Gives the title's globals the values that they start with, as far as these aren't zero and don't
// lie in the title's image. Before the main function.
void SetStartValues();

}  // namespace tavrin
