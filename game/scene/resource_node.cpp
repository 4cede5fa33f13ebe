#include "game/scene/resource_node.h"

#include "game/core/field.h"
#include "game/engine/resource_cache.h"
#include "game/render/gfx.h"
#include "game/render/material.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"

namespace tavrin {
namespace {

void DrawSection(ResourceNode* node, MeshPart* part, uint32_t index) {
  const MeshSection& section = *part->sections[index];
  RefPtr<RenderResource> effect = section.effect;
  if (!effect) effect = FindResource<RenderResource>(kStandardEffect);
  RefPtr<Material> material = node->material;
  if (!material) material = node->model->GetMaterial(section.material);
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, part->transform);
  GfxSubmitToCurrent(node, part, index, effect.get(), material.get(), node->layer, false);
  GfxPopMatrix(MatrixStack::kModelView);
}

void DrawPart(ResourceNode* node, MeshPart* part) {
  for (uint32_t i = 0; part && i < part->sections.size(); ++i) DrawSection(node, part, i);
}

void ResourceNodeDrawContent(ResourceNode* node) {
  RenderObject* const model = node->model.get();
  if (!model || !model->IsReady()) return;
  if (node->unit_size) {
    const float extent = LargestBoxExtent(model->bounds);
    GfxPushMatrix(MatrixStack::kModelView);
    GfxScaleUniform(MatrixStack::kModelView, extent != 0 ? 1 / extent : 1);
  }
  GfxSetBlendMode(node->blend);
  if (node->single_part)
    DrawPart(node, model->GetPart(node->part));
  else
    for (uint32_t i = 0; i < model->parts.size(); ++i) DrawPart(node, model->parts[i]);
  if (node->unit_size) GfxPopMatrix(MatrixStack::kModelView);
  GfxSetBlendMode(BlendMode::kOpaque);
}

}  // namespace

void ResourceNode::SetResourceByName(const char* path) {
  model = GetOrLoadResource<RenderObject>(path);
}

GUEST_ALIAS(0x821F4ED0, ResourceNodeConstruct, guest::Construct<ResourceNode>);
GUEST_ALIAS(0x821F4F38, ResourceNodeDestruct, guest::Destruct<ResourceNode>);
GUEST_ALIAS(0x821F5000, ResourceNodeDelete, guest::Delete<ResourceNode>);
GUEST_ALIAS(0x821F4FF0, ResourceNodeSetResource, SetField<&ResourceNode::model>);
GUEST_ALIAS(0x821F4FF8, ResourceNodeSetBoundObject, SetField<&ResourceNode::material>);
GUEST_ALIAS(0x821F4EC8, ResourceNodeSetModeWord, SetField<&ResourceNode::blend>);
GUEST_ALIAS(0x821F5268, ResourceNodeSetResourceByName, ResourceNode::SetResourceByName);
GUEST_FUNCTION(0x821F5050, ResourceNodeDrawContent);
GUEST_TABLE(ResourceNode, 0x8202C620, {kDrawContent, Fn<ResourceNodeDrawContent>});

}  // namespace tavrin
