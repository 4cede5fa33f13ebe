#include "tests/title/title.h"

#include <cstring>

#include "guest/table.h"

namespace tests {

void LoadTitle() {
  guest::MapMemory();
  ResetTitle();
}

void ResetTitle() {
  std::memset(guest::ToHost(guest::kImage.start), 0, guest::kImage.size());
  *static_cast<guest::Be<uint32_t>*>(guest::ToHost(0x826A2700)) = 1u;
  guest::VirtualTable::WriteAll();
}

}  // namespace tests
