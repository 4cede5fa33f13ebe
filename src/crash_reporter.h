#pragma once

#include <filesystem>

#include "runtime/host/host.h"

namespace tavrin {

// From now on a crash leaves a text report and a minidump, crash-DATE-TIME.txt and .dmp, in the
// folder: the executable's when none is given. Called at process start.
void InstallCrashHandler(std::filesystem::path folder = {});

// Writes both files for the first crash of the process. Pass it to SetUnhandledExceptionFilter
// again after libraries that may have set a filter of their own.
int CrashFilter(const kiv::host::ExceptionPointers& exception);

}  // namespace tavrin
