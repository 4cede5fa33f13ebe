#include "runtime/host/linux/memory_map.h"

#include <fcntl.h>
#include <sys/uio.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstring>

namespace kiv::host {

struct LoadedModule {
  uint64_t start, end;
  char path[kMaxPath];
};

namespace {

constexpr int kMaxModules = 256;
constinit LoadedModule modules[kMaxModules]{};

}  // namespace

MemoryMap::MemoryMap() : file_(open("/proc/self/maps", O_RDONLY | O_CLOEXEC)) {}
MemoryMap::~MemoryMap() {
  if (file_ >= 0) close(file_);
}

// A line: 7f0012340000-7f0012345000 r-xp 00026000 fe:01 1234   /usr/lib/libname.so
bool MemoryMap::Next(Entry& entry) {
  char* end;
  while (!(end = static_cast<char*>(std::memchr(buffer_ + used_, '\n', filled_ - used_)))) {
    std::memmove(buffer_, buffer_ + used_, filled_ -= used_);
    used_ = 0;
    const ssize_t size = read(file_, buffer_ + filled_, sizeof buffer_ - filled_);
    if (size <= 0) return false;
    filled_ += size;
  }
  *end = 0;
  const char* place = buffer_ + used_;
  used_ = end + 1 - buffer_;
  place = std::from_chars(place, end, entry.start, 16).ptr + 1;
  place = std::from_chars(place, end, entry.end, 16).ptr + 1;
  if (end - place < 4) return false;
  entry.readable = place[0] == 'r';
  entry.writable = place[1] == 'w';
  entry.executable = place[2] == 'x';
  entry.path = std::find_if(place, static_cast<const char*>(end),
                            [](char character) { return character == '/' || character == '['; });
  return true;
}

bool VirtualQuery(uint64_t address, MemoryRegion& region) {
  MemoryMap map;
  region = {0, 0, false};
  for (MemoryMap::Entry entry; map.Next(entry);) {
    if (address < entry.start) {
      region.end = entry.start;
      return true;
    }
    region = {entry.start, entry.end, entry.readable};
    if (address < entry.end) return true;
    region = {entry.end, 0, false};
  }
  return false;
}

bool ReadProcessMemory(uint64_t address, void* bytes, size_t size) {
  const iovec to{bytes, size}, from{reinterpret_cast<void*>(address), size};
  return process_vm_readv(getpid(), &to, 1, &from, 1, 0) == static_cast<ssize_t>(size);
}

// A file counts as a module when code in it may run.
int K32EnumProcessModules(Module* out, int count) {
  MemoryMap map;
  int filled = 0;
  LoadedModule* module = nullptr;
  bool has_code = false;
  for (MemoryMap::Entry entry; map.Next(entry);) {
    if (module && std::strcmp(entry.path, module->path) == 0) {
      module->end = entry.end;
    } else {
      if (module && has_code) ++filled;
      module = nullptr;
      has_code = false;
      if (filled == std::min(count, kMaxModules)) break;
      if (entry.path[0] != '/' && std::strcmp(entry.path, "[vdso]") != 0) continue;
      module = &modules[filled];
      module->start = entry.start;
      module->end = entry.end;
      std::strncpy(module->path, entry.path, kMaxPath - 1);
    }
    has_code |= entry.executable;
  }
  if (module && has_code) ++filled;
  for (int i = 0; i < filled; ++i) out[i] = &modules[i];
  return filled;
}

bool K32GetModuleInformation(Module module, ModuleInfo& info) {
  info = {module->start, module->end - module->start};
  return true;
}

size_t GetModuleFileNameA(Module module, char* path, size_t size) {
  const size_t length = std::min(std::strlen(module->path), size - 1);
  std::memcpy(path, module->path, length);
  path[length] = 0;
  return length;
}

}  // namespace kiv::host
