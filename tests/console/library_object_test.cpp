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
  const auto call = [&](int slot) {
    return guest::CallSlot<int32_t, void*>(effect->table, slot, effect);
  };
  EXPECT_EQ(call(1), 2);
  EXPECT_EQ(effect->Release(), 1);
  EXPECT_FALSE(ended);
  EXPECT_EQ(call(2), 0);
  EXPECT_TRUE(ended);
}

TEST(LibraryObject, ABufferGivesItsBytes) {
  auto* const buffer = new DataBuffer(5);
  void* const data = guest::CallSlot<void*, void*>(buffer->table, 3, buffer);
  EXPECT_EQ(data, buffer->data);
  EXPECT_NE(data, nullptr);
  buffer->Release();
}

}  // namespace
}  // namespace console
