#include "game/engine/game_file.h"

#include "game/engine/content_package.h"

namespace tavrin {
namespace {

Stream* ActiveStream(GameFile* file) {
  return file->in_memory ? static_cast<Stream*>(&file->memory) : &file->disk;
}

uint32_t GameFileTell(GameFile* file) { return ActiveStream(file)->Tell(); }
uint32_t GameFileGetSize(GameFile* file) { return ActiveStream(file)->GetSize(); }
uint32_t GameFileReadBytes(GameFile* file, void* to, uint32_t size) {
  return ActiveStream(file)->Read(to, size);
}
int32_t GameFileSeek(GameFile* file, int32_t offset, SeekOrigin origin) {
  return ActiveStream(file)->Seek(offset, origin);
}

void DropUnpacked(GameFile* file) {
  file->memory.SetBuffer(nullptr, 0);
  TrackedDelete(file->unpacked);
  file->unpacked = nullptr;
}

}  // namespace

GameFile::~GameFile() { DropUnpacked(this); }

bool GameFile::Open(const char* path) {
  if (!in_memory) disk.Close();
  MakePathKey(path, &key);
  const uint32_t size = GetIndexedFileSize(key.c_str());
  if (size < 2) {
    if (!disk.Open(key.c_str(), StreamMode::kRead)) return false;
    in_memory = false;
    return true;
  }
  DropUnpacked(this);
  unpacked = TrackedNew(size);
  if (!unpacked) return false;
  if (ReadIndexedFile(key.c_str(), unpacked, size) != 0) {
    DropUnpacked(this);
    return false;
  }
  memory.SetBuffer(unpacked, size);
  in_memory = true;
  return true;
}

void GameFile::Close() {
  if (!in_memory) disk.Close();
}

FileContent::FileContent(const char* path) {
  GameFile file;
  if (!file.Open(path)) {
    guest::LogError("%s can't be opened", path);
    return;
  }
  const uint32_t size = file.GetSize();
  data_ = static_cast<char*>(TrackedNew(size_t{size} + 1));
  if (!data_) return;
  size_ = file.Read(data_, size);
  data_[size_] = 0;
}

GUEST_ALIAS(0x82219018, GameFileInit, guest::Construct<GameFile>);
GUEST_ALIAS(0x822190E8, GameFileDestroy, guest::Destruct<GameFile>);
GUEST_ALIAS(0x822191B8, GameFileDelete, guest::Delete<GameFile>);
GUEST_ALIAS(0x82218EC0, GameFileOpen, GameFile::Open);
GUEST_ALIAS(0x82218E68, GameFileClose, GameFile::Close);
GUEST_ALIAS(0x82218E80, GameFileGetName, GameFile::name);
GUEST_FUNCTION(0x82218E88, GameFileGetSize);
GUEST_FUNCTION(0x82218FA0, GameFileReadBytes);
GUEST_FUNCTION(0x82218FD8, GameFileSeek);
GUEST_TABLE(GameFile, 0x8202FE8C, {kTell, Fn<GameFileTell>}, {kGetSize, Fn<GameFileGetSize>},
            {kRead, Fn<GameFileReadBytes>}, {kSeek, Fn<GameFileSeek>});

}  // namespace tavrin
