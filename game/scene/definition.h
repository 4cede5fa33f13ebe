#pragma once

namespace tavrin {

// Tells which class the definitions of each folder are of.
void RegisterDefinitionTypes();

}  // namespace tavrin
