#pragma once

#include "game/core/ref_counted_object.h"

namespace console {
struct Device;
struct TextureHeader;
}  // namespace console

namespace tavrin {

struct Camera;
struct MatrixStacks;
struct MeshPart;
struct RenderContext;

// Lets all enabled contexts record what they show. Main thread, once a frame.
void GfxBeginFrame();
// Completes loaded resources, draws the frame that was recorded last and presents it. Does nothing
// until there is a device. The presenter's thread.
void GfxEndFrame();
// True while it completes loaded resources.
bool IsRendererFinishingLoads();

// From now on the context is drawn, in the order of priorities; those of one priority in the order
// in which they came. It leaves the list once nobody else holds it. A changed priority takes effect
// at the next registration.
void RegisterRenderContext(RenderContext* context);
// Until it is unlocked, the list stays as it is, and no other thread records or draws a frame.
void LockRenderContextList();
void UnlockRenderContextList();
struct NoFrames {
  NoFrames() { LockRenderContextList(); }
  ~NoFrames() { UnlockRenderContextList(); }
  NoFrames(const NoFrames&) = delete;
};

// Destroys a part of a model once no recorded frame can show it any more.
void DeletePartLater(MeshPart* part);
// Keeps what has just been replaced for as long, or the next frame to be drawn, which was recorded
// with it, would show neither the old nor the new. Main thread.
void KeepWhileShown(RefPtr<RefCountedObject> object);

// The contexts record into one buffer of draws while the other is drawn.
int32_t GetWriteBufferIndex();
int32_t GetDrawBufferIndex();

// For effects: the camera of the context that is being drawn, or null, and the matrices of the
// draw.
Camera* GetDrawCamera();
MatrixStacks* GetFrameMatrixStacks();

// Set once by the graphics start-up.
void SetGraphicsDevice(console::Device* device, console::TextureHeader* front_buffer);

}  // namespace tavrin
