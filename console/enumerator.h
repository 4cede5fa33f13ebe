#pragma once

#include "console/handle.h"
#include "guest/scalar.h"

namespace console {

// The list behind a handle: packages, contacts, rows of a leaderboard.
class Enumerator : public HandleObject {
 public:
  // Writes the next items and how many there are. Fails when there are none left.
  virtual Status Next(void* buffer, uint32_t size, guest::Be<uint32_t>* count) = 0;
};

Status EnumerateNextItems(Handle list, void* buffer, uint32_t size, guest::Be<uint32_t>* count);

}  // namespace console
