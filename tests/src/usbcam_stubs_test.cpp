/*
 * Calls seven guest functions by address with the argument 7: the first two must answer 0, and the
 * other five must answer 7.
 */
#include <gtest/gtest.h>

#include "guest/function.h"

namespace tavrin {
namespace {

TEST(CameraStubs, AnswerThatThereIsNone) {
  for (const guest::Address create_or_state : {0x8263E0BCu, 0x8263E0DCu})
    EXPECT_EQ(guest::Call<uint32_t>(create_or_state, 7u), 0u);
  for (guest::Address other : {0x8263E0CCu, 0x8263E0ECu, 0x8263E0FCu, 0x8263E10Cu, 0x8263E11Cu})
    EXPECT_EQ(guest::Call<uint32_t>(other, 7u), 7u);
}

}  // namespace
}  // namespace tavrin
