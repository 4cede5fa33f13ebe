#pragma once

#include "console/format.h"
#include "game/render/mesh_part.h"

// What the graphics chip gets from a part: copies of its vertices and indices in physical memory,
// and the form of a vertex. Parts and vertex arrays call these through their fields.
namespace tavrin {

// The type of values that the graphics chip knows by this number.
VertexType DeclTypeToVertexType(uint32_t type);

// Null when there is nothing to hold, or no memory.
console::BufferHeader* CreatePartIndexBuffer(MeshPart* part);
console::BufferHeader* CreateStreamVertexBuffer(VertexArray* array);
console::VertexLayout* CreatePartVertexDeclaration(MeshPart* part);

// The caller clears the field afterwards.
void ReleasePartIndexBuffer(MeshPart* part);
void ReleasePartVertexDeclaration(MeshPart* part);
void ReleaseStreamVertexBuffer(VertexArray* array);

// Copies the vertices to the buffer that exists already.
void RefreshStreamVertexBuffer(VertexArray* array);

// Releases what a field holds, if anything, and clears it.
template <class Owner, class T>
void ReleaseGeometry(Owner* owner, Ptr<T>* field, const FunctionPtr<void(Owner*)>& release,
                     const char* no_release) {
  if (!*field) return;
  if (release)
    release(owner);
  else
    console::Print(no_release);
  *field = nullptr;
}

}  // namespace tavrin
