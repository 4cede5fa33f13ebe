#include "game/engine/disk_file.h"

#include "console/text_stream.h"
#include "game/engine/content_package.h"

namespace tavrin {
namespace {

bool IsOpen(const DiskFile* file) { return file->handle != console::kInvalidHandle; }

uint32_t DiskFileTell(DiskFile* file) {
  if (!IsOpen(file)) return 0;
  return static_cast<uint32_t>(console::SeekFile(file->handle, 0, console::SeekFrom::kCurrent));
}
uint32_t DiskFileGetSize(DiskFile* file) {
  return IsOpen(file) ? static_cast<uint32_t>(console::QueryFileSize(file->handle)) : 0;
}
StreamMode DiskFileGetMode(DiskFile* file) { return file->mode; }

uint32_t DiskFileRead(DiskFile* file, void* to, uint32_t count) {
  uint32_t moved = 0;
  if (IsOpen(file)) console::ReadFileData(file->handle, to, count, &moved);
  return moved;
}
uint32_t DiskFileWrite(DiskFile* file, const void* from, uint32_t count) {
  uint32_t moved = 0;
  if (IsOpen(file)) console::WriteFileData(file->handle, from, count, &moved);
  return moved;
}

int32_t DiskFileSeek(DiskFile* file, int32_t offset, SeekOrigin origin) {
  if (!IsOpen(file)) return -1;
  const auto from = origin == SeekOrigin::kStart ? console::SeekFrom::kBegin
                    : origin == SeekOrigin::kEnd ? console::SeekFrom::kEnd
                                                 : console::SeekFrom::kCurrent;
  return static_cast<int32_t>(console::SeekFile(file->handle, offset, from));
}

}  // namespace

bool DiskFile::Open(const char* to_open, StreamMode to_mode) {
  Close();
  path = to_open;
  mode = to_mode;
  PathBuffer full;
  ResolveGamePath(&full, path.c_str());
  if (path != to_open ||
      !std::string_view(full).ends_with(path)) {  // a cut name would be another file's
    guest::LogError("%s has too long a path", to_open);
    return false;
  }
  handle = console::OpenOrCreateFile(full.c_str(), to_mode == StreamMode::kRead
                                                       ? console::FileMode::kRead
                                                       : console::FileMode::kWrite);
  if (!IsOpen(this)) return false;
  Seek(0, SeekOrigin::kStart);
  return true;
}

void DiskFile::Close() {
  if (IsOpen(this)) console::CloseSystemHandle(handle);
  handle = console::kInvalidHandle;
  if (text_stream) console::CloseTextStream(text_stream);
  text_stream = 0u;
}

void DiskFile::AttachStream(console::Handle stream) {
  Close();
  text_stream = stream;
}

GUEST_ALIAS(0x8221EA48, DiskFileInit, guest::Construct<DiskFile>);
GUEST_ALIAS(0x8221EDA0, DiskFileDestroy, guest::Destruct<DiskFile>);
GUEST_ALIAS(0x8221EE18, DiskFileDelete, guest::Delete<DiskFile>);
GUEST_ALIAS(0x8221EB20, DiskFileOpen, DiskFile::Open);
GUEST_ALIAS(0x8221EA70, DiskFileClose, DiskFile::Close);
GUEST_ALIAS(0x8221ED30, DiskFileAttachStream, DiskFile::AttachStream);
GUEST_FUNCTION(0x8221EAD8, DiskFileTell);
GUEST_FUNCTION(0x8221EB00, DiskFileGetSize);
GUEST_FUNCTION(0x8221ED28, DiskFileGetMode);
GUEST_FUNCTION(0x8221EC40, DiskFileRead);
GUEST_FUNCTION(0x8221EC88, DiskFileWrite);
GUEST_FUNCTION(0x8221ECD0, DiskFileSeek);
GUEST_TABLE(DiskFile, 0x820308D4, {kTell, Fn<DiskFileTell>}, {kGetSize, Fn<DiskFileGetSize>},
            {kGetMode, Fn<DiskFileGetMode>}, {kRead, Fn<DiskFileRead>}, {kWrite, Fn<DiskFileWrite>},
            {kSeek, Fn<DiskFileSeek>});

}  // namespace tavrin
