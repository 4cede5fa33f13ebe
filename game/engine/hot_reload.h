#pragma once

namespace tavrin {

// Loads again what has changed on disk since the last call. For developers.
void PollResourceFiles();
// Writes the names of all resources that come from files, a line for each.
void WriteLoadedResourceList(const char* path);

}  // namespace tavrin
