#pragma once

#include "game/render/camera.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "tests/gpu/offscreen.h"

namespace tavrin {

// A flat picture from 0 to 1 in both directions.
struct Picture : Extends<Picture, Drawable> {
  RefPtr<RenderObject> square;
  RefPtr<RenderResource> effect;
  RefPtr<Material> material = new Material;
};

// The renderer with the sample title's files and a screen that nobody sees.
class RenderScene {
 public:
  explicit RenderScene(uint32_t width = 320, uint32_t height = 180, bool captures = true);
  ~RenderScene();

  // Runs a frame. Its draws are on the screen after the next one.
  void Frame();
  // The picture that the screen shows of the scene as it is now. After a single frame, it still shows
  // the scene before.
  tests::Picture Capture(int frames = 2);

  static RefPtr<GpuSurface> MakeTexture(uint32_t width, uint32_t height);
  static RefPtr<RenderTargetSet> MakeTarget(uint32_t width, uint32_t height);
  // Looks straight at the plane, from 0 to the width and height.
  static RefPtr<Camera> MakeFlatCamera(float width, float height);
  static RefPtr<RenderContext> MakeContext(uint32_t priority, RenderTargetSet* target,
                                           Camera* camera);
  // Without a texture, it is of one colour.
  Picture* Show(RenderContext* context, Float3 place, Float2 size, Float4 colour,
                Texture* texture = nullptr);
  // Drops all that was shown.
  void Clear() { pictures_.clear(); }

  const uint32_t width, height;

 private:
  tests::Offscreen offscreen_;
  RefPtr<GpuSurface> front_;
  RefPtr<RenderObject> square_;
  RefPtr<RenderResource> effect_;
  std::vector<RefPtr<Picture>> pictures_;
};

}  // namespace tavrin
