#include "console/library_object.h"

namespace console {

using guest::Fn;

int32_t LibraryObject::Release() {
  const int32_t left = --references;
  if (left == 0) guest::CallSlot(table, guest::Slot<kDeleteSlot, void*(uint32_t)>{}, this, 1);
  return left;
}

GUEST_TABLE(LibraryObject, 0, {1, Fn<&LibraryObject::AddRef>}, {2, Fn<&LibraryObject::Release>});
GUEST_TABLE(DataBuffer, 0, {3, Fn<&DataBuffer::GetData>}, {4, Fn<&DataBuffer::GetSize>});

}  // namespace console
