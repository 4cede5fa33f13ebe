#include "game/ui/dual_texture_node.h"

#include "game/engine/resource_cache.h"
#include "game/render/gpu_surface.h"

namespace tavrin {

DualTextureNode::DualTextureNode()
    : front(GetOrLoadResource<GpuSurface>(title::Text{0x8202C3A0})),
      back(GetOrLoadResource<GpuSurface>(title::Text{0x8202C3C0})) {}

DualTextureNode::~DualTextureNode() = default;

GUEST_ALIAS(0x821F1658, DualTextureNodeConstruct, guest::Construct<DualTextureNode>);
GUEST_ALIAS(0x821F1800, DualTextureNodeDestruct, guest::Destruct<DualTextureNode>);
GUEST_ALIAS(0x821F18A8, DualTextureNodeDelete, guest::Delete<DualTextureNode>);
GUEST_TABLE(DualTextureNode, 0x8202C3E0);

}  // namespace tavrin
