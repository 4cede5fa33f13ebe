#include "src/crash_reporter.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <fstream>
#include <latch>
#include <regex>
#include <sstream>
#include <thread>

#include "guest/thread.h"
#include "tests/folder.h"
#include "tests/system.h"

namespace tavrin {
namespace {

namespace fs = std::filesystem;

// A place where no memory is.
int* volatile nowhere = static_cast<int*>(guest::ToHost(0x1230));

void WriteNowhere() { *nowhere = 1; }

// The dump keeps what the stack points at.
[[gnu::noinline]] void CrashWithANote() {
  std::string note = "a note on the heap ";
  note += note;
  asm volatile("" : : "r"(&note) : "memory");
  *nowhere = 1;
}

[[gnu::noinline]] int FillStack(int depth) {
  volatile char frame[600];
  frame[depth % sizeof frame] = 1;
  return depth < 0 ? 0 : FillStack(depth + 1) + frame[0];
}

void OnHostThread(void (*body)()) { std::thread(body).join(); }

void CrashOnManyThreads() {
  std::latch all(8);
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) {
    threads.emplace_back([&] {
      all.arrive_and_wait();
      *nowhere = 1;
    });
  }
  for (std::thread& thread : threads) thread.join();
}

struct Crash {
  const char* name;
  void (*run)();
  int end;
  const char* first_lines;
};

void PrintTo(const Crash& crash, std::ostream* out) { *out << crash.name; }

struct CrashReporter : testing::TestWithParam<Crash> {
  CrashReporter() { folder.Share(); }

  std::string Read(const char* extension) {
    std::ostringstream text;
    int files = 0;
    for (const auto& file : fs::directory_iterator(folder.path)) {
      if (file.path().extension() != extension) continue;
      text << std::ifstream(file.path(), std::ios::binary).rdbuf();
      ++files;
    }
    EXPECT_EQ(files, 1) << extension;
    return text.str();
  }

  tests::TemporaryFolder folder;
};

// Looks into a minidump as a debugger does.
struct Dump {
  std::string bytes;

  template <class T>
  T At(size_t place) const {
    T value{};
    if (place + sizeof value <= bytes.size()) std::memcpy(&value, &bytes[place], sizeof value);
    return value;
  }
  // Where a stream lies, by its number.
  uint32_t Stream(uint32_t type) const {
    for (uint32_t i = 0; i < At<uint32_t>(8); ++i) {
      const uint32_t entry = At<uint32_t>(12) + i * 12;
      if (At<uint32_t>(entry) == type) return At<uint32_t>(entry + 8);
    }
    ADD_FAILURE() << "no stream " << type;
    return 0;
  }
  // The stored value at an address of the process.
  uint64_t Memory(uint64_t address) const {
    const uint32_t list = Stream(5);
    for (uint32_t i = 0; i < At<uint32_t>(list); ++i) {
      const uint32_t entry = list + 4 + i * 16;
      const uint64_t offset = address - At<uint64_t>(entry);
      if (offset < At<uint32_t>(entry + 8)) return At<uint64_t>(At<uint32_t>(entry + 12) + offset);
    }
    ADD_FAILURE() << "nothing is stored of " << std::hex << address;
    return 0;
  }
};

uint64_t Hex(const std::string& text, const char* before) {
  std::smatch match;
  EXPECT_TRUE(std::regex_search(text, match, std::regex(before + std::string("([0-9A-F]+)"))));
  return std::stoull("0" + match.str(1), nullptr, 16);
}

TEST_P(CrashReporter, LeavesAReportAndAMinidump) {
  const auto crash = [&] {
    InstallCrashHandler(folder.path);
    GetParam().run();
  };
  EXPECT_EXIT(crash(), tests::EndedBy(GetParam().end), "Unhandled exception");

  const std::string text = Read(".txt");
  EXPECT_TRUE(std::regex_search(text, std::regex(GetParam().first_lines))) << text;
  EXPECT_TRUE(
      std::regex_search(text, std::regex("  \\[rsp\\+[0-9A-F]{5,}\\] [0-9A-F]{16}  .+\\+0x")))
      << text;
  EXPECT_NE(text.find("\r\n\r\nModules:\r\n"), std::string::npos);
  EXPECT_TRUE(text.ends_with("\r\n\r\nMinidump: written\r\n")) << text;

  const Dump dump{Read(".dmp")};
  const uint32_t exception = dump.Stream(6), threads = dump.Stream(3);
  std::smatch thread;
  ASSERT_TRUE(std::regex_search(text, thread, std::regex("\\(thread (\\d+)\\)")));
  EXPECT_EQ(dump.At<uint32_t>(exception), std::stoul(thread[1]));
  EXPECT_EQ(dump.At<int32_t>(exception + 8), GetParam().end);
  const uint32_t context = dump.At<uint32_t>(exception + 164);
  EXPECT_EQ(dump.At<uint64_t>(context + 0x98), Hex(text, "RSP "));
  EXPECT_EQ(dump.At<uint64_t>(context + 0xF8), Hex(text, "RIP "));

  // Each thread has a place in the program and a stack.
  const uint32_t count = dump.At<uint32_t>(threads);
  EXPECT_GE(count, 2);
  for (uint32_t i = 0; i < count; ++i) {
    const uint32_t entry = threads + 4 + i * 48, registers = dump.At<uint32_t>(entry + 44);
    EXPECT_NE(dump.At<uint64_t>(registers + 0xF8), 0);
    EXPECT_GT(dump.At<uint32_t>(entry + 32), 0);
  }
  // The first line of the stack in the report stands in the dump too.
  const uint64_t offset = Hex(text, "\\[rsp\\+");
  EXPECT_EQ(dump.Memory(Hex(text, "RSP ") + offset), Hex(text, "\\[rsp\\+[0-9A-F]+\\] "));
  if (GetParam().run == CrashWithANote) {
    EXPECT_NE(dump.bytes.find("a note on the heap a note"), std::string::npos);
  }
}

constexpr char kWrite[] =
    "^Unhandled exception 0xC0000005 \\(thread \\d+\\)\r\n"
    "  at   [0-9A-F]{16}  tests(\\.exe)?\\+0x[0-9A-F]+\r\n"
    "  access violation: write of [0-9A-F]{13}230\r\n\r\nRAX ";

INSTANTIATE_TEST_SUITE_P(
    All, CrashReporter,
    testing::Values(
        Crash{"GuestThread", WriteNowhere, tests::kBadAccess, kWrite},
        Crash{"WithANote", CrashWithANote, tests::kBadAccess, kWrite},
        Crash{"HostThread", [] { OnHostThread(WriteNowhere); }, tests::kBadAccess, kWrite},
        Crash{"FullStack", [] { FillStack(0); }, tests::kFullStack,
              "0xC00000(FD .*\r\n  at   .*|05 .*\r\n  at   .*\r\n  access violation: write of)"},
        Crash{"JumpNowhere", [] { reinterpret_cast<void (*)()>(nowhere)(); }, tests::kBadAccess,
              "  at   [0-9A-F]{13}230\r\n  access violation: execute of [0-9A-F]{13}230\r\n"},
        Crash{"Exception", [] { OnHostThread([] { throw std::runtime_error("x"); }); },
              tests::kGaveUp, "^Unhandled exception 0x40000015"},
        Crash{"ManyThreads", CrashOnManyThreads, tests::kBadAccess, kWrite}),
    [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace tavrin
