#include "game/core/map.h"

#include <gtest/gtest.h>

#include <bit>
#include <map>
#include <random>

namespace tavrin {
namespace {

using guest::Be;
using Numbers = Map<Be<int>, Be<int>>;

int Depth(Tree::Node* node, Tree::Node* head) {
  return node == head ? 0 : 1 + std::max(Depth(node->left, head), Depth(node->right, head));
}

TEST(Map, StaysSortedAndFlat) {
  Numbers numbers;
  std::map<int, int> expected;
  std::mt19937 random(1);
  for (int round = 0; round < 20'000; ++round) {
    const int key = static_cast<int>(random() % 1000) - 500;
    // Grows, shrinks to little, and grows again.
    if (random() % 100 < (round / 5000 % 2 ? 20u : 80u)) {
      const auto [entry, added] = numbers.insert(key, round);
      ASSERT_EQ(added, expected.emplace(key, round).second);
      ASSERT_EQ(entry->value, expected[key]);
    } else if (const auto entry = numbers.find(key); entry != numbers.end()) {
      const auto next = numbers.erase(entry);
      const auto expected_next = expected.erase(expected.find(key));
      ASSERT_EQ(next == numbers.end(), expected_next == expected.end());
      if (next != numbers.end()) {
        ASSERT_EQ(next->key, expected_next->first);
      }
    } else {
      ASSERT_FALSE(expected.contains(key));
    }
    if (round % 100) continue;
    ASSERT_EQ(numbers.size(), expected.size());
    auto place = expected.begin();
    for (const auto& entry : numbers) {
      ASSERT_EQ(entry.key, place->first);
      ASSERT_EQ(entry.value, place++->second);
    }
    Tree::Node* const head = numbers.end().operator->();
    ASSERT_LE(Depth(head ? head->parent.get() : nullptr, head),
              2 * std::bit_width(expected.size() + 1));
  }
}

TEST(Map, TrapsWhenNothingIsErased) {
  Numbers numbers;
  const int traps = guest::TrapCount();
  numbers.erase(numbers.find(1));
  numbers.insert(1, 2);
  numbers.erase(numbers.end());
  EXPECT_EQ(guest::TrapCount(), traps + 2);
  EXPECT_EQ(numbers.size(), 1u);
}

}  // namespace
}  // namespace tavrin
