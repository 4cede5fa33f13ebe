#include "game/core/literals.h"

#include <initializer_list>
#include <numbers>

#include "game/core/title.h"
#include "guest/log.h"

namespace tavrin {
namespace {

template <class T>
struct Literal {
  guest::Address address;
  std::initializer_list<T> numbers;
};

constexpr float kPi = std::numbers::pi_v<float>;

constexpr Literal<float> kFloats[] = {
    {0x820009E8, {1}},
    {0x820009EC, {0.5}},
    {0x820009F4, {0}},
    {0x82001948, {2}},
    {0x8200194C, {3}},
    {0x82001D50, {0.1f}},
    {0x82001D54, {-1}},
    {0x82005588, {2 * kPi}},
    {0x8200558C, {kPi}},
    {0x82005830, {-2}},
    {0x82008B1C, {-0.5}},
    {0x8200AB84, {kPi}},
    {0x8200C008, {1.0f / 255}},
    {0x8200C018, {2 * kPi}},
    {0x8200C020, {255}},
    {0x8200CA60, {kPi / 180}},
    {0x8202EB60, {255}},
    {0x8202EB64, {1.0f / 255}},
    {0x8202F530, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
    {0x82032F30, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}},
    {0x826A2638, {1, 1, 1, 1}},
    {0x826A266C, {1, 1, 1, 1}},
    {0x826A267C, {0, 0, 0, 1}},
    {0x826A2714, {1, 0}},
    {0x826A2724, {1, 0, 0}},
    {0x826A2730, {0, 1, 0}},
    {0x826A273C, {0, 0, 1}},
    {0x8270A278, {0, 0, 0, 0}},
    {0x8270A3BC, {0, 0}},
    {0x8270A3C4, {0, 0, 0}},
};

constexpr Literal<double> kDoubles[] = {
    {0x82000FC8, {0}},
    {0x82001220, {1}},
    {0x82003EE0, {2}},
    {0x8200E300, {10}},
};

template <class T>
int Check(const Literal<T>& literal) {
  int differences = 0;
  guest::Address address = literal.address;
  for (const T number : literal.numbers) {
    const T theirs = title::Constant<T>{address};
    if (theirs != number) {
      guest::LogWarning("the title has %.9g at %08X, but the code uses %.9g", theirs, address,
                        number);
      ++differences;
    }
    address += sizeof(T);
  }
  return differences;
}

}  // namespace

int CheckLiterals() {
  int differences = 0;
  for (const auto& literal : kFloats) differences += Check(literal);
  for (const auto& literal : kDoubles) differences += Check(literal);
  return differences;
}

}  // namespace tavrin
