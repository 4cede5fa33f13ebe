#include "game/render/model_file.h"

#include <algorithm>

#include "game/render/material.h"

namespace tavrin {
namespace {

bool HasOnlyValidIndices(const MeshPart* part) {
  const uint32_t count = part->vertices.count;
  return std::all_of(part->indices.begin(), part->indices.end(),
                     [&](uint32_t index) { return index < count; });
}

// A section ends where its part does, and a part of an unknown kind has none.
void MendSections(RenderObject* object, const char* name) {
  for (MeshPart* part : object->parts) {
    const PrimitiveType kind = part->primitive;
    if (kind < PrimitiveType::kPoints || kind > PrimitiveType::kTriangleStrip) {
      guest::LogWarning("%s: a part of kind %u can't be drawn", name, static_cast<uint32_t>(kind));
      part->ResizeSections(0);
    }
    const uint32_t size = part->indices.empty() ? +part->vertices.count : part->indices.size();
    for (MeshSection* section : part->sections) {
      const uint32_t first = std::min<uint32_t>(section->first, size);
      const uint32_t count = std::min<uint32_t>(section->count, size - first);
      if (count == section->count && section->material < object->materials.size()) continue;
      guest::LogWarning("%s: a section of a part names vertices or a material that don't exist",
                        name);
      section->first = first;
      section->count = count;
    }
  }
}

// Binds each section to the effect that its material names.
void BindSectionResources(RefPtr<RenderObject> object) {
  const auto& materials = object->materials;
  for (const MeshPart* part : object->parts)
    for (MeshSection* section : part->sections)
      if (section->material < materials.size() && materials[section->material])
        section->SetEffect(materials[section->material]->effect_name.c_str());
}

}  // namespace

void FinishModel(RenderObject* object, const char* name, bool is_whole) {
  if (is_whole && std::all_of(object->parts.begin(), object->parts.end(), HasOnlyValidIndices)) {
    MendSections(object, name);
    return BindSectionResources(object);
  }
  guest::LogWarning("%s is a damaged model", name);
  object->Reset();
}

GUEST_FUNCTION(0x8220D778, BindSectionResources);

}  // namespace tavrin
