#include "src/crash_reporter.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <span>
#include <string_view>

#include "runtime/folders.h"

// Everything here but InstallCrashHandler runs while the process is failing, perhaps inside the
// allocator: nothing takes memory or a lock. Writing numbers and plain texts into a buffer with fmt
// is safe here.
namespace tavrin {
namespace {

namespace host = kiv::host;

constexpr int kMaxModules = 256, kMaxStackLines = 160, kMaxStackBytes = 65536;
constexpr char kSeparator = std::filesystem::path::preferred_separator;

struct LoadedModule {
  uint64_t start, end;
  char name[64];
};

constinit host::PathChar crash_folder[host::kMaxPath] = {};  // ends with a separator
constinit size_t crash_folder_length = 0;
constinit std::atomic<int> crashed{0};
constinit host::Handle report = host::kInvalidHandle;
constinit LoadedModule module_table[kMaxModules] = {};
constinit size_t module_count = 0;

// One line of the report.
template <class... T>
void CrashLog(fmt::format_string<T...> format, T&&... arguments) {
  char line[1024];
  char* const end =
      fmt::vformat_to_n(line, sizeof line - 1, format, fmt::make_format_args(arguments...)).out;
  *end = 0;
  if (report != host::kInvalidHandle) host::WriteFile(report, line, end - line);
  host::OutputDebugStringA(line);
}

// Both files share the time of the crash, and differ in the extension.
host::Handle CreateReportFile(const host::LocalTime& time, const char* extension) {
  char name[64];
  char* const name_end =
      fmt::format_to_n(name, sizeof name, "crash-{:04}{:02}{:02}-{:02}{:02}{:02}{}", time.year,
                       time.month, time.day, time.hour, time.minute, time.second, extension)
          .out;
  host::PathChar path[host::kMaxPath + sizeof name];
  host::PathChar* const end =
      std::copy(name, name_end, std::copy_n(crash_folder, crash_folder_length, path));
  *end = 0;
  return host::CreateFileW(path);
}

void FillModuleTable() {
  host::Module modules[kMaxModules];
  const int count = host::K32EnumProcessModules(modules, kMaxModules);
  for (host::Module module : std::span(modules, count)) {
    host::ModuleInfo info;
    if (!host::K32GetModuleInformation(module, info)) continue;
    char path[host::kMaxPath];
    const size_t length = host::GetModuleFileNameA(module, path, sizeof path);
    const std::string_view name(path, length);
    LoadedModule& row = module_table[module_count++];
    row = {info.start, info.start + info.size, {}};
    name.substr(name.rfind(kSeparator) + 1).copy(row.name, sizeof row.name - 1);
  }
}

const LoadedModule* FindModule(uint64_t address) {
  for (const LoadedModule& module : std::span(module_table, module_count)) {
    if (address >= module.start && address < module.end) return &module;
  }
  return nullptr;
}

void LogAddress(const char* label, uint64_t address) {
  if (const LoadedModule* module = FindModule(address)) {
    CrashLog("{} {:016X}  {}+0x{:X}\r\n", label, address, module->name, address - module->start);
  } else {
    CrashLog("{} {:016X}\r\n", label, address);
  }
}

void LogRegisters(const host::Registers& r) {
  CrashLog("\r\nRAX {:016X} RBX {:016X} RCX {:016X} RDX {:016X}\r\n", r.rax, r.rbx, r.rcx, r.rdx);
  CrashLog("RSI {:016X} RDI {:016X} RBP {:016X} RSP {:016X}\r\n", r.rsi, r.rdi, r.rbp, r.rsp);
  CrashLog("R8  {:016X} R9  {:016X} R10 {:016X} R11 {:016X}\r\n", r.r8, r.r9, r.r10, r.r11);
  CrashLog("R12 {:016X} R13 {:016X} R14 {:016X} R15 {:016X}\r\n", r.r12, r.r13, r.r14, r.r15);
  CrashLog("RIP {:016X}\r\n", r.rip);
}

// Most of these values are return addresses, so they show which function called which.
void LogStack(uint64_t stack) {
  CrashLog("\r\nStack values pointing into modules (RSP upward):\r\n");
  uint64_t limit = stack + kMaxStackBytes, start = stack;
  host::MemoryRegion region = {};
  // When the stack is full, its pointer may have left it and lie in the guard below.
  while (host::VirtualQuery(start, region) && !region.readable && region.end < limit)
    start += (region.end - start + 7) / 8 * 8;
  if (region.end > start) limit = std::min(limit, region.end);

  int lines = 0;
  for (uint64_t place = start; place + sizeof(uint64_t) <= limit && lines < kMaxStackLines;
       place += sizeof(uint64_t)) {
    uint64_t value;
    if (!host::ReadProcessMemory(place, &value, sizeof value)) return;
    if (!FindModule(value)) continue;
    char label[32];
    *fmt::format_to_n(label, sizeof label - 1, "  [rsp+{:05X}]", place - stack).out = 0;
    LogAddress(label, value);
    ++lines;
  }
}

}  // namespace

void InstallCrashHandler(std::filesystem::path folder) {
  if (folder.empty()) folder = kiv::filesystem::GetExecutableFolder();
  folder /= "";  // ends with a separator
  const auto& name = folder.native();
  crash_folder_length = name.size() < std::size(crash_folder) ? name.size() : 0;
  std::copy_n(name.begin(), crash_folder_length, crash_folder);
  host::SetUnhandledExceptionFilter(CrashFilter);
}

int CrashFilter(const host::ExceptionPointers& exception) {
  if (crashed.exchange(1)) return 0;
  const host::LocalTime time = host::GetLocalTime();
  report = CreateReportFile(time, ".txt");
  FillModuleTable();

  CrashLog("Unhandled exception 0x{:08X} (thread {})\r\n", static_cast<uint32_t>(exception.code),
           host::GetCurrentThreadId());
  LogAddress("  at  ", exception.address);
  if (exception.code == host::ExceptionCode::kAccessViolation && exception.parameter_count > 1) {
    const uint64_t access = exception.parameters[0];
    CrashLog("  access violation: {} of {:016X}\r\n",
             access == 0   ? "read"
             : access == 1 ? "write"
                           : "execute",
             exception.parameters[1]);
  }
  LogRegisters(exception.registers);
  LogStack(exception.registers.rsp);
  CrashLog("\r\nModules:\r\n");
  for (const LoadedModule& module : std::span(module_table, module_count))
    CrashLog("  {:016X}-{:016X} {}\r\n", module.start, module.end, module.name);

  if (const host::Handle dump = CreateReportFile(time, ".dmp"); dump != host::kInvalidHandle) {
    const bool written = host::MiniDumpWriteDump(dump, exception);
    host::CloseHandle(dump);
    CrashLog("\r\nMinidump: {}\r\n", written ? "written" : "FAILED");
  }
  if (report != host::kInvalidHandle) {
    host::FlushFileBuffers(report);
    host::CloseHandle(report);
  }
  return 0;
}

}  // namespace tavrin
