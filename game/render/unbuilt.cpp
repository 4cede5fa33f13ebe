#include "game/render/mesh_part.h"
#include "game/render/resource_classes.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] void DrawMeshSection(MeshPart*, uint32_t) { UNBUILT(); }
[[gnu::weak]] uint32_t DefPartSectionPrimitiveCount(const MeshPart*, uint32_t) { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateRenderObject() { return UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateFont() { return UNBUILT(); }

}  // namespace tavrin
