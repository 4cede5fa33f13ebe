// The names of this folder are those of Windows, whose own calls are told apart by "::".
#include <windows.h>

#include <cstring>

#include "runtime/host/host.h"

namespace kiv::host {
namespace {

HANDLE ToSystem(Handle file) { return reinterpret_cast<HANDLE>(file); }

}  // namespace

// A process that runs unattended has set this error mode, or inherited it.
void MessageBoxA(const char* text, const char* caption) {
  if (GetErrorMode() & SEM_FAILCRITICALERRORS) return;
  ::MessageBoxA(nullptr, text, caption, MB_OK | MB_ICONERROR);
}

size_t GetModuleFileNameW(PathChar* path, size_t size) {
  return ::GetModuleFileNameW(nullptr, path, static_cast<DWORD>(size));
}

void* LoadLibraryA(const char* name) { return ::LoadLibraryA(name); }
void* GetProcAddress(void* library, const char* name) {
  return reinterpret_cast<void*>(::GetProcAddress(static_cast<HMODULE>(library), name));
}

uint32_t GetCurrentThreadId() { return ::GetCurrentThreadId(); }
uint32_t GetCurrentProcessId() { return ::GetCurrentProcessId(); }

LocalTime GetLocalTime() {
  SYSTEMTIME time;
  ::GetLocalTime(&time);
  return {time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute, time.wSecond};
}

Handle CreateFileW(const PathChar* path) {
  return reinterpret_cast<Handle>(::CreateFileW(path, GENERIC_WRITE, FILE_SHARE_READ, nullptr,
                                                CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr));
}
bool WriteFile(Handle file, const void* bytes, size_t size) {
  DWORD written;
  return ::WriteFile(ToSystem(file), bytes, static_cast<DWORD>(size), &written, nullptr) &&
         written == size;
}
bool FlushFileBuffers(Handle file) { return ::FlushFileBuffers(ToSystem(file)); }
void CloseHandle(Handle file) { ::CloseHandle(ToSystem(file)); }

void OutputDebugStringA(const char* text) {
  ::OutputDebugStringA(text);
  WriteFile(reinterpret_cast<Handle>(GetStdHandle(STD_ERROR_HANDLE)), text, std::strlen(text));
}

}  // namespace kiv::host
