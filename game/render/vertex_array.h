#pragma once

#include "console/gpu_resource.h"
#include "game/core/types.h"
#include "game/core/vector.h"

namespace tavrin {

enum class VertexUsage : uint32_t {
  kPosition = 0,
  kNormal = 3,
  kTexture = 5,
  kTangent = 6,
  kBinormal = 7,
  kColour = 10,
};
// How a value is stored. Files have others too, of 4 or 8 bytes.
enum class VertexType : uint32_t { kFloat, kFloat2, kFloat3, kFloat4 };

// One value of each vertex, such as its normal, and where that lies.
struct VertexElement {
  Ptr<uint8_t> data;      // +0: as in the array
  Be<VertexUsage> usage;  // +4
  Be<uint32_t> index;     // among those of the same usage
  Be<VertexType> type;
  Be<uint32_t> size, offset;  // +16: in bytes
  Be<uint32_t> stride;        // +24: as in the array
};
GUEST_SIZE(VertexElement, 28);

// The values of one element: where the first vertex has its own, and how far it is to the next.
struct VertexStream {
  Ptr<uint8_t> first;
  Be<uint32_t> stride;

  explicit operator bool() const { return first.address() != 0; }
  template <class T>
  T& At(uint32_t vertex) const {
    return *reinterpret_cast<T*>(first + size_t{vertex} * stride);
  }
};
GUEST_SIZE(VertexStream, 8);

// Vertices, one after another, and what each consists of. To fill one: add the elements, set how
// many vertices there are, then find the elements and write their values.
struct VertexArray {
  VertexArray();
  ~VertexArray();
  VertexArray(const VertexArray&) = delete;
  VertexArray& operator=(const VertexArray&) = delete;

  Be<uint32_t> count, capacity;    // in vertices
  Be<uint32_t> stride;             // +8: bytes of a vertex
  Be<uint32_t> size;               // +12: bytes of all
  Vector<VertexElement> elements;  // +16
  Ptr<uint8_t> data;               // +32: null when there are none, or no memory
  FunctionPtr<console::BufferHeader*(VertexArray*)> create_buffer;  // +36
  FunctionPtr<void(VertexArray*)> release_buffer, update_buffer;
  Ptr<console::BufferHeader> buffer;  // +48: what the graphics chip reads
  Be<bool> unused_52;

  // Adds an element before another one, or as the last for -1, in place of one with the same usage
  // and index. The vertices have no values afterwards.
  void AddElement(VertexUsage usage, uint32_t index, VertexType type, int32_t position);
  // Empty when there is no such element, or no vertex.
  VertexStream FindStream(VertexUsage usage, uint32_t index) const;
  // The first element of a usage, if it has three floats or four.
  VertexStream FindVectorStream(VertexUsage usage) const;
  // Sets how many vertices there are. If that is more than there ever were, all lose their
  // values.
  void Resize(uint32_t count);
  // The same with memory for exactly `capacity` vertices, for elements of a known size.
  void Reallocate(uint32_t stride, uint32_t capacity);
  void Clear();

  // Gives the graphics chip the vertices as they are now, or takes them away.
  void RebuildBuffer();
  void ReleaseBuffer();
};
GUEST_SIZE(VertexArray, 56);

uint32_t VertexElementSize(VertexType type);

}  // namespace tavrin
