#pragma once

#include "console/profile.h"
#include "game/core/vector.h"

namespace tavrin {

// Reads a setting of a player's profile and holds its value, if there is one.
class ProfileSettingReader {
 public:
  // For a user of this console, or for any player by id.
  ProfileSettingReader(uint32_t user, uint32_t setting) {
    Read([=](guest::Be<uint32_t>* size, console::ProfileSettings* to) {
      return console::XamUserReadProfileSettings(user, setting, size, to);
    });
  }
  ProfileSettingReader(uint64_t player, uint32_t setting) {
    Read([=](guest::Be<uint32_t>* size, console::ProfileSettings* to) {
      return console::ReadProfileSettingsByXuid(player, setting, size, to);
    });
  }

  explicit operator bool() const { return !buffer_.empty(); }
  const console::Value& operator*() const {
    return reinterpret_cast<const console::ProfileSettings*>(buffer_.data())->settings->value;
  }
  const console::Value* operator->() const { return &**this; }

 private:
  template <class Ask>
  void Read(Ask ask) {
    guest::Be<uint32_t> size;
    if (ask(&size, nullptr) != console::kBufferTooSmall) return;
    buffer_.resize(size / sizeof(uint64_t) + 1);
    if (ask(&size, reinterpret_cast<console::ProfileSettings*>(buffer_.data())) !=
        console::kSuccess)
      buffer_.Free();
  }

  Vector<guest::Be<uint64_t>> buffer_;  // words, for the alignment
};

}  // namespace tavrin
