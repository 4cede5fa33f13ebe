#pragma once

#include "game/core/exceptions.h"
#include "game/engine/resource_cache.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/render_context.h"

// The steps in which the presenter builds the scene of the display, and what they share.
namespace tavrin {

struct FramePresenter;
struct GpuSurface;
struct ScreenPicture;

// The target that the scene is drawn into, and the texture that receives it.
inline constexpr title::Text kSceneTarget{0x82006058}, kSceneSurface{0x82006044};
// Its pictures.
inline constexpr title::Text kSceneColour{0x82027930}, kSceneGlow{0x820282B0};

// The format of textures that are drawn into: 32 bits with alpha.
inline constexpr uint32_t kResolveFormat = 0x28280186;

// From where to where cameras of flat pictures see.
inline constexpr title::Float kFlatNear{0x8201E604}, kFlatFar{0x82010278};

// Lets others find a new resource by its name.
template <class T>
RefPtr<T> ShareResource(T* resource, const char* name) {
  const RefPtr<T> shared = resource;
  if (!shared) ThrowOutOfMemory();
  shared->SetName(name);
  AddCachedResource(shared.get());
  return shared;
}

// A texture to draw into, which is as large as the screen or a part of it.
RefPtr<GpuSurface> MakeScreenTexture(const char* name, uint32_t part = 1,
                                     uint32_t format = kResolveFormat);

// One pass of each frame. Those of one priority are drawn in the order in which they are added.
struct DisplayPass {
  const char* name;
  title::Text camera = kFlatCamera;
  uint32_t priority = draw_order::kWorld;
  title::Text target = kMainTarget;
  bool clears_colour = false, clears_depth = false;
  bool resolves = true;
  bool enabled = true;
};
RefPtr<RenderContext> AddDisplayPass(const DisplayPass& pass);

// In the order in which the presenter calls them.
void BuildSceneContexts();
void BuildFilterChain(FramePresenter* presenter);
void BuildScreenEffectPass(FramePresenter* presenter);
void BuildOverlayContexts(FramePresenter* presenter);

// A picture over the whole target, made by an effect from up to two others.
struct FilterPicture {
  const char* material;
  RefPtr<RenderResource> effect;
  Texture* textures[2];
};
RefPtr<ScreenPicture> MakeFilterPicture(const FilterPicture& picture);

}  // namespace tavrin
