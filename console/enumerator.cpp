#include "console/enumerator.h"

#include "guest/function.h"

namespace console {

Status EnumerateNextItems(Handle handle, void* buffer, uint32_t size, guest::Be<uint32_t>* count) {
  *count = 0u;
  const auto list = FindHandle<Enumerator>(handle);
  return list ? list->Next(buffer, size, count) : kWrongHandle;
}

GUEST_FUNCTION(0x8216D330, EnumerateNextItems);

}  // namespace console
