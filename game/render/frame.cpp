#include "game/render/frame.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "game/core/globals.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/render/mesh_part.h"
#include "game/render/render_target_set.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<RefPtr<RenderContext>>> kContexts{0x82703AA4};
// The first is held while contexts are drawn, the second while they record, so that both go on side
// by side. Take both, in this order, to change the list or anything that both sides read.
constexpr title::Global<guest::CriticalSection> kContextsLock{0x8270424C};
constexpr title::Global<guest::CriticalSection> kFrameLock{0x82704268};

// Guarded by the frame lock. The stamps say in which frame each buffer was filled last.
constexpr title::Global<Atomic<int32_t>> kWriteIndex{0x826A242C}, kReadIndex{0x82703A90};
constexpr title::Global<Be<int32_t>> kStamps{0x82703A94};

constexpr title::Global<RefPtr<Camera>> kPassCamera{0x82703AB8};
constexpr title::Global<MatrixStacks> kFrameMatrices{0x82703AC0};
constexpr title::Global<Ptr<console::Device>> kDevice{0x82703A6C};
constexpr title::Global<Ptr<console::TextureHeader>> kFrontBuffer{0x82703A8C};
constexpr title::Global<Atomic<bool>> kFinishingLoads{0x82703AA0};

bool RenderContextPriorityLess(const RenderContext* a, const RenderContext* b) {
  return a->priority < b->priority;
}

void CompletePendingUnloads() {
  Vector<RefPtr<Resource>>* const unloads = TakePendingUnloads();
  for (uint32_t i = 0; i < unloads->size(); ++i) (*unloads)[i]->CompleteUnload();
  unloads->clear();
}

void CompletePendingLoads() {
  *kFinishingLoads = true;
  Vector<RefPtr<Resource>>* const loads = TakePendingLoads();
  for (uint32_t i = 0; i < loads->size(); ++i) {
    const RefPtr<Resource> resource = (*loads)[i];
    TryToLoad(resource.get(), [](Resource* loaded) { loaded->FinishLoad(); });
    // A new page then finds its pictures ready, and needn't hand them all over at once.
    if (resource->GetKind() == GpuSurface::kKind)
      console::PrepareTexture(static_cast<GpuSurface*>(resource.get())->GetTexture());
  }
  loads->clear();
  *kFinishingLoads = false;
}

void UseCamera(Camera* camera) {
  *kPassCamera = camera;
  if (!camera) return;  // the matrices of the context before stay
  kFrameMatrices->Load(MatrixStack::kProjection, camera->projection);
  kFrameMatrices->Load(MatrixStack::kModelView, camera->view);
}

// Contexts that follow one another share the begin and end of their target.
void DrawContexts() {
  RefPtr<RenderTargetSet> target;
  {
    std::scoped_lock guard(*kContextsLock);
    for (const auto& context : *kContexts) {
      if (!context->shown[*kReadIndex] || !context->target) continue;
      if (!(context->target == target)) {
        if (target) target->EndDraw();
        target = context->target;
        target->BeginDraw();
      }
      UseCamera(context->camera.get());
      context->RenderPass(kFrameMatrices);
    }
  }
  if (target) target->EndDraw();
}

// Parts that their models have dropped, with the number of the swap before. Guarded by the frame
// lock.
struct LeftPart {
  Ptr<MeshPart> part;
  Be<uint32_t> swap;
};
constinit Vector<LeftPart> left_parts;
constinit uint32_t swaps = 0;

// Older frames may show a part until both buffers have been filled again.
void DeleteLeftParts(uint32_t least_age) {
  while (!left_parts.empty() && swaps - left_parts[0].swap >= least_age) {
    delete left_parts[0].part.get();
    left_parts.erase(left_parts.begin());
  }
}

// Only for the main thread, on which objects are destroyed.
struct LeftObject {
  RefPtr<RefCountedObject> object;
  Be<uint32_t> swap;
};
constinit Vector<LeftObject> left_objects;

uint32_t CountSwaps() {
  std::scoped_lock guard(*kFrameLock);
  return swaps;
}

void DropLeftObjects() {
  if (left_objects.empty()) return;
  const uint32_t now = CountSwaps();
  while (!left_objects.empty() && now - left_objects[0].swap >= 2)
    left_objects.erase(left_objects.begin());
}

// Without a newer frame, the last one is drawn again.
void SwapDrawBuffers() {
  std::scoped_lock guard(*kFrameLock);
  const int32_t written = *kWriteIndex, read = *kReadIndex;
  if (kStamps[written] <= kStamps[read]) return;
  *kWriteIndex = read;
  *kReadIndex = written;
  ++swaps;
  DeleteLeftParts(3);
}

bool IsUnused(const RefPtr<RenderContext>& context) { return context->reference_count == 1; }

// Drops contexts that only the list holds. There are few, so this seldom has to wait for drawing.
void DropUnusedContexts() {
  {
    std::scoped_lock guard(*kFrameLock);
    if (std::none_of(kContexts->begin(), kContexts->end(), IsUnused)) return;
  }
  LockRenderContextList();
  kContexts->erase(std::remove_if(kContexts->begin(), kContexts->end(), IsUnused),
                   kContexts->end());
  UnlockRenderContextList();
}

}  // namespace

void GfxBeginFrame() {
  DropLeftObjects();
  DropUnusedContexts();
  std::scoped_lock guard(*kFrameLock);
  kStamps[*kWriteIndex] = TimerGetUpdateCount();
  // A recording that is stopped holds the clock, but its viewer may jump.
  if (GetTimeSource()) kStamps[*kReadIndex] = kStamps[*kWriteIndex] - 1;
  for (uint32_t i = 0; i < kContexts->size(); ++i) {
    RenderContext* const context = kContexts->begin()[i].get();
    if (!context) continue;
    context->shown[*kWriteIndex] = context->enabled && context->target;
    if (!context->shown[*kWriteIndex]) {  // later, it must not show what it showed before
      RecycleDrawRecords(&context->records[*kWriteIndex]);
      continue;
    }
    *kCurrentRenderContext = context;
    context->BuildFrame();
    *kCurrentRenderContext = nullptr;
  }
}

void GfxEndFrame() {
  if (!*kDevice) return;
  CompletePendingUnloads();
  CompletePendingLoads();
  if (console::BeginScene(*kDevice) >= 0) {
    DeviceSetShaderRegisterSplit(0, 32, 96);
    DrawContexts();
    SwapDrawBuffers();
    console::EndScene(*kDevice);
  }
  DeviceSetShaderRegisterSplit(0, 64, 64);
  DeviceEndFrameKick();
  DeviceResolve(console::kResolveThenClearColour, nullptr, *kFrontBuffer, nullptr, 0, 0, nullptr, 1,
                0, nullptr);
  DevicePresent(*kFrontBuffer, 0);
}

void DeletePartLater(MeshPart* part) {
  if (!*kDevice) return delete part;  // nothing is drawn
  std::scoped_lock guard(*kFrameLock);
  left_parts.push_back({part, swaps});
}

void KeepWhileShown(RefPtr<RefCountedObject> object) {
  if (*kDevice) left_objects.push_back({std::move(object), CountSwaps()});
}

bool IsRendererFinishingLoads() { return *kFinishingLoads; }

void RegisterRenderContext(RenderContext* context) {
  if (!context) return;
  std::scoped_lock guard(*kContextsLock, *kFrameLock);
  for (const auto& other : *kContexts)
    if (other.get() == context) return;
  kContexts->push_back(context);
  std::stable_sort(kContexts->begin(), kContexts->end(), [](const auto& a, const auto& b) {
    return RenderContextPriorityLess(a.get(), b.get());
  });
}

void LockRenderContextList() { std::lock(*kContextsLock, *kFrameLock); }
void UnlockRenderContextList() {
  kFrameLock->unlock();
  kContextsLock->unlock();
}

int32_t GetWriteBufferIndex() { return *kWriteIndex; }
int32_t GetDrawBufferIndex() { return *kReadIndex; }
Camera* GetDrawCamera() { return kPassCamera->get(); }
MatrixStacks* GetFrameMatrixStacks() { return kFrameMatrices; }

void SetGraphicsDevice(console::Device* device, console::TextureHeader* front_buffer) {
  *kDevice = device;
  *kFrontBuffer = front_buffer;
}

RELEASE_AT_END(ResetGlobal(kContexts));
RELEASE_AT_END(DeleteLeftParts(0); left_parts.Free());
RELEASE_AT_END(left_objects.Free());
RELEASE_AT_END(ResetGlobal(kPassCamera));
RELEASE_AT_END(ResetGlobal(kDevice); ResetGlobal(kFrontBuffer));
GUEST_FUNCTION(0x821F7998, GfxBeginFrame);
GUEST_FUNCTION(0x821F7FE8, GfxEndFrame);
GUEST_FUNCTION(0x821F8488, RegisterRenderContext);
GUEST_FUNCTION(0x821FD960, RenderContextPriorityLess);
GUEST_FUNCTION(0x821F5C80, GetFrameMatrixStacks);
GUEST_FUNCTION(0x821F5C90, GetDrawBufferIndex);
GUEST_FUNCTION(0x821F5CA0, GetWriteBufferIndex);
GUEST_FUNCTION(0x821F5CE8, GetDrawCamera);

}  // namespace tavrin
