#include "runtime/host/process.h"

#include <gtest/gtest.h>

namespace kiv::host {
namespace {

TEST(ProcessDeathTest, StartsAgainWithItsArguments) {
  EXPECT_EXIT(StartAgain({"tests", "--gtest_filter=Nothing"}), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace kiv::host
