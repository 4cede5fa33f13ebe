#include "game/core/string_holder.h"

#include <cstring>

#include "game/core/characters.h"
#include "game/core/title.h"
#include "guest/heap.h"

namespace tavrin {
namespace {

constexpr title::Text kNoName{0x8202FAD0};

}  // namespace

StringHolder::~StringHolder() {
  guest::Free(text);
  text = nullptr;
}

const char* StringHolder::name() const { return text ? text.get() : kNoName; }

void StringHolderSet(StringHolder* holder, const char* text) {
  if (text == holder->text) return;
  char* copy = nullptr;
  if (text) {
    const size_t size = std::strlen(text) + 1;
    copy = static_cast<char*>(guest::Allocate(size));
    if (copy) NormalizePath(static_cast<char*>(std::memcpy(copy, text, size)));
  }
  guest::Free(holder->text);
  holder->text = copy;
}

GUEST_ALIAS(0x822168D0, StringHolderInit, guest::Construct<StringHolder>);
GUEST_ALIAS(0x822168E8, StringHolderDestroy, guest::Destruct<StringHolder>);
GUEST_ALIAS(0x822169C0, StringHolderDelete, guest::Delete<StringHolder>);
GUEST_ALIAS(0x82216938, StringHolderCStr, StringHolder::name);
GUEST_FUNCTION(0x82216950, StringHolderSet);
GUEST_TABLE(StringHolder, 0x8202FAD8, {kSetName, Fn<StringHolderSet>});

}  // namespace tavrin
