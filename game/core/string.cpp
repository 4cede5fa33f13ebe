#include "game/core/string.h"

#include <cstring>
#include <new>
#include <utility>

#include "game/core/tracked_memory.h"

namespace tavrin {

String::String(std::string_view text) : String() {
  char* place = text_;
  if (text.size() > kInline) {
    place = static_cast<char*>(TrackedNew(text.size() + 1));
    if (!place) throw std::bad_alloc();
    heap_ = place;
    capacity_ = static_cast<uint32_t>(text.size());
  }
  std::memcpy(place, text.data(), text.size());
  place[text.size()] = 0;
  length_ = static_cast<uint32_t>(text.size());
}

String& String::operator=(String other) {
  std::swap(text_, other.text_);  // or the pointer that lies there
  std::swap(length_, other.length_);
  std::swap(capacity_, other.capacity_);
  return *this;
}

String::~String() {
  if (capacity_ > kInline) TrackedDelete(heap_);
}

const char* String::c_str() const { return capacity_ > kInline ? heap_.get() : text_; }

}  // namespace tavrin
