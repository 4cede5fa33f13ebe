#include "game/data/key_search.h"

#include <gtest/gtest.h>

#include <cstring>
#include <sstream>

#include "tests/folder.h"
#include "tests/title/title.h"

namespace tavrin {
namespace {

// A title's image has its texts in the order in which they are read, the first one uppermost, and
// other values around them.
TEST(KeySearch, FollowsTheOrderInTheImageAndTheValuesInFiles) {
  constexpr guest::Range kPlace{0x82025DF0, 0x82026D00};
  constexpr guest::Address kKnown = 0x82022E68;  // "collides"
  const struct {
    const char *row, *files, *keys;
  } cases[] = {
      {"alpha beta gamma delta epsilon", "alpha = \"a\" gamma = no delta = 3",
       "alpha beta gamma delta collides epsilon"},
      {"alpha beta gamma delta other epsilon", "alpha = \"a\" delta = -1 other = yes epsilon = { 0",
       "alpha beta gamma delta other epsilon"},
      {"alpha gamma delta epsilon", "gamma = yes\ndelta = 3 collides = yes epsilon = { 0",
       "alpha - gamma delta collides epsilon"},
      {"alpha beta gamma delta epsilon next last", "gamma = 1 epsilon = { 0 = { next = \"a\" } }",
       "alpha beta gamma delta collides epsilon"},
  };
  for (const auto& [row, files, found] : cases) {
    const tests::GameFolder folder;
    folder.Write("data/lists/one.lst", files);
    // Tables for exceptions, and numbers.
    constexpr uint32_t kOthers[] = {0x19930522, 3,          0x820261A4, 0,
                                    0x42480000, 0xFFFFFFFF, 0x821C9A80};
    for (guest::Address at = kPlace.start; at < kPlace.end; at += 4)
      *static_cast<guest::Be<uint32_t>*>(guest::ToHost(at)) = kOthers[at / 4 % 7];
    guest::Address at = 0x82026800;
    std::istringstream words(row);
    for (std::string word; words >> word;) {
      word.resize((word.size() / 4 + 1) * 4);
      at -= word.size();
      std::memcpy(guest::ToHost(at), word.data(), word.size());
    }
    KeyText keys[] = {'"', '"', 'a', '0', {kKnown, 'a'}, '{'};
    KeyText* pointers[6];
    for (int i = 0; i < 6; ++i) pointers[i] = &keys[i];
    FindKeys(pointers, kPlace, "game:\\data\\lists\\one.lst");
    std::string text;
    for (const char* const key : keys)
      text.append(text.empty() ? "" : " ").append(*key ? key : "-");
    EXPECT_EQ(text, found);
  }
  tests::ResetTitle();
}

struct Sign {
  PathBuffer text;
  Vector2 place;
  bool ReadFields(KeyValueFile* file);
};
constexpr KeyField<Sign> kSignFields[] = {{'"', Field<&Sign::text>}, {'(', Field<&Sign::place>}};
bool Sign::ReadFields(KeyValueFile* file) { return ReadFieldsByForm(file, this, kSignFields); }

TEST(KeySearch, PassesOverWhatFitsNoField) {
  const tests::GameFolder folder;
  folder.Write(
      "data/test.cfg",
      "size = -2 parts = { 0 = { a = \"}\" b = (1 2) } } label = \"Inn\" lit = yes at = (3 4)");
  Sign sign;
  {
    KeyValueFile file("data\\test.cfg");
    ReadAllFields(&file, &sign);
  }
  EXPECT_EQ(sign.text, "Inn");
  EXPECT_EQ(sign.place.y, 4);
}

}  // namespace
}  // namespace tavrin
