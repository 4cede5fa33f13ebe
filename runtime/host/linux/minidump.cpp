#include <elf.h>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cstring>
#include <ctime>
#include <span>

#include "runtime/host/linux/exception.h"
#include "runtime/host/linux/memory_map.h"

// Writes a minidump: a header, a list of streams, and in each stream one kind of data. All of this
// runs in a signal handler, so it uses tables that exist already, and reads memory only through the
// system.
namespace kiv::host {
namespace {

constexpr int kMaxThreads = 256, kMaxModules = 256;
constexpr size_t kPageSize = 4096;
constexpr size_t kStackSize = 64 << 10;  // the part of each stack that is kept, from its top

enum StreamType : uint32_t {
  kThreads = 3,
  kModules = 4,
  kMemory = 5,
  kException = 6,
  kSystemInfo = 7,
  kMiscInfo = 15,
  kLinuxMaps = 0x47670009,
  kStreamCount = 7
};

struct [[gnu::packed]] Location {
  uint32_t size, place;  // in the file
};

struct [[gnu::packed]] Header {
  char magic[4] = {'M', 'D', 'M', 'P'};
  uint32_t version = 0xA793, stream_count = kStreamCount, directory = sizeof(Header);
  uint32_t checksum = 0, time;
  uint64_t flags = 0x40;  // has memory that the stacks point at
};

struct [[gnu::packed]] Stream {
  uint32_t type;
  Location location;
};

struct [[gnu::packed]] Memory {
  uint64_t start;
  Location bytes;
};

struct [[gnu::packed]] Thread {
  uint32_t id = 0, suspend_count = 0, priority_class = 0, priority = 0;
  uint64_t environment = 0;
  Memory stack = {};
  Location context = {};
};
static_assert(sizeof(Thread) == 48);

// The processor's state in a thread.
struct Context {
  static constexpr uint32_t kControl = 0x100001, kIntegers = 0x100002, kSegments = 0x100004,
                            kFloats = 0x100008;

  uint64_t unused_0[6];
  uint32_t flags, mxcsr;
  uint16_t cs, ds, es, fs, gs, ss;
  uint32_t eflags;
  uint64_t debug[6];
  uint64_t registers[17];  // in the order of kRegisters
  uint8_t floats[512];     // as the processor's FXSAVE stores them
  uint8_t unused_768[464];
};
static_assert(sizeof(Context) == 1232);
constexpr int kRegisters[] = {REG_RAX, REG_RCX, REG_RDX, REG_RBX, REG_RSP, REG_RBP,
                              REG_RSI, REG_RDI, REG_R8,  REG_R9,  REG_R10, REG_R11,
                              REG_R12, REG_R13, REG_R14, REG_R15, REG_RIP};
constexpr int kStackPointer = 4, kInstruction = 16;

struct [[gnu::packed]] ModuleRecord {
  uint64_t start = 0;
  uint32_t size = 0, checksum = 0, time = 0, name = 0;
  uint8_t version[52] = {};
  Location build_id = {}, unused_84 = {};
  uint64_t unused_92[2] = {};
};
static_assert(sizeof(ModuleRecord) == 108);

struct [[gnu::packed]] ExceptionRecord {
  uint32_t thread = 0, unused_4 = 0;
  uint32_t code = 0, flags = 0;
  uint64_t next = 0, address = 0;
  uint32_t parameter_count = 0, unused_36 = 0;
  uint64_t parameters[15] = {};
  Location context = {};
};
static_assert(sizeof(ExceptionRecord) == 168);

struct [[gnu::packed]] SystemRecord {
  uint16_t processor = 9;  // x86-64
  uint16_t level = 0, revision = 0;
  uint8_t processor_count = 0, product = 0;
  uint32_t version[3] = {};
  uint32_t platform = 0x8201;  // Linux
  uint32_t version_name = 0;
  uint16_t suites = 0, unused_30 = 0;
  uint8_t features[24] = {};
};
static_assert(sizeof(SystemRecord) == 56);

struct [[gnu::packed]] MiscRecord {
  uint32_t size = sizeof(MiscRecord), flags = 1;  // has the process's number
  uint32_t process;
  uint32_t times[3] = {};
};

// A thread of the process, and its state once it has stopped.
struct ThreadState {
  int id;
  std::atomic<bool> stopped;
  Context context;
};
constinit ThreadState threads[kMaxThreads] = {};
constinit int thread_count = 0;

// Addresses of the pages that are worth keeping, and what was kept.
constexpr size_t kMaxPages =
    kMaxThreads * (kStackSize / kPageSize) + kStackSize / sizeof(uint64_t) + std::size(kRegisters);
constinit uint64_t pages[kMaxPages] = {};
constinit size_t page_count = 0;
constinit Memory memory[kMaxPages] = {};
constinit uint32_t memory_count = 0;

void FillContext(const ucontext_t& from, Context& to) {
  const auto& value = from.uc_mcontext.gregs;
  to.flags = Context::kControl | Context::kIntegers | Context::kSegments;
  for (size_t i = 0; i < std::size(kRegisters); ++i) to.registers[i] = value[kRegisters[i]];
  to.eflags = value[REG_EFL];
  to.cs = value[REG_CSGSFS] & 0xFFFF;
  to.gs = value[REG_CSGSFS] >> 16 & 0xFFFF;
  to.fs = value[REG_CSGSFS] >> 32 & 0xFFFF;
  to.ss = value[REG_CSGSFS] >> 48 & 0xFFFF;
  if (const auto* floats = from.uc_mcontext.fpregs) {
    to.flags |= Context::kFloats;
    to.mxcsr = floats->mxcsr;
    std::memcpy(to.floats, floats, sizeof to.floats);
  }
}

// Runs on every other thread: leaves its state, and stands still until the process ends.
void OnStop(int, siginfo_t*, void* context) {
  const int self = gettid();
  for (ThreadState& thread : std::span(threads, thread_count)) {
    if (thread.id != self) continue;
    FillContext(*static_cast<ucontext_t*>(context), thread.context);
    thread.stopped = true;
  }
  for (;;) pause();
}

size_t ReadSmallFile(const char* path, char* text, size_t size) {
  const int file = open(path, O_RDONLY | O_CLOEXEC);
  const ssize_t length = file < 0 ? 0 : read(file, text, size - 1);
  if (file >= 0) close(file);
  text[std::max<ssize_t>(length, 0)] = 0;
  return std::max<ssize_t>(length, 0);
}

// The calling thread comes first, so that it is in the list even if there are too many.
void ListThreads() {
  struct Entry {
    uint64_t file;
    int64_t next;
    uint16_t size;
    uint8_t type;
    char name[];
  };
  const int folder = open("/proc/self/task", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  alignas(Entry) char entries[4096];
  threads[0].id = gettid();
  thread_count = 1;
  for (long size; (size = syscall(SYS_getdents64, folder, entries, sizeof entries)) > 0;) {
    for (long place = 0; place < size && thread_count < kMaxThreads;) {
      const auto* entry = reinterpret_cast<const Entry*>(entries + place);
      place += entry->size;
      int id = 0;
      std::from_chars(entry->name, entry->name + std::strlen(entry->name), id);
      if (id && id != threads[0].id) threads[thread_count++].id = id;
    }
  }
  close(folder);
}

void SleepMillisecond() {
  const timespec millisecond{0, 1'000'000};
  nanosleep(&millisecond, nullptr);
}

// Where a thread that takes no signals waits in the system: the file ends with its stack pointer
// and the place of the call. While the thread runs, the file says only that. An ended thread has
// none.
void FindWaitingThread(ThreadState& thread) {
  char path[64] = "/proc/self/task/", text[256];
  char* end = std::to_chars(path + std::strlen(path), path + 32, thread.id).ptr;
  std::strcpy(end, "/syscall");
  size_t length = ReadSmallFile(path, text, sizeof text);
  for (int i = 0; i < 200 && text[0] == 'r'; ++i) {
    SleepMillisecond();
    length = ReadSmallFile(path, text, sizeof text);
  }
  if (length == 0 || text[0] == 'r') return;
  const char* place = text + length;
  uint64_t values[2] = {};
  for (uint64_t& value : values) {
    while (place > text && *--place != 'x') {
    }
    std::from_chars(place + 1, text + length, value, 16);
  }
  thread.context.flags = Context::kControl;
  thread.context.registers[kInstruction] = values[0];
  thread.context.registers[kStackPointer] = values[1];
}

void StopOtherThreads() {
  const int signal = SIGRTMAX;
  struct sigaction action = {};
  action.sa_sigaction = OnStop;
  action.sa_flags = SA_SIGINFO | SA_ONSTACK;
  sigfillset(&action.sa_mask);
  sigaction(signal, &action, nullptr);
  const std::span others(threads + 1, thread_count - 1);
  for (const ThreadState& thread : others) syscall(SYS_tgkill, getpid(), thread.id, signal);
  const auto has_stopped = [](const ThreadState& thread) { return thread.stopped.load(); };
  for (int i = 0; i < 200 && !std::ranges::all_of(others, has_stopped); ++i) SleepMillisecond();
  for (ThreadState& thread : others) {
    if (!thread.stopped) FindWaitingThread(thread);
  }
}

void KeepPage(uint64_t address) { pages[page_count++] = address & ~(kPageSize - 1); }

// Chooses the top of each stack, and what the crashed thread's stack and registers point at.
void ChoosePages(const Context& crashed) {
  page_count = 0;
  for (const ThreadState& thread : std::span(threads, thread_count)) {
    for (size_t i = 0; i < kStackSize; i += kPageSize)
      KeepPage(thread.context.registers[kStackPointer] + i);
  }
  for (uint64_t value : crashed.registers) KeepPage(value);
  const uint64_t stack = crashed.registers[kStackPointer] & ~(kPageSize - 1);
  uint64_t values[kPageSize / sizeof(uint64_t)];
  for (uint64_t i = 0; i < kStackSize; i += kPageSize) {
    if (!ReadProcessMemory(stack + i, values, sizeof values)) continue;
    for (uint64_t value : values) KeepPage(value);
  }
  std::sort(pages, pages + page_count);
  page_count = std::unique(pages, pages + page_count) - pages;
}

class Dump {
 public:
  explicit Dump(Handle file) : file_(file) { WriteStart(); }

  Location Append(const void* bytes, size_t size) {
    const Location location{static_cast<uint32_t>(size), place_};
    complete_ &= WriteFile(file_, bytes, size);
    place_ += size;
    return location;
  }
  template <class T>
  Location Append(const T& record) {
    return Append(&record, sizeof record);
  }
  template <class T>
  Location AppendList(uint32_t count, const T* records) {
    const Location location = Append(count);
    return {location.size + Append(records, count * sizeof(T)).size, location.place};
  }

  void AddStream(StreamType type, Location location) {
    streams_[stream_count_++] = {type, location};
  }

  // Returns whether all of the dump was written.
  bool Finish() {
    complete_ &= lseek(file_, 0, SEEK_SET) == 0;
    WriteStart();
    return complete_;
  }

 private:
  void WriteStart() {
    Append(Header{.time = static_cast<uint32_t>(std::time(nullptr))});
    Append(streams_);
  }

  Handle file_;
  uint32_t place_ = 0;
  bool complete_ = true;
  Stream streams_[kStreamCount] = {};
  int stream_count_ = 0;
};

// Stores the chosen pages in which something could be written; the rest is in the program's files.
void AddMemory(Dump& dump) {
  memory_count = 0;
  MemoryMap map;
  size_t i = 0;
  for (MemoryMap::Entry entry; map.Next(entry);) {
    for (; i < page_count && pages[i] < entry.end; ++i) {
      char bytes[kPageSize];
      if (pages[i] < entry.start || !entry.writable ||
          !ReadProcessMemory(pages[i], bytes, kPageSize))
        continue;
      const Location location = dump.Append(bytes);
      Memory* last = memory_count ? &memory[memory_count - 1] : nullptr;
      if (last && last->start + last->bytes.size == pages[i])
        last->bytes.size += kPageSize;
      else
        memory[memory_count++] = {pages[i], location};
    }
  }
  dump.AddStream(kMemory, dump.AppendList(memory_count, memory));
}

// The stored part of a stack. When it's full, its pointer may lie in the guard below.
Memory FindStack(uint64_t pointer) {
  for (const Memory& part : std::span(memory, memory_count)) {
    const uint64_t start = std::max<uint64_t>(part.start, pointer),
                   end = part.start + part.bytes.size;
    if (start < end && start - pointer < kStackSize) {
      const auto skipped = static_cast<uint32_t>(start - part.start);
      return {start, {part.bytes.size - skipped, part.bytes.place + skipped}};
    }
  }
  return {};
}

// Returns where the state of the crashed thread lies.
Location AddThreads(Dump& dump) {
  static constinit Thread records[kMaxThreads] = {};
  uint32_t count = 0;
  for (const ThreadState& thread : std::span(threads, thread_count)) {
    if (!thread.context.flags) continue;  // it has ended meanwhile
    records[count++] = {.id = static_cast<uint32_t>(thread.id),
                        .stack = FindStack(thread.context.registers[kStackPointer]),
                        .context = dump.Append(thread.context)};
  }
  dump.AddStream(kThreads, dump.AppendList(count, records));
  return records[0].context;
}

// Texts are in UTF-16 with their length in front.
uint32_t AppendText(Dump& dump, const char* text) {
  static constinit char16_t units[kMaxPath] = {};
  size_t count = 0;
  while (*text && count + 2 < std::size(units)) {
    const auto first = static_cast<uint8_t>(*text++);
    const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    uint32_t character = more ? first & 0x3F >> more : first;
    for (int i = 0; i < more && *text; ++i) character = character << 6 | (*text++ & 0x3F);
    if (character >= 0x10000) {
      units[count++] = 0xD7C0 + (character >> 10);
      character = 0xDC00 | (character & 0x3FF);
    }
    units[count++] = character;
  }
  units[count] = 0;
  const auto size = static_cast<uint32_t>(count * sizeof(char16_t));
  const uint32_t place = dump.Append(size).place;
  dump.Append(units, size + sizeof(char16_t));
  return place;
}

// The number by which a debugger finds the right file and its symbols. The linker leaves it in a
// note, which the module's header leads to.
Location AppendBuildId(Dump& dump, uint64_t module) {
  Elf64_Ehdr header;
  if (!ReadProcessMemory(module, &header, sizeof header) ||
      std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0)
    return {};
  uint64_t base = module;  // what the addresses in the header count from
  for (int i = 0; i < header.e_phnum; ++i) {
    Elf64_Phdr part;
    if (!ReadProcessMemory(module + header.e_phoff + i * sizeof part, &part, sizeof part)) break;
    if (part.p_type == PT_LOAD && part.p_offset == 0) base = module - part.p_vaddr;
    if (part.p_type != PT_NOTE) continue;
    for (uint64_t place = 0; place < part.p_memsz;) {
      struct {
        Elf64_Nhdr note;
        char name[4];
        uint8_t id[20];
      } found;
      if (!ReadProcessMemory(base + part.p_vaddr + place, &found, sizeof found)) break;
      const auto& note = found.note;
      if (note.n_type == NT_GNU_BUILD_ID && note.n_namesz == 4 &&
          note.n_descsz <= sizeof found.id) {
        const Location mark = dump.Append("LEpB", 4);
        return {mark.size + dump.Append(found.id, note.n_descsz).size, mark.place};
      }
      place += sizeof note + ((note.n_namesz + 3) & ~3u) + ((note.n_descsz + 3) & ~3u);
    }
  }
  return {};
}

void AddModules(Dump& dump) {
  static constinit Module modules[kMaxModules] = {};
  static constinit ModuleRecord records[kMaxModules] = {};
  static constinit char path[kMaxPath] = {};
  const int count = K32EnumProcessModules(modules, kMaxModules);
  for (int i = 0; i < count; ++i) {
    ModuleInfo info;
    K32GetModuleInformation(modules[i], info);
    GetModuleFileNameA(modules[i], path, sizeof path);
    records[i] = {.start = info.start,
                  .size = static_cast<uint32_t>(info.size),
                  .name = AppendText(dump, path),
                  .build_id = AppendBuildId(dump, info.start)};
  }
  dump.AddStream(kModules, dump.AppendList(count, records));
}

void AddException(Dump& dump, const ExceptionPointers& exception, Location context) {
  // A debugger expects the reason in the terms of the system that the dump names.
  const siginfo_t& info = *exception.system->info;
  dump.AddStream(kException, dump.Append(ExceptionRecord{
                                 .thread = GetCurrentThreadId(),
                                 .code = static_cast<uint32_t>(info.si_signo),
                                 .flags = static_cast<uint32_t>(info.si_code),
                                 .address = exception.parameter_count ? exception.parameters[1]
                                                                      : exception.address,
                                 .context = context,
                             }));
}

// The list of all memory, as the system writes it.
void AddMaps(Dump& dump) {
  const int file = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
  Location location = dump.Append("", 0);
  char text[4096];
  for (ssize_t size; (size = read(file, text, sizeof text)) > 0;)
    location.size += dump.Append(text, size).size;
  close(file);
  dump.AddStream(kLinuxMaps, location);
}

}  // namespace

bool MiniDumpWriteDump(Handle file, const ExceptionPointers& exception) {
  ListThreads();
  StopOtherThreads();
  FillContext(*exception.system->context, threads[0].context);
  ChoosePages(threads[0].context);

  Dump dump(file);
  AddMemory(dump);
  AddException(dump, exception, AddThreads(dump));
  AddModules(dump);
  AddMaps(dump);
  dump.AddStream(kSystemInfo, dump.Append(SystemRecord{.version_name = AppendText(dump, "Linux")}));
  dump.AddStream(kMiscInfo, dump.Append(MiscRecord{.process = GetCurrentProcessId()}));
  return dump.Finish();
}

}  // namespace kiv::host
