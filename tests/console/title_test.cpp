#include "console/title.h"

#include <gtest/gtest.h>

#include <string>

#include "guest/thread.h"

namespace console {
namespace {

std::string steps;

template <char step>
void Note() {
  steps += step;
}

int Main() {
  Note<'m'>();
  AtExit(Note<'3'>);
  return 0;
}

TEST(Title, RunsExitHandlersLastFirst) {
  steps.clear();
  SetTitle({.initialize =
                [] {
                  Note<'i'>();
                  AtExit(Note<'1'>);
                  AtExit([] { AtExit(Note<'2'>); });
                },
            .main = Main,
            .quit = nullptr});
  for (int start = 0; start < 2; ++start) {
    steps += ' ';
    guest::RunOnGuestThread(RunTitle);
  }
  EXPECT_EQ(steps, " im321 im321");
}

}  // namespace
}  // namespace console
