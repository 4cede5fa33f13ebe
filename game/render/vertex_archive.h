#pragma once

#include "game/core/bounding_box.h"
#include "game/engine/archive.h"
#include "game/render/vertex_array.h"

// Vertices in model files.
namespace tavrin {

bool SerializeBounds(Archive* archive, BoundingBox* box);

// The vertices as they lie in memory.
void SerializeVertexArray(VertexArray* array, Archive* archive);
// The same in about a third of the bytes. Positions, directions and the like lose some precision.
void SerializeVertexArrayPacked(VertexArray* array, Archive* archive);

}  // namespace tavrin
