#include <gtest/gtest.h>

#include <stdexcept>

#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"
#include "guest/thread.h"

namespace tavrin {
namespace {

struct Shape : Extends<Shape, RefCountedObject> {
  static constexpr Slot<2, float(float, const char*)> kArea{};
  static constexpr Slot<3, RefPtr<Shape>(RefPtr<Shape>)> kCopy{};
  static constexpr Slot<4, int()> kMissing{};

  Be<float> width = 2;

  float Area(float scale, const char* unit) { return Virtual(kArea, scale, unit); }
  RefPtr<Shape> Copy(RefPtr<Shape> like) { return Virtual(kCopy, std::move(like)); }
  int Missing() { return Virtual(kMissing); }
};
struct Box : Extends<Box, Shape> {
  Be<float> height = 3;
};

float ShapeArea(Shape* shape, float scale, const char* unit) {
  return shape->width * scale * static_cast<float>(strlen(unit));
}
float BoxArea(Box* box, float scale, const char*) { return box->width * box->height * scale; }
RefPtr<Shape> CopyShape(Shape*, RefPtr<Shape> like) { return like; }
GUEST_TABLE(Shape, 0, {kArea, Fn<ShapeArea>}, {kCopy, Fn<CopyShape>});
GUEST_TABLE(Box, 0, {kArea, Fn<BoxArea>});

TEST(VirtualTable, OverridesAndInherits) {
  RefPtr<Shape> shape = new Shape, box = new Box;
  EXPECT_EQ(shape->Area(2, "px"), 8);  // the text lies in host memory
  EXPECT_EQ(box->Area(2, "px"), 12);
  EXPECT_EQ(box->Copy(shape), shape);
  EXPECT_EQ(shape->reference_count, 1);
}

// A class whose table the title has, with a function of the title's own in one of its slots.
struct Sign : Extends<Sign, RefCountedObject> {
  static constexpr Slot<2, int()> kNumber{};
  static constexpr Slot<3, int()> kColour{};

  int Number() { return Virtual(kNumber); }
  int Colour() { return Virtual(kColour); }
};
constexpr guest::Address kSignTable = 0x8271'0000, kTitlesOwn = 0x8269'0010;
int TitlesNumber(Sign*) { return 7; }
int OurNumber(Sign*) { return 1; }
int OurColour(Sign*) { return 2; }
GUEST_FUNCTION(kTitlesOwn, TitlesNumber);
GUEST_TABLE(Sign, kSignTable, {kNumber, Fn<OurNumber>}, {kColour, Fn<OurColour>});

TEST(VirtualTable, KeepsWhatTheTitlesImageNames) {
  auto* const slots = static_cast<Be<uint32_t>*>(guest::ToHost(kSignTable));
  slots[2] = kTitlesOwn;
  slots[3] = kTitlesOwn + 4;  // nothing is there
  guest::VirtualTable::WriteAll();
  RefPtr<Sign> sign = new Sign;
  EXPECT_EQ(sign->table, kSignTable);
  EXPECT_EQ(sign->Number(), 7);
  EXPECT_EQ(sign->Colour(), 2);
}

int CallMissing(Shape* shape) { return shape->Missing() + 1; }
GUEST_FUNCTION(0x82690000, CallMissing);

TEST(FunctionTable, EndsTheProcessWhenACallLeadsNowhere) {
  RefPtr<Shape> shape = new Shape;
  const guest::Address table = shape->table;
  shape->table = guest::ToGuest(TrackedNew(64));
  static_cast<Be<uint32_t>*>(guest::ToHost(shape->table))[4] = 0x82690004u;
  EXPECT_DEATH(guest::Call<int>(0x82690000, shape.get()),
               "Unresolved call from 82690000 to 82690004");
  shape->table = table;  // by which it is destroyed
}

double Many(int a, float b, bool c, const char* d, int64_t e, double f, uint8_t g, short h, int i,
            int j) {
  return a + 10 * b + 100 * c + 1000 * d[0] + e + f + g + h + i * 0.5 + j * 0.25;
}

TEST(GuestFunction, TakesArgumentsFromRegistersAndTheCallersFrame) {
  char text[] = "\1";
  Be<uint64_t> frame[12] = {};
  frame[10] = 8u, frame[11] = 4u;
  guest::Registers registers{};
  registers.r[1] = guest::ToGuest(frame);
  const uint64_t places[] = {1,  99,    0x100000001, guest::ToGuest(text), uint64_t(-5),
                             99, 0x107, uint64_t(-2)};
  std::copy(std::begin(places), std::end(places), registers.r + 3);
  registers.f[1] = 2, registers.f[2] = 0.5;
  guest::CallByRegisters(0, &guest::Callable<&Many>::Entry(), registers);
  const double result = Many(1, 2, true, text, -5, 0.5, 7, -2, 8, 4);
  EXPECT_EQ(registers.f[1], result);

  // A caller that mistakes a pointer for a number.
  EXPECT_EQ(guest::Call<double>(guest::Callable<&Many>::Entry().address(), 1, 2.0f, true,
                                guest::ToGuest(text), -5, 0.5, 7, -2, 8, 4),
            result);
}

void Double(Be<int>& value, int* other) { *other = value *= 2; }

TEST(FunctionPtr, PassesReferencesAndFollowsTheAddress) {
  guest::FunctionPtr<void(Be<int>&, int*)> callback = Fn<Double>;
  Be<int> value = 4;
  int other = 0;
  callback(value, &other);
  EXPECT_EQ(value, 8);
  EXPECT_EQ(other, 8);
  callback = nullptr;
  EXPECT_FALSE(callback);
}

int Answer() { return 42; }
int Ask(guest::FunctionPtr<int()> who) { return who(); }
GUEST_FUNCTION(0x82690020, Answer);
GUEST_FUNCTION(0x82690024, Ask);

TEST(FunctionPtr, TravelsAsTheFunctionsAddress) {
  EXPECT_EQ(guest::Call<int>(0x82690020), 42);
  EXPECT_EQ(guest::Call<int>(0x82690024, 0x82690020), 42);
}

TEST(VectorRoutines, TakeAndAnswerPlacesAsOneNumber) {
  constexpr guest::Address kInsertOne = 0x82218BB8, kEraseRange = 0x82102950;
  Vector<Be<uint32_t>> vector;
  for (const uint32_t number : {1, 2, 4}) vector.push_back(number);
  const auto place = [&](uint32_t index) {
    return uint64_t{guest::ToGuest(&vector)} << 32 | guest::ToGuest(vector.begin() + index);
  };
  Be<uint64_t> result;
  Be<uint32_t> three = 3u;
  guest::Call(kInsertOne, &result, &vector, place(2), &three);
  EXPECT_EQ(result, place(2)) << "also when the storage has moved";
  ASSERT_EQ(vector.size(), 4u);
  EXPECT_EQ(vector[2], 3u);
  guest::Call(kEraseRange, &result, &vector, place(0), place(3));
  EXPECT_EQ(result, place(0));
  EXPECT_EQ(vector.size(), 1u);
  EXPECT_EQ(vector[0], 4u);
}

TEST(GuestThread, LocalVariablesHaveGuestAddressesAndExceptionsWork) {
  for (int i = 0; i < 200; ++i) {
    std::atomic<bool> done{false};
    guest::Atomic<uint32_t> number;
    ASSERT_TRUE(guest::StartThread(
        [&] {
          int local = i;
          EXPECT_EQ(*static_cast<int*>(guest::ToHost(guest::ToGuest(&local))), i);
          EXPECT_EQ(guest::ThreadNumber(), number);
          EXPECT_THROW(throw std::runtime_error("x"), std::runtime_error);
          done = true;
        },
        &number));
    while (!done) {
    }
  }
}

}  // namespace
}  // namespace tavrin
