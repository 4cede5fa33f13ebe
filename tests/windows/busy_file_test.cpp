#include <gtest/gtest.h>
#include <windows.h>
#undef ReplaceFile

#include <thread>

#include "runtime/host/file.h"
#include "tests/folder.h"

namespace kiv::host {
namespace {

// A virus scanner opens a new file for a moment, and nobody else can use it meanwhile.
class Scanner {
 public:
  explicit Scanner(const std::filesystem::path& file)
      : thread_([handle = CreateFileW(file.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0,
                                      nullptr)] {
          EXPECT_NE(handle, INVALID_HANDLE_VALUE);
          Sleep(300);
          CloseHandle(handle);
        }) {}

 private:
  std::jthread thread_;
};

TEST(BusyFiles, AreWaitedFor) {
  const tests::TemporaryFolder folder;
  folder.Write("new/file", "1");
  const auto file = folder.path / "new/file";
  std::error_code error;
  {
    const Scanner scanner(file);
    EXPECT_EQ(ReadWholeFile(file, error), "1");
  }
  {
    const Scanner scanner(file);
    EXPECT_FALSE(FlushAll(folder.path));
  }
  {
    const Scanner scanner(file);
    EXPECT_FALSE(ReplaceFile(file, "2"));
  }
  {
    const Scanner scanner(file);
    EXPECT_FALSE(Rename(folder.path / "new", folder.path / "game"));
  }
  EXPECT_EQ(folder.Read("game/file"), "2");
}

}  // namespace
}  // namespace kiv::host
