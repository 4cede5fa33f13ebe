#include <SDL_messagebox.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <string>
#include <string_view>

#include "runtime/host/host.h"

namespace kiv::host {

// SDL makes the box as wide as the longest line.
void MessageBoxA(const char* text, const char* caption) {
  constexpr size_t kWidth = 80;
  std::string wrapped(text);
  size_t line = 0, space = 0;  // where the line begins, and its last space
  for (size_t i = 0; i < wrapped.size(); ++i) {
    if (wrapped[i] == '\n') line = i + 1;
    if (wrapped[i] == ' ') space = i;
    if (i - line < kWidth || i < line || space < line) continue;
    wrapped[space] = '\n';
    line = space + 1;
  }
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, caption, wrapped.c_str(), nullptr);
}

size_t GetModuleFileNameW(PathChar* path, size_t size) {
  const ssize_t length = readlink("/proc/self/exe", path, size);
  if (length <= 0) return 0;
  if (static_cast<size_t>(length) == size) {
    path[size - 1] = 0;
    return size;
  }
  path[length] = 0;
  return length;
}

void* LoadLibraryA(const char* name) {
  const std::string_view text(name);
  const size_t dash = text.rfind('-');
  const std::string file = fmt::format("lib{}.so.{}", text.substr(0, dash), text.substr(dash + 1));
  return dlopen(file.c_str(), RTLD_LAZY);
}
void* GetProcAddress(void* library, const char* name) { return dlsym(library, name); }

uint32_t GetCurrentThreadId() { return gettid(); }
uint32_t GetCurrentProcessId() { return getpid(); }

// Reports hold bytes of the program's memory, so they are for the player's eyes only.
Handle CreateFileW(const PathChar* path) {
  return open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
}

bool WriteFile(Handle file, const void* bytes, size_t size) {
  for (auto* place = static_cast<const char*>(bytes); size > 0;) {
    const ssize_t written = write(file, place, size);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    place += written;
    size -= written;
  }
  return true;
}

bool FlushFileBuffers(Handle file) { return fsync(file) == 0; }
void CloseHandle(Handle file) { close(file); }

void OutputDebugStringA(const char* text) { WriteFile(STDERR_FILENO, text, std::strlen(text)); }

}  // namespace kiv::host
