#include "game/render/render_object.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "console/format.h"
#include "console/text.h"
#include "game/core/title.h"
#include "game/engine/screen_registry.h"
#include "game/render/frame.h"
#include "game/render/material.h"

namespace tavrin {
namespace {

constexpr title::Text kPartName{0x8202CFB8};

// How a model is read, by the extension of its file. Models that code makes have one too.
struct Format {
  title::Text extension;
  void (*load)(RenderObject* object, const char* path);
};
constexpr Format kFormats[] = {
    {{0x8202D370}, RenderObjectImportMesh},
    {{0x8202D368}, [](RenderObject*, const char*) {}},
    {{0x8202BC60}, RenderObjectLoadTextFile},
    {{0x8202BC58}, RenderObjectLoadPlainFile},
    {{0x820292B0}, RenderObjectLoadVersionedFile},
};

const Format* FindFormat(const char* path) {
  const char* const extension = std::strrchr(path, '.');
  if (!extension) return nullptr;
  const Format* const format = std::ranges::find_if(kFormats, [&](const Format& known) {
    return console::CompareNoCase(extension, known.extension) == 0;
  });
  return format == std::end(kFormats) ? nullptr : format;
}

void RenderObjectLoad(RenderObject* object) {
  std::optional<NoFrames> quiet;
  if (object->ready) quiet.emplace();  // read again: it may be recorded just now
  if (const Format* const format = object->named ? FindFormat(object->name()) : nullptr)
    format->load(object, object->name());
  object->MakeDrawable();
}

Vector<RefPtr<Material>>* RenderObjectGetMaterials(RenderObject* object) {
  return &object->materials;
}

void RenderObjectBuildGpuBuffers(RenderObject* object) {
  for (MeshPart* part : object->parts) {
    part->BuildIndexBuffer();
    part->vertices.RebuildBuffer();
  }
}
void RenderObjectRebuildVertexDeclarations(RenderObject* object) {
  if (!object->has_buffers) return;
  for (MeshPart* part : object->parts) part->BuildVertexDeclaration();
}

void RenderObjectReleaseGpuData(RenderObject* object) {
  for (MeshPart* part : object->parts) {
    part->ReleaseIndexBuffer();
    part->ReleaseVertexDeclaration();
    part->vertices.ReleaseBuffer();
  }
}

}  // namespace

RenderObject::RenderObject() { Reset(); }

RenderObject::~RenderObject() { ResizeParts(0); }

bool IsModelFile(const char* path) { return FindFormat(path); }

void RenderObject::Reset() {
  bounds = EmptyBox();
  primitive_count = 0u;
  materials.clear();
  ResizeMaterials(0);
  ResizeParts(0);
  ResizeParts(1);
  if (MeshPart* const part = GetPart(0)) part->ResizeSections(1);
}

MeshPart* RenderObject::GetPart(uint32_t index) const {
  return index < parts.size() ? parts[index].get() : nullptr;
}

void RenderObject::ResizeParts(uint32_t count) {
  while (parts.size() > count) {
    MeshPart* const part = parts.back();
    parts.pop_back();
    DeletePartLater(part);
  }
  const uint32_t missing = count - parts.size();
  for (uint32_t i = 0; i < missing; ++i) {
    auto* const part = new MeshPart;
    if (!part) return;
    char name[16];
    console::Format(name, kPartName, i);
    part->name = String(name);
    part->owner = this;
    parts.push_back(part);
  }
}

RefPtr<Material> RenderObject::GetMaterial(uint32_t index) const {
  return materials[std::min(index, materials.size() - 1)];
}

void RenderObject::ResizeMaterials(uint32_t count) {
  while (materials.size() > count + 1) materials.pop_back();
  while (materials.size() < count + 1) {
    RefPtr<Material> material = new Material;
    if (!material) return;
    materials.push_back(std::move(material));
  }
}

void RenderObject::UpdateBounds() {
  bounds = EmptyBox();
  for (MeshPart* part : parts) {
    part->ComputeBounds();
    bounds.Include(part->bounds.min);
    bounds.Include(part->bounds.max);
  }
}

void RenderObject::MakeDrawable() {
  if (!has_buffers) return;
  RenderObjectBuildGpuBuffers(this);
  RenderObjectRebuildVertexDeclarations(this);
}

GUEST_ALIAS(0x821FB870, RenderObjectCtor, guest::Construct<RenderObject>);
GUEST_ALIAS(0x821F9F18, RenderObjectDestroy, guest::Destruct<RenderObject>);
GUEST_ALIAS(0x821FBBF0, CreateRenderObject, Create<RenderObject>);
GUEST_ALIAS(0x821B8168, LoadNamedResourceInto, FindResource<RenderObject>);
GUEST_ALIAS(0x820E1240, GetOrLoadRenderObject, GetOrLoadResource<RenderObject>);
GUEST_ALIAS(0x821F9920, RenderObjectGetPart, RenderObject::GetPart);
GUEST_ALIAS(0x821F9A18, RenderObjectResizeParts, RenderObject::ResizeParts);
GUEST_FUNCTION(0x821F92F0, RenderObjectGetMaterials);
GUEST_ALIAS(0x821F9C28, RenderObjectGetMaterial, RenderObject::GetMaterial);
GUEST_ALIAS(0x821FA080, RenderObjectResizeMaterials, RenderObject::ResizeMaterials);
GUEST_ALIAS(0x821F9750, RenderObjectApplyPart, RenderObject::UpdateBounds);
GUEST_FUNCTION(0x821F95B8, RenderObjectBuildGpuBuffers);
GUEST_FUNCTION(0x821F9978, RenderObjectRebuildVertexDeclarations);
GUEST_FUNCTION(0x821F9670, RenderObjectReleaseGpuData);
GUEST_FUNCTION(0x821FBC88, RenderObjectLoad);
// We know no record of this class in the title, so its table stands for it.
GUEST_TABLE(RenderObject, 0x8202D010, {kGetClassRecord, Fn<GetClassRecord<0x8202D010>>},
            {kGetKind, Fn<GetKindOf<RenderObject>>},
            {kCompleteUnload, Fn<RenderObjectReleaseGpuData>},
            {kCompleteLoad, Fn<RenderObjectLoad>}, {kSerialize, Fn<RenderObjectSerialize>});

}  // namespace tavrin
