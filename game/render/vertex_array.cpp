#include "game/render/vertex_array.h"

#include <algorithm>

#include "console/format.h"
#include "game/core/field.h"
#include "game/core/title.h"
#include "game/render/geometry_buffers.h"

namespace tavrin {
namespace {

constexpr title::Text kNoMemory{0x8202EA10}, kNoRelease{0x8202E968};

// Keeps the elements one behind the other.
void VertexArrayLayout(VertexArray* array) {
  uint32_t offset = 0;
  for (VertexElement& element : array->elements) {
    element.data = array->data;
    element.offset = offset;
    element.stride = array->stride;
    offset += element.size;
  }
}

VertexElement* VertexArrayGetElement(const VertexArray* array, uint32_t index) {
  return &array->elements[index];
}
uint32_t VertexArrayGetElementCount(const VertexArray* array) { return array->elements.size(); }
console::BufferHeader* VertexArrayGetBuffer(const VertexArray* array) { return array->buffer; }

VertexElement* VertexArrayFindElement(const VertexArray* array, VertexUsage usage, uint32_t index) {
  for (VertexElement& element : array->elements)
    if (element.usage == usage && element.index == index) return &element;
  return nullptr;
}

void VertexArrayRemoveElement(VertexArray* array, VertexUsage usage, uint32_t index) {
  VertexElement* const element = VertexArrayFindElement(array, usage, index);
  if (!element) return;
  const uint32_t stride = array->stride - element->size;
  array->elements.erase(element);
  array->Reallocate(stride, array->capacity);
}

}  // namespace

VertexArray::VertexArray() {
  create_buffer = Fn<CreateStreamVertexBuffer>;
  release_buffer = Fn<ReleaseStreamVertexBuffer>;
  update_buffer = Fn<RefreshStreamVertexBuffer>;
}

VertexArray::~VertexArray() { Clear(); }

uint32_t VertexElementSize(VertexType type) {
  switch (static_cast<uint32_t>(type)) {
    case 1:
    case 22:
    case 26:
    case 28:
    case 46:
      return 8;
    case 2:
      return 12;
    case 3:
      return 16;
    default:
      return 4;
  }
}

void VertexArray::AddElement(VertexUsage usage, uint32_t index, VertexType type, int32_t position) {
  VertexArrayRemoveElement(this, usage, index);
  VertexElement element;
  element.usage = usage;
  element.index = index;
  element.type = type;
  element.size = VertexElementSize(type);
  const uint32_t place = std::min(static_cast<uint32_t>(position), elements.size());
  elements.insert(elements.begin() + place, element);
  Reallocate(stride + element.size, capacity);
}

VertexStream VertexArray::FindStream(VertexUsage usage, uint32_t index) const {
  const VertexElement* const element = VertexArrayFindElement(this, usage, index);
  if (!element || !element->data) return {};
  return {element->data + element->offset, element->stride};
}

VertexStream VertexArray::FindVectorStream(VertexUsage usage) const {
  const VertexElement* const element = VertexArrayFindElement(this, usage, 0);
  const bool fits =
      element && (element->type == VertexType::kFloat3 || element->type == VertexType::kFloat4);
  return fits ? FindStream(usage, 0) : VertexStream{};
}

void VertexArray::Resize(uint32_t count) {
  if (capacity < count) {
    Reallocate(stride, count);
    if (capacity < count) return;
  }
  this->count = count;
  size = count * stride;
}

void VertexArray::Reallocate(uint32_t stride, uint32_t capacity) {
  if (this->capacity == capacity && this->stride == stride) return;
  TrackedDelete(data);
  const size_t bytes = size_t{stride} * capacity;
  data = bytes ? static_cast<uint8_t*>(TrackedNew(bytes)) : nullptr;
  if (bytes && !data) {
    console::Print(kNoMemory);
    capacity = 0;
  }
  this->stride = stride;
  this->capacity = capacity;
  count = std::min<uint32_t>(count, capacity);
  size = count * stride;
  VertexArrayLayout(this);
}

void VertexArray::Clear() {
  ReleaseBuffer();
  TrackedDelete(data);
  data = nullptr;
  elements.clear();
  count = capacity = stride = size = 0u;
}

void VertexArray::RebuildBuffer() {
  ReleaseBuffer();
  if (create_buffer) buffer = create_buffer(this);
}

void VertexArray::ReleaseBuffer() { ReleaseGeometry(this, &buffer, release_buffer, kNoRelease); }

GUEST_ALIAS(0x82209958, VertexArrayInit, guest::Construct<VertexArray>);
GUEST_ALIAS(0x82209790, VertexArrayDestroy, guest::Destruct<VertexArray>);
GUEST_FUNCTION(0x82208738, VertexElementSize);
GUEST_FUNCTION(0x82208AF0, VertexArrayLayout);
GUEST_FUNCTION(0x82208A90, VertexArrayGetElement);
GUEST_FUNCTION(0x82208AC8, VertexArrayGetElementCount);
GUEST_ALIAS(0x82208870, VertexElementListCount, Vector<VertexElement>::size);
GUEST_ALIAS(0x82208848, VertexArrayGetCount, GetField<&VertexArray::count>);
GUEST_FUNCTION(0x82208850, VertexArrayGetBuffer);
GUEST_ALIAS(0x82209A20, DefWriteStream, VertexArray::AddElement);
GUEST_FUNCTION(0x82209148, VertexArrayRemoveElement);
GUEST_FUNCTION(0x82208998, VertexArrayFindElement);
GUEST_ALIAS(0x82208DC8, DefFindStream, VertexArray::FindStream);
GUEST_ALIAS(0x82208D68, DefResizeArray, VertexArray::Resize);
GUEST_ALIAS(0x82208CB8, VertexArrayRealloc, VertexArray::Reallocate);
GUEST_ALIAS(0x82209208, VertexArrayClear, VertexArray::Clear);
GUEST_ALIAS(0x82208918, VertexArrayRebuildBuffer, VertexArray::RebuildBuffer);
GUEST_ALIAS(0x822086D8, VertexArrayReleaseBuffer, VertexArray::ReleaseBuffer);

}  // namespace tavrin
