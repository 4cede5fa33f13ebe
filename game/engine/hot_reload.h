#pragma once

#include "console/time.h"

namespace tavrin {

// Whether a file was written since the last call, which left its time there. False at first.
bool WasWrittenSince(const char* path, console::FileTime* last_call);

// Loads again what has changed on disk since the last call. For developers.
void PollResourceFiles();
// Writes the names of all resources that come from files, a line for each.
void WriteLoadedResourceList(const char* path);

}  // namespace tavrin
