#pragma once

#include <cstdint>

namespace tavrin {

struct MeshPart;

// Draws one section with what the device is set to. Nothing without a part, or before it is loaded.
void DrawMeshSection(MeshPart* part, uint32_t section);
uint32_t DefPartSectionPrimitiveCount(const MeshPart* part, uint32_t section);

}  // namespace tavrin
