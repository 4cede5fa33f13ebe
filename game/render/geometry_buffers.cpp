#include "game/render/geometry_buffers.h"

#include <cstring>

#include "console/memory.h"
#include "console/texture_tools.h"
#include "game/core/title.h"
#include "game/render/device.h"

namespace tavrin {
namespace {

constexpr uint32_t kWordIndices = 6;                                  // format of the index buffers
constexpr uint32_t kWriteCombined = 0x404;                            // protection of their memory
constexpr title::Global<Be<uint32_t>> kDeclarationTypes{0x826A2530};  // by VertexType
constexpr uint32_t kTypeCount = 47;

// Copies the data to memory of its own and points the header there.
console::BufferHeader* Fill(console::BufferHeader* header, const void* data) {
  void* const memory =
      console::AllocatePhysicalMemoryInRange(header->size, 0, ~0u, 4, kWriteCombined);
  if (!memory) {
    TrackedDelete(header);
    return nullptr;
  }
  std::memcpy(memory, data, header->size);
  console::RebaseResourceMemory(header, memory);
  return header;
}

console::BufferHeader* NewHeader() {
  void* const memory = TrackedNew(sizeof(console::BufferHeader));
  return memory ? ::new (memory) console::BufferHeader{} : nullptr;
}

// Draws that are under way keep the memory for as long as they need it.
void Release(console::BufferHeader* header) {
  if (!header) return;
  console::FreePhysicalMemory(guest::ToHost(header->data));
  TrackedDelete(header);
}

uint32_t VertexTypeToDeclType(VertexType type) {
  const auto index = static_cast<uint32_t>(type);
  return kDeclarationTypes[index < kTypeCount ? index : 0];
}

}  // namespace

VertexType DeclTypeToVertexType(uint32_t type) {
  uint32_t index = 0;
  while (index < kTypeCount && kDeclarationTypes[index] != type) ++index;
  return static_cast<VertexType>(index < kTypeCount ? index : 0);
}

console::BufferHeader* CreatePartIndexBuffer(MeshPart* part) {
  if (!part || part->indices.empty()) return nullptr;
  console::BufferHeader* const header = NewHeader();
  if (!header) return nullptr;
  console::SetIndexBufferHeader(part->indices.size() * 4, 0, kWordIndices, 0, 0, header);
  return Fill(header, part->indices.data());
}

void ReleasePartIndexBuffer(MeshPart* part) { Release(part->index_buffer); }

console::BufferHeader* CreateStreamVertexBuffer(VertexArray* array) {
  if (!array || !array->data || array->size == 0u) return nullptr;
  Release(array->buffer);
  array->buffer = nullptr;
  console::BufferHeader* const header = NewHeader();
  if (!header) return nullptr;
  console::SetVertexBufferHeader(array->size, 0, 0, 0, header);
  return Fill(header, array->data);
}

void ReleaseStreamVertexBuffer(VertexArray* array) { Release(array->buffer); }

void RefreshStreamVertexBuffer(VertexArray* array) {
  if (!array || !array->buffer || !array->data) return;
  if (array->size > array->buffer->size) return array->RebuildBuffer();
  if (void* const to = console::LockVertexBuffer(array->buffer, 0, 0, 0))
    std::memcpy(to, array->data, array->size);
  console::UnlockVertexBuffer(array->buffer);
}

console::VertexLayout* CreatePartVertexDeclaration(MeshPart* part) {
  if (!part) return nullptr;
  ReleasePartVertexDeclaration(part);
  part->layout = nullptr;
  Vector<console::VertexElement> list;
  for (const VertexElement& from : part->vertices.elements) {
    console::VertexElement element{};
    element.offset = static_cast<uint16_t>(from.offset);
    element.type = VertexTypeToDeclType(from.type);
    element.usage = static_cast<uint8_t>(VertexUsage(from.usage));
    element.usage_index = static_cast<uint8_t>(from.index);
    list.push_back(element);
  }
  console::VertexElement end{};
  end.stream = 0xFF;
  end.type = ~0u;
  list.push_back(end);
  Ptr<console::VertexLayout> layout;
  DeviceCreateVertexDeclaration(list.data(), &layout);
  return layout;
}

void ReleasePartVertexDeclaration(MeshPart* part) {
  if (part->layout) console::ReleaseGpuResource(part->layout);
}

GUEST_FUNCTION(0x82208858, VertexTypeToDeclType);
GUEST_FUNCTION(0x8220FAA0, CreatePartIndexBuffer);
GUEST_FUNCTION(0x8220F970, ReleasePartIndexBuffer);
GUEST_FUNCTION(0x8220F6E0, CreatePartVertexDeclaration);
GUEST_FUNCTION(0x8220F6C8, ReleasePartVertexDeclaration);
GUEST_FUNCTION(0x822106F8, CreateStreamVertexBuffer);
GUEST_FUNCTION(0x822104E8, ReleaseStreamVertexBuffer);
GUEST_FUNCTION(0x8220FC70, RefreshStreamVertexBuffer);

}  // namespace tavrin
