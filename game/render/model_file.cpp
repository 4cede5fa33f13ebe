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

}  // namespace

void BindSectionResources(RefPtr<RenderObject> object) {
  for (const MeshPart* part : object->parts)
    for (MeshSection* section : part->sections)
      if (const auto& material = object->materials[section->material])
        MeshSectionSetEffect(section, material->effect_name.c_str());
}

void FinishModel(RenderObject* object, const char* name, bool is_whole) {
  if (is_whole && std::all_of(object->parts.begin(), object->parts.end(), HasOnlyValidIndices))
    return BindSectionResources(object);
  guest::LogWarning("%s is a damaged model", name);
  RenderObjectReset(object);
}

GUEST_FUNCTION(0x8220D778, BindSectionResources);

}  // namespace tavrin
