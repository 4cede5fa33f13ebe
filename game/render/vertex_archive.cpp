// Vertices in files: as they lie in memory, or packed into fewer bytes.
#include "game/render/vertex_archive.h"

#include "game/core/conversion.h"
#include "game/core/title.h"

namespace tavrin {
namespace {

constexpr title::Float kPositionScale{0x820100E0}, kPositionUnit{0x8200FDB0};
constexpr float kColourScale = 255, kColourUnit = 1.0f / 255;
constexpr title::Float kDirectionScale{0x8202EB68}, kDirectionUnit{0x820100D0};
constexpr title::Float kTextureScale{0x8202EB6C}, kTextureUnit{0x8202EB70};
constexpr title::Double kShortest{0x8200C010};

// How the values of an element are packed.
enum class Packing { kNone, kPosition, kColour, kDirection, kBinormal, kTexture };

Packing PackingOf(const VertexElement& element) {
  const VertexUsage usage = element.usage;
  if (element.type == VertexType::kFloat2 && usage == VertexUsage::kTexture)
    return Packing::kTexture;
  if (element.type != VertexType::kFloat3) return Packing::kNone;
  switch (usage) {
    case VertexUsage::kPosition:
      return element.index == 0u ? Packing::kPosition : Packing::kNone;
    case VertexUsage::kColour:
      return Packing::kColour;
    case VertexUsage::kNormal:
    case VertexUsage::kTangent:
      return Packing::kDirection;
    case VertexUsage::kBinormal:
      return Packing::kBinormal;
    default:
      return Packing::kNone;
  }
}

uint32_t PackedSize(const VertexElement& element) {
  constexpr uint32_t kSizes[] = {0, 6, 3, 6, 1, 4};
  const Packing packing = PackingOf(element);
  return packing == Packing::kNone ? uint32_t{element.size} : kSizes[static_cast<int>(packing)];
}
uint32_t PlainSize(const VertexElement& element) { return element.size; }

void SerializeVertexElement(Archive* archive, VertexElement* element) {
  Serialize(archive, &element->usage);
  Serialize(archive, &element->index);
  Serialize(archive, &element->type);
  Serialize(archive, &element->size);
  Serialize(archive, &element->offset);
  Serialize(archive, &element->stride);
}

bool SerializeVertexElements(Archive* archive, Vector<VertexElement>* elements) {
  const uint32_t count = SerializeCount(archive, elements->size(), 24);
  if (archive->IsReading() && count) elements->resize(count);
  for (VertexElement& element : *elements) SerializeVertexElement(archive, &element);
  return true;
}

// The beginning of both forms. When reading, makes room for the vertices, or notes that there can't
// be that many.
void SerializeLayout(VertexArray* array, Archive* archive,
                     uint32_t (*stored_size)(const VertexElement&)) {
  Be<uint32_t> count = array->count, reserved, stride = array->stride, size = array->size;
  for (auto* value : {&count, &reserved, &stride, &size}) Serialize(archive, value);
  if (archive->IsReading()) array->Clear();
  SerializeVertexElements(archive, &array->elements);
  if (!archive->IsReading()) return;

  uint64_t own_stride = 0, stored_stride = 0;
  for (VertexElement& element : array->elements) {
    if (element.size != VertexElementSize(element.type)) archive->is_damaged = true;
    own_stride += element.size;
    stored_stride += stored_size(element);
  }
  const uint64_t own_size = own_stride * count, stored = stored_stride * count;
  if (own_stride != stride || own_size != size || stored > archive->Rest() ||
      (count != 0u && stride == 0u))
    archive->is_damaged = true;
  if (archive->is_damaged) return array->Clear();
  array->Reallocate(stride, count);
  array->Resize(count);
}

// Carries vertices in packed form, one value after the other.
class PackedVertices {
 public:
  PackedVertices(VertexArray* array, Archive* archive)
      : array_(*array),
        archive_(archive),
        reads_(archive->IsReading()),
        normals_(array->FindVectorStream(VertexUsage::kNormal)),
        tangents_(array->FindVectorStream(VertexUsage::kTangent)) {}

  void SerializeAll() {
    SerializeBox();
    for (uint32_t vertex = 0; vertex < array_.count; ++vertex)
      for (const VertexElement& element : array_.elements) {
        void* const place = element.data + element.offset + size_t{vertex} * element.stride;
        SerializeElement(element, static_cast<Be<float>*>(place), vertex);
      }
  }

 private:
  // Positions are stored as fractions of the box around them, or of 1 where it is smaller.
  void SerializeBox() {
    BoundingBox box = EmptyBox();
    if (const auto positions = array_.FindVectorStream(VertexUsage::kPosition);
        positions && archive_->stream && !reads_)
      for (uint32_t i = 0; i < array_.count; ++i) box.Include(positions.At<Vector3>(i));
    SerializeBounds(archive_, &box);
    const Float3 min = box.min, extent = Float3(box.max) - min;
    const float extents[] = {extent.x, extent.y, extent.z}, starts[] = {min.x, min.y, min.z};
    for (int axis = 0; axis < 3; ++axis) {
      const float length = std::fabs(extents[axis]);
      extents_[axis] = length > 1 ? length : 1;
      starts_[axis] = starts[axis];
    }
  }

  void SerializeElement(const VertexElement& element, Be<float>* values, uint32_t vertex) {
    switch (PackingOf(element)) {
      case Packing::kNone:
        SerializeBytes(archive_, values, element.size);
        break;
      case Packing::kPosition:
        for (int axis = 0; axis < 3; ++axis) SerializePosition(&values[axis], axis);
        break;
      case Packing::kColour:
        for (int i = 0; i < 3; ++i) SerializeScaled<uint8_t>(&values[i], kColourScale, kColourUnit);
        break;
      case Packing::kDirection:
        for (int i = 0; i < 3; ++i)
          SerializeScaled<int16_t>(&values[i], kDirectionScale, kDirectionUnit);
        break;
      case Packing::kTexture:
        for (int i = 0; i < 2; ++i)
          SerializeScaled<int16_t>(&values[i], kTextureScale, kTextureUnit);
        break;
      case Packing::kBinormal:
        if (normals_ && tangents_)
          SerializeBinormal(reinterpret_cast<Vector3*>(values), vertex);
        else
          SerializeBytes(archive_, values, element.size);
        break;
    }
  }

  void SerializePosition(Be<float>* value, int axis) {
    const float start = starts_[axis], extent = extents_[axis];
    Be<uint16_t> stored = ToWrapped<uint16_t>((*value - start) / extent * kPositionScale);
    Serialize(archive_, &stored);
    if (reads_) *value = MulAdd(stored * extent, kPositionUnit, start);
  }

  template <class T>
  void SerializeScaled(Be<float>* value, float scale, float unit) {
    const float scaled = *value * scale;
    Be<T> stored = sizeof(T) == 1 ? ToWrapped<T>(scaled) : static_cast<T>(ToInt(scaled));
    Serialize(archive_, &stored);
    if (reads_) *value = stored * unit;
  }

  // Only the binormal's side is stored. The vertices in memory are changed in the same way, so that
  // they equal those that are read later.
  void SerializeBinormal(Vector3* binormal, uint32_t vertex) {
    Float3 direction = FindBinormal(vertex);
    const Float3 old = *binormal;
    Be<bool> same = old.x * direction.x + old.y * direction.y + old.z * direction.z > 0;
    Serialize(archive_, &same);
    if (archive_->stream) *binormal = same ? direction : direction * -1;
  }
  Float3 FindBinormal(uint32_t vertex) const {
    const Float3 n = normals_.At<Vector3>(vertex), t = tangents_.At<Vector3>(vertex);
    const Float3 cross{MulAdd(n.y, t.z, -(n.z * t.y)), MulAdd(n.z, t.x, -(n.x * t.z)),
                       MulAdd(n.x, t.y, -(n.y * t.x))};
    const float length = Length(cross);
    return length < kShortest ? Float3{0, 1, 0} : cross * (1 / length);
  }

  VertexArray& array_;
  Archive* const archive_;
  const bool reads_;
  const VertexStream normals_, tangents_;
  float starts_[3], extents_[3];
};

}  // namespace

bool SerializeBounds(Archive* archive, BoundingBox* box) {
  for (Vector3* corner : {&box->min, &box->max})
    for (Be<float>* value : {&corner->x, &corner->y, &corner->z}) Serialize(archive, value);
  return true;
}

void SerializeVertexArray(VertexArray* array, Archive* archive) {
  SerializeLayout(array, archive, PlainSize);
  if (array->size != 0u) SerializeBytes(archive, array->data, array->size);
}

void SerializeVertexArrayPacked(VertexArray* array, Archive* archive) {
  Be<uint16_t> version = 256;
  Serialize(archive, &version);
  SerializeLayout(array, archive, PackedSize);
  PackedVertices(array, archive).SerializeAll();
}

GUEST_FUNCTION(0x821F9538, SerializeBounds);
GUEST_FUNCTION(0x82208898, SerializeVertexElement);
GUEST_FUNCTION(0x82209BB8, SerializeVertexElements);
GUEST_FUNCTION(0x82209DD0, SerializeVertexArray);
GUEST_FUNCTION(0x82209EC0, SerializeVertexArrayPacked);

}  // namespace tavrin
