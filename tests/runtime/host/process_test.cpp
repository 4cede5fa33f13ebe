#include "runtime/host/process.h"

#include <gtest/gtest.h>

namespace kiv::host {
namespace {

TEST(ProcessDeathTest, StartsAgainWithItsArguments) {
  const char* const arguments[] = {"tests", "--gtest_filter=Nothing", nullptr};
  EXPECT_EXIT(StartAgain(arguments), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace kiv::host
