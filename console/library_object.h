#pragma once

#include "guest/heap.h"
#include "guest/table.h"

namespace console {

// An object that the console's libraries hand to the game, which calls it through its virtual
// table: an effect, a mesh, a buffer. It starts with one reference and ends with the last, on any
// thread. Only the game reads its words; a library may keep host data in it.
//   struct Effect : guest::Extends<Effect, LibraryObject> {
struct LibraryObject : guest::HeapObject {
  static constexpr int kDeleteSlot = 0;  // the console asked for other interfaces here

  guest::Be<guest::Address> table;
  guest::Atomic<int32_t> references = 1;

  LibraryObject() { table = guest::virtual_table<LibraryObject>.address(); }
  LibraryObject(const LibraryObject&) = delete;
  LibraryObject& operator=(const LibraryObject&) = delete;
  void SetTable(guest::Address address) { table = address; }

  // Slots 1 and 2. Both return how many references there are now.
  int32_t AddRef() { return ++references; }
  int32_t Release();
};
GUEST_SIZE(LibraryObject, 8);

// Bytes from a library: messages of the effect compiler, materials of a mesh.
struct DataBuffer : guest::Extends<DataBuffer, LibraryObject> {
  explicit DataBuffer(uint32_t size) : data(guest::Allocate(size)), size(size) {}
  ~DataBuffer() { guest::Free(data); }

  void* GetData() { return data; }     // slot 3
  uint32_t GetSize() { return size; }  // slot 4

  guest::Ptr<void> data;
  guest::Be<uint32_t> size;
};

}  // namespace console
