#pragma once

#include "console/file.h"
#include "game/engine/path_buffer.h"
#include "game/engine/stream.h"

namespace tavrin {

// A file on disk as a stream.
struct DiskFile : Extends<DiskFile, Stream> {
  ~DiskFile() { Close(); }

  // Closes what was open. A path without a device is looked for in the content packages and then in
  // the game's folder. A file opened for writing keeps the bytes that aren't written over.
  bool Open(const char* path, StreamMode mode);
  void Close();
  // Owns an open text file from now on, and closes what was open.
  void AttachStream(console::Handle stream);

  Be<console::Handle> handle = console::kInvalidHandle;
  Be<console::Handle> text_stream;  // +8: a text file that it owns instead, or 0
  PathBuffer path;
  Be<StreamMode> mode;  // +272
};
GUEST_SIZE(DiskFile, 276);

}  // namespace tavrin
