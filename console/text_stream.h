#pragma once

#include "console/format.h"
#include "console/handle.h"

// The C library's files, for text that is written piece by piece. Paths are those of
// console/file.h. Calls for stream 0, or for one that is closed, do nothing.
namespace console {

Handle OpenTextStream(const char* path, const char* mode);  // fopen; 0 when it can't
void CloseTextStream(Handle stream);                        // fclose

void SeekTextStream(Handle stream, uint32_t offset);                   // fseek from the start
uint32_t TellTextStream(Handle stream);                                // ftell
uint32_t ReadTextStream(Handle stream, void* buffer, uint32_t count);  // fread

// fprintf
void PrintListTo(Handle stream, const char* format, const FormatArgument* arguments, size_t count);
template <class... A>
void PrintTo(Handle stream, const char* format, const A&... arguments) {
  const FormatArgument list[] = {arguments..., 0};
  PrintListTo(stream, format, list, sizeof...(A));
}

}  // namespace console
