/*
 * Turns the console's vertex layouts and buffers into what the back end takes, and issues the
 * draws. A layout is translated once, when it is made, and binding copies the result into the
 * device. Each draw goes through PrepareDraw, which copies the bound vertices in host byte order
 * and then hands over targets, states and vertices. Draws of one frame can share a copy, whose
 * place is kept in the buffer's header.
 */
#include <algorithm>
#include <cstring>

#include "console/d3d_device.h"
#include "console/texture_layout.h"
#include "runtime/gpu/program.h"

// Vertices, and the draws that use them.
namespace console {
namespace {

using kiv::gpu::ElementType;
using kiv::gpu::Place;
using kiv::gpu::Primitive;

// The type of an element: bits 0 to 5 are the chip's number of its form, 6 and 7 the byte order; it
// is a whole number with bit 9, and bits 16 to 23 give the order of its components.
struct ElementForm {
  uint32_t number;
  // Bit 9 of the type chooses between the two; forms that hold floats have the same in both.
  ElementType fraction, whole;
  // In bytes.
  uint32_t size;
};
constexpr ElementForm kForms[] = {
    {6, ElementType::kFraction4, ElementType::kBytes4, 4},
    {25, ElementType::kFractions2, ElementType::kShorts2, 4},
    {26, ElementType::kFractions4, ElementType::kShorts4, 8},
    {31, ElementType::kHalfs2, ElementType::kHalfs2, 4},
    {32, ElementType::kHalfs4, ElementType::kHalfs4, 8},
    {36, ElementType::kFloat, ElementType::kFloat, 4},
    {37, ElementType::kFloat2, ElementType::kFloat2, 8},
    {57, ElementType::kFloat3, ElementType::kFloat3, 12},
    {38, ElementType::kFloat4, ElementType::kFloat4, 16},
};
constexpr uint32_t kColourOrder = 0x18;  // blue lies first
constexpr uint32_t kEndOfElements = 0xFF;

void Add(VertexForm& layout, const VertexElement& element) {
  const uint32_t type = element.type, offset = element.offset;
  const auto* const form = std::ranges::find(kForms, type & 63, &ElementForm::number);
  const int location = kiv::gpu::AttributeLocation(
      static_cast<kiv::gpu::VertexUsage>(element.usage), element.usage_index);
  // An element that can't be used is skipped alone, and the rest of the layout still works. The
  // test of form must come before its first use below.
  if (form == std::end(kForms) || element.stream != 0u || location < 0 ||
      layout.format.count == std::size(layout.format.elements)) {
    guest::LogError("vertex element of type %08X for usage %u is left out", type, element.usage);
    return;
  }
  // Type 0x219, for example, has form 25 and bit 9 set, which gives kShorts2.
  ElementType as = type >> 9 & 1 ? form->whole : form->fraction;
  if (as == ElementType::kFraction4 && (type >> 16 & 0xFF) == kColourOrder)
    as = ElementType::kColour;
  layout.format.elements[layout.format.count++] = {static_cast<uint8_t>(location), as,
                                                   static_cast<uint16_t>(offset)};
  if (static_cast<TextureFormat::Swap>(type >> 6 & 3) == TextureFormat::Swap::kIn16Bits) {
    // An element of 8 bytes at offset 12 marks words 3 and 4. The limit of 64 keeps the shift
    // within the mask.
    for (uint32_t word = offset / 4; word < std::min((offset + form->size) / 4, 64u); ++word)
      layout.half_words |= uint64_t{1} << word;
  }
}

// Copies the contents of a buffer for this frame, in the host's byte order. False when it is empty.
bool Copy(BufferHeader& buffer, uint32_t stride, uint64_t half_words, Place* place) {
  const uint32_t frame = kiv::gpu::FrameNumber(), size = buffer.size;
  // The offset must be a multiple of the stride, as vertices are counted from the start of the
  // block: a copy at 96 serves a stride of 32, but one of 36 needs a new copy.
  if (buffer.copied_frame == frame && buffer.copy_offset % stride == 0) {
    *place = {buffer.copy_block, buffer.copy_offset};
    return true;
  }
  if (!buffer.data || !size) return false;
  const void* const data = guest::ToHost(buffer.data);
  std::byte* const copy = kiv::gpu::Reserve(size, stride, place);
  // Turns every word around as if it were one value of 32 bits. Where a word holds two of 16 bits,
  // this also exchanges them: bytes A B C D become D C B A, and the loop below makes that B A D C.
  SwapBytes(TextureFormat::Swap::kIn32Bits, copy, data, size);
  for (uint32_t word = 0; half_words >> word; ++word) {
    if (!(half_words >> word & 1)) continue;
    // Visits the same word of each vertex: word 3 with a stride of 24 lies at 12, 36, 60 and so
    // on. A word cut off by the end of the buffer is left alone.
    for (uint32_t at = word * 4; at + 4 <= size; at += stride)
      SwapBytes(TextureFormat::Swap::kHalves, copy + at, copy + at, 4);
  }
  buffer.copy_block = place->block;
  buffer.copy_offset = place->offset;
  buffer.copied_frame = frame;
  return true;
}

// Gives the back end what a draw needs, and returns how many vertices there are.
uint32_t PrepareDraw(Device* device, uint32_t primitive) {
  BufferHeader* const vertices = device->vertices;
  const uint32_t stride = device->stride;
  // Types 1 to 6 pass. 0 wraps around to a huge number and fails too.
  if (primitive - 1 > 5) {
    guest::LogError("primitives of type %u can't be drawn", primitive);
    return 0;
  }
  Place place;
  // Comes before the calls that follow, so a draw without vertices leaves the back end as it was.
  // The 0 returned makes the callers skip their draw.
  if (!vertices || !stride || !Copy(*vertices, stride, device->half_words, &place)) return 0;
  UseTargets(device);
  UseStates(device);
  kiv::gpu::SetVertices(place, stride, device->format);
  // Counts whole vertices: 100 bytes with a stride of 32 make 3.
  return vertices->size / stride;
}

}  // namespace

VertexLayout* CreateVertexLayout(const VertexElement* elements) {
  // The braces zero the element count and half_words, which Add builds on.
  auto* const layout = new VertexForm{};
  if (!layout) return nullptr;
  layout->kind = GpuResource::kVertexLayout;
  layout->references = 1;
  // The list has to end with an element of stream 0xFF, as nothing else stops the loop.
  for (; elements->stream != kEndOfElements; ++elements) Add(*layout, *elements);
  return layout;
}

// Copies what draws need, so the device keeps no pointer to the layout. Null leaves the last one
// in force.
void BindVertexLayout(Device* device, const VertexLayout* layout) {
  if (!layout) return;
  const auto* const form = static_cast<const VertexForm*>(layout);
  device->format = form->format;
  device->half_words = form->half_words;
}

void BindVertexStream(Device* device, uint32_t stream, BufferHeader* buffer, uint32_t offset,
                      uint32_t stride, uint32_t /*mask*/) {
  if (stream != 0 || offset != 0) {
    guest::LogError("only the start of a vertex buffer can be bound, as stream 0");
    return;
  }
  // No reference is taken here, unlike with targets, so the buffer must outlive the draws that use
  // it.
  device->vertices = buffer;
  device->stride = stride;
}

void BindIndexBuffer(Device* device, BufferHeader* buffer) { device->indices = buffer; }

void DrawVertexRange(Device* device, uint32_t primitive, uint32_t first, uint32_t count) {
  const uint32_t there = PrepareDraw(device, primitive);
  // Also keeps the subtraction from wrapping: of 100 vertices, a draw of 30 from 90 gets 10, and
  // one from 100 gets none.
  if (first < there)
    kiv::gpu::Draw(static_cast<Primitive>(primitive), first, std::min(count, there - first));
}

void DrawIndexRange(Device* device, uint32_t primitive, int32_t /*base_vertex*/, uint32_t first,
                    uint32_t count) {
  BufferHeader* const indices = device->indices;
  Place place;
  // Indices are words of 32 bits, so 4 serves as the stride and no halves need putting back.
  if (!indices || !PrepareDraw(device, primitive) || !Copy(*indices, 4, 0, &place)) return;
  const uint32_t there = indices->size / 4;
  if (first >= there) return;
  kiv::gpu::SetIndices(place);
  kiv::gpu::DrawIndexed(static_cast<Primitive>(primitive), first, std::min(count, there - first));
}

}  // namespace console
