// Models in binary files: each of two forms has its own kind of file, and the packed one also
// serves inside larger files.
#include <algorithm>
#include <string>

#include "game/core/title.h"
#include "game/engine/game_file.h"
#include "game/render/material.h"
#include "game/render/model_file.h"
#include "game/render/vertex_archive.h"

namespace tavrin {
namespace {

constexpr title::Text kClassName{0x82007D28};
constexpr uint32_t kSmallestPart = 154, kSmallestMaterial = 128;  // bytes in a file

bool SerializeStringObject(Archive* archive, String* text) {
  const bool reading = archive->IsReading();
  const std::string_view old = *text;
  Be<uint16_t> length = reading ? 0 : static_cast<uint16_t>(old.size());
  Serialize(archive, &length);
  if (reading) {
    std::string bytes(length, '\0');
    if (archive->stream->Read(bytes.data(), length) != length) archive->is_damaged = true;
    *text = String(bytes.c_str());
  } else if (archive->stream) {
    archive->stream->Write(old.data(), length);
  } else {
    archive->size += length;
  }
  return true;
}

void MeshSectionSerialize(MeshSection* section, Archive* archive) {
  Serialize(archive, &section->material);
  Serialize(archive, &section->first);
  Serialize(archive, &section->count);
}

// Short lists of small indices take 16 bits for each.
void SerializeIndexList(MeshPart* part, Archive* archive) {
  auto& indices = part->indices;
  const bool is_small =
      indices.size() < 0xFFFF &&
      std::all_of(indices.begin(), indices.end(), [](uint32_t index) { return index <= 0xFFFF; });
  Be<uint32_t> has_halves = is_small;
  Serialize(archive, &has_halves);
  if (has_halves == 0u) {
    SerializeList(archive, &indices);
    return;
  }
  Vector<Be<uint16_t>> halves;
  halves.reserve(indices.size());
  if (!archive->IsReading())
    for (uint32_t index : indices) halves.push_back(static_cast<uint16_t>(index));
  SerializeList(archive, &halves);
  if (!archive->IsReading()) return;
  indices.resize(halves.size());
  std::copy(halves.begin(), halves.end(), indices.begin());
}

template <bool kPacked>
void SerializePart(MeshPart* part, Archive* archive) {
  if (kPacked) {
    Be<uint16_t> version = 256;
    Serialize(archive, &version);
  }
  SerializeStringObject(archive, &part->name);
  SerializeBounds(archive, &part->bounds);
  SerializeBounds(archive, &part->own_bounds);
  Serialize(archive, &part->primitive);
  Serialize(archive, &part->unused_80);
  SerializeBytes(archive, &part->transform, sizeof part->transform);
  if (kPacked) {
    SerializeVertexArrayPacked(&part->vertices, archive);
    SerializeIndexList(part, archive);
  } else {
    SerializeVertexArray(&part->vertices, archive);
    SerializeList(archive, &part->indices);
  }
  const uint32_t sections = SerializeCount(archive, part->sections.size(), 12);
  if (archive->IsReading()) part->ResizeSections(sections);
  for (MeshSection* section : part->sections) MeshSectionSerialize(section, archive);
  SerializeList(archive, &part->unused_248);
}

template <bool kPacked>
void SerializeModel(RenderObject* object, Archive* archive) {
  const bool reading = archive->IsReading();
  SerializeBounds(archive, &object->bounds);
  const uint32_t parts = SerializeCount(archive, object->parts.size(), kSmallestPart);
  if (reading) {
    object->ResizeParts(0);
    object->ResizeParts(parts);
  }
  for (MeshPart* part : object->parts) SerializePart<kPacked>(part, archive);

  const uint32_t materials = SerializeCount(archive, object->materials.size(), kSmallestMaterial);
  if (reading) object->ResizeMaterials(materials);
  for (uint32_t i = 0; i < materials; ++i) MaterialSerialize(object->materials[i].get(), archive);
  if (!reading) return;

  FinishModel(object, object->name(), !archive->is_damaged);
  object->primitive_count = 0u;
  for (const MeshPart* part : object->parts) object->primitive_count += part->CountPrimitives();
}

template <auto kSerialize>
void Load(RenderObject* object, const char* path) {
  const FileContent file(path);
  if (!file.data()) return;
  MemoryStream stream(file.data(), file.size());
  Archive archive(&stream);
  kSerialize(object, &archive);
}

}  // namespace

void RenderObjectSerializePlain(RenderObject* object, Archive* archive) {
  SerializeModel<false>(object, archive);
}

void RenderObjectSerializeVersioned(RenderObject* object, Archive* archive) {
  Be<uint32_t> magic = 0x56534331u;  // "VSC1"
  Be<uint16_t> version = 1;
  Serialize(archive, &magic);
  Serialize(archive, &version);
  SerializeModel<true>(object, archive);
}

void RenderObjectLoadPlainFile(RenderObject* object, const char* path) {
  Load<RenderObjectSerializePlain>(object, path);
}
void RenderObjectLoadVersionedFile(RenderObject* object, const char* path) {
  Load<RenderObjectSerializeVersioned>(object, path);
}

void RenderObjectSerialize(RenderObject* object, Archive* archive) {
  PathBuffer class_name(std::string_view(kClassName, 5)), name(object->name());
  Serialize(archive, &class_name);
  Serialize(archive, &name);
  if (archive->IsReading()) object->SetName(name.c_str());
  Serialize(archive, &object->has_buffers);
  RenderObjectSerializeVersioned(object, archive);
  if (archive->IsReading()) object->MakeDrawable();
  object->SetReady(true);
}

GUEST_FUNCTION(0x82207728, SerializeStringObject);
GUEST_ALIAS(0x82207E38, SerializeU16List, SerializeList<Be<uint16_t>>);
GUEST_FUNCTION(0x8220B8D8, MeshSectionSerialize);
GUEST_FUNCTION(0x82208338, SerializeIndexList);
GUEST_ALIAS(0x822081E8, SerializeMeshPart, SerializePart<false>);
GUEST_ALIAS(0x82208578, SerializeMeshPartPacked, SerializePart<true>);
GUEST_FUNCTION(0x821FB0C8, RenderObjectSerializePlain);
GUEST_FUNCTION(0x821FB3E0, RenderObjectSerializeVersioned);
GUEST_FUNCTION(0x821FB728, RenderObjectSerialize);
GUEST_FUNCTION(0x821FBA30, RenderObjectLoadPlainFile);
GUEST_FUNCTION(0x821FBAD8, RenderObjectLoadVersionedFile);

}  // namespace tavrin
