#include "console/library_object.h"

#include <gtest/gtest.h>

namespace console {
namespace {

TEST(LibraryObject, EndsWithItsLastReferenceWhereverItIsCalledFrom) {
  static bool ended;
  ended = false;
  struct Effect : guest::Extends<Effect, LibraryObject> {
    ~Effect() { ended = true; }
  };
  auto* const effect = new Effect;
  const auto call = [&](auto slot) { return guest::CallSlot(effect->table, slot, effect); };
  EXPECT_EQ(call(guest::Slot<1, int32_t()>{}), 2);
  EXPECT_EQ(effect->Release(), 1);
  EXPECT_FALSE(ended);
  EXPECT_EQ(call(guest::Slot<2, int32_t()>{}), 0);
  EXPECT_TRUE(ended);
}

TEST(LibraryObject, ABufferGivesItsBytes) {
  auto* const buffer = new DataBuffer(5);
  void* const data = guest::CallSlot(buffer->table, guest::Slot<3, void*()>{}, buffer);
  EXPECT_EQ(data, buffer->data);
  EXPECT_NE(data, nullptr);
  buffer->Release();
}

}  // namespace
}  // namespace console
