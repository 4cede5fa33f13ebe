#include "game/core/ref_counted_object.h"

#include <gtest/gtest.h>

#include <thread>

#include "game/core/vector.h"
#include "guest/heap.h"
#include "guest/thread.h"

namespace tavrin {
namespace {

int destroyed = 0;

struct Piece : Extends<Piece, RefCountedObject> {
  ~Piece() { ++destroyed; }
  RefPtr<Piece> next;
};

struct RefCounted : testing::Test {
  RefCounted() {
    for (int i = 0; i < 4; ++i) DestroyPendingObjects();
    destroyed = 0;
  }
};
using Vectors = RefCounted;

int DestroyedBy(int frames) {
  destroyed = 0;
  while (frames--) DestroyPendingObjects();
  return destroyed;
}

TEST_F(RefCounted, IsDestroyedAtTheEndOfTheNextFrame) {
  RefPtr<Piece> piece = new Piece;
  EXPECT_EQ(piece->reference_count, 1);
  RefPtr<Piece> other = piece;
  EXPECT_EQ(piece->reference_count, 2);
  WeakPtr<Piece> weak = piece.get();
  piece.Reset();
  EXPECT_EQ(weak.Lock(), other);
  Piece* raw = other.get();
  other.Reset();
  EXPECT_FALSE(weak.Lock());
  EXPECT_FALSE(AddRefIfLive(raw));
  EXPECT_EQ(DestroyedBy(1), 0);
  EXPECT_EQ(DestroyedBy(1), 1);
}

TEST_F(RefCounted, WhatADestructorReleasesWaitsForTheFrameAfter) {
  RefPtr<Piece> chain;
  for (int i = 0; i < 3; ++i) {
    RefPtr<Piece> piece = new Piece;
    piece->next = chain;
    chain = piece;
  }
  chain.Reset();
  DestroyPendingObjects();
  for (int i = 0; i < 3; ++i) EXPECT_EQ(DestroyedBy(1), 1) << i;
}

TEST_F(RefCounted, APointerMayBeAssignedItsOwnObject) {
  RefPtr<Piece> piece = new Piece;
  piece = piece.get();
  piece = *&piece;
  piece = std::move(*&piece);
  EXPECT_TRUE(piece);
  EXPECT_EQ(DestroyedBy(2), 0);
}

TEST_F(RefCounted, WeakPointersMayGoWhileTheirTargetDies) {
  constexpr int kRounds = 300;
  for (int round = 0; round < kRounds; ++round) {
    RefPtr<Piece> piece = new Piece;
    std::atomic<int> ready{0};
    guest::StartThread([&, copy = piece]() mutable {
      auto* weak = new (TrackedNew(sizeof(WeakPtr<Piece>))) WeakPtr<Piece>(copy.get());
      copy.Reset();
      for (++ready; ready != 2;) std::this_thread::yield();
      weak->~WeakPtr();
      TrackedDelete(weak);
      ++ready;
    });
    for (++ready; ready < 2;) std::this_thread::yield();
    piece.Reset();
    while (ready != 3) std::this_thread::yield();
    DestroyPendingObjects();
  }
  DestroyPendingObjects();
  EXPECT_EQ(destroyed, kRounds);
}

TEST_F(RefCounted, ThreadsShareReferences) {
  RefPtr<Piece> piece = new Piece;
  guest::Atomic<int32_t> running = 4;
  for (int i = 0; i < 4; ++i) {
    guest::StartThread([&running, piece] {
      for (int n = 0; n < 20000; ++n) RefPtr<Piece> copy = piece;
      running.Update([](int32_t count) { return count - 1; });
    });
  }
  while (running) std::this_thread::yield();
  while (piece->reference_count != 1) std::this_thread::yield();
  EXPECT_EQ(piece->reference_count, 1);
}

TEST_F(RefCounted, ManyThreadsReleaseObjectsAtOnce) {
  constexpr int kThreads = 4, kObjects = 5000;
  std::atomic<int> running = kThreads;
  for (int i = 0; i < kThreads; ++i) {
    guest::StartThread([&running] {
      for (int n = 0; n < kObjects; ++n) RefPtr<Piece> piece = new Piece;
      --running;
    });
  }
  while (running) DestroyPendingObjects();
  DestroyAllPendingObjects();
  EXPECT_EQ(destroyed, kThreads * kObjects);
}

TEST_F(RefCounted, IsDestroyedHereWhoeverMadeAndReleasedIt) {
  Ptr<RefPtr<Piece>> shared = ::new (TrackedNew(sizeof(RefPtr<Piece>))) RefPtr<Piece>;
  guest::RunOnGuestThread([&] { *shared = new Piece; });
  guest::RunOnGuestThread([&] { shared->Reset(); });
  EXPECT_EQ(DestroyedBy(1), 0);
  EXPECT_EQ(DestroyedBy(1), 1);
  TrackedDelete(shared);
}

TEST_F(Vectors, GrowsByHalfAndKeepsTheOrder) {
  Vector<Be<int>> numbers;
  std::string capacities;
  for (int i = 0; i < 8; ++i) {
    numbers.push_back(i);
    capacities += std::to_string(numbers.capacity()) + " ";
  }
  EXPECT_EQ(capacities, "1 2 3 4 6 6 9 9 ");
  numbers.insert(numbers.begin() + 1, numbers[7]);  // an element of its own
  numbers.erase(numbers.begin());
  EXPECT_EQ(std::vector<int>(numbers.begin(), numbers.end()),
            (std::vector{7, 1, 2, 3, 4, 5, 6, 7}));
}

TEST_F(Vectors, ErasingKeepsTheOtherReferences) {
  Vector<RefPtr<Piece>> pieces;
  for (int i = 0; i < 3; ++i) pieces.push_back(new Piece);
  RefPtr<Piece> last = pieces[2];
  pieces.erase(pieces.begin());
  EXPECT_EQ(pieces.size(), 2u);
  EXPECT_EQ(pieces[1], last);
  EXPECT_EQ(last->reference_count, 2);
  const int traps = guest::TrapCount();
  EXPECT_FALSE(pieces[2]);
  EXPECT_EQ(guest::TrapCount(), traps + 1);
  pieces.Free();
  EXPECT_EQ(DestroyedBy(2), 2);
}

TEST(TrackedNew, ReportsWritesPastTheEnd) {
  for (size_t size : {0, 5, 12, 100'000}) {
    char* memory = static_cast<char*>(TrackedNew(size));
    const int traps = guest::TrapCount();
    TrackedDelete(memory);
    EXPECT_EQ(guest::TrapCount(), traps);
    memory = static_cast<char*>(TrackedNew(size));
    guest::Unprotect(memory + size, 4);
    memory[size] = 1;
    TrackedDelete(memory);
    EXPECT_EQ(guest::TrapCount(), traps + 1) << size;
  }
}

}  // namespace
}  // namespace tavrin
