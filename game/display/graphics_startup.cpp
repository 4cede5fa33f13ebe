#include "game/display/graphics_startup.h"

#include "game/core/globals.h"
#include "game/display/display_scene.h"
#include "game/engine/background_loader.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/display_settings.h"
#include "game/render/draw_order.h"
#include "game/render/frame.h"
#include "game/render/gpu_surface.h"
#include "game/render/graphics_defaults.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_picture.h"

namespace tavrin {
namespace {

constexpr title::Global<RefPtr<Camera>> kCamera{0x82704284};
constexpr title::Global<RefPtr<ScreenPicture>> kSceneVisual{0x82703ABC};

// Formats of the graphics chip: 32 bits with alpha, and 24 bits of depth with 8 of stencil.
constexpr uint32_t kTargetFormat = 0x18280186, kDepthFormat = 0x2D200196;
constexpr uint32_t kFrontFormat = 0x28280106;

struct Size {
  uint32_t width, height;
};

// As large as the largest tile, in whole blocks of frame memory.
Size GetSceneTargetSize(const DisplayTiling& tiling) {
  constexpr Size kBlocks[] = {{80, 16}, {80, 8}, {40, 8}};  // by kind of multisampling
  const auto round_up = [](uint32_t size, uint32_t step) {
    return (size + step - 1) / step * step;
  };
  Be<uint32_t> tile[2];
  GetDisplayMaxTileSize(tile);
  const Size block = kBlocks[tiling.multisample_type];
  Size size{round_up(tile[0], block.width), round_up(tile[1], block.height)};
  if (tiling.tile_count > 1) size = {round_up(size.width, 32), round_up(size.height, 32)};
  return size;
}

void MakeSceneTarget(GpuSurface* colour, GpuSurface* glow) {
  const DisplayTiling& tiling = GetDisplaySettings()->tiling;
  const auto [width, height] = GetSceneTargetSize(tiling);
  const auto target =
      ShareResource(new RenderTargetSet(width, height, kTargetFormat), kSceneTarget);
  target->colour_count = 2u;
  target->SetTiling(tiling.tile_count, tiling.flags, tiling.target_setting, tiling.multisample_type,
                    tiling.tiles.data());
  target->placed = true;
  target->textures[0] = colour;
  target->textures[1] = glow;
  target->depth_format = kDepthFormat;
  target->CompleteLoad();
}

void MakeMainTarget(GpuSurface* texture) {
  const DisplaySettings& display = *GetDisplaySettings();
  const auto target =
      ShareResource(new RenderTargetSet(display.width, display.height, kTargetFormat), kMainTarget);
  target->textures[0] = texture;
  target->CompleteLoad();
}

// Puts the finished scene on the screen, behind everything that is drawn there directly.
void ShowScene(GpuSurface* scene) {
  const auto context = GetOrCreateResource<RenderContext>("ShowScene");
  context->priority = draw_order::kScene;
  context->SetTarget(FindResource<RenderTargetSet>(kMainTarget));
  RegisterRenderContext(context.get());
  *kSceneVisual = new ScreenPicture;
  ScreenPicture* const visual = kSceneVisual->get();
  visual->SetTexture(scene);
  visual->blend = BlendMode::kOpaque;
  visual->depth_write = false;
  visual->depth_test = 0;
  context->AddDrawable(visual);
}

void GraphicsStartup() {
  const auto front = MakeScreenTexture("FrontBuffer", 1, kFrontFormat);
  SetGraphicsDevice(GetWrapperDevice(), front->GetTexture());
  const auto screen = MakeScreenTexture(kMainTarget);
  const auto scene = MakeScreenTexture(kSceneColour);
  const auto glow = MakeScreenTexture(kSceneGlow);
  MakeSceneTarget(scene.get(), glow.get());
  MakeMainTarget(screen.get());
  ShowScene(scene.get());
  DeviceSetDisplayOption(GetDisplaySettings()->tiling.target_setting);
}

void CreateGraphicsDevice() {
  CreateResourceLoader();
  const DisplaySettings& display = *GetDisplaySettings();
  console::PresentationParameters parameters;
  parameters.width = display.width;
  parameters.height = display.height;
  parameters.format = kTargetFormat;
  parameters.swap_effect = 1u;
  parameters.depth_format = kDepthFormat;
  parameters.interval = display.present_interval;
  parameters.no_back_buffer = parameters.no_front_buffer = 1u;
  Ptr<console::Device> device;
  if (console::CreateDevice(0, 1, nullptr, 1, &parameters, &device) < 0)
    guest::Fail("the graphics device can't be made");
  SetWrapperDevice(device);
  GraphicsStartup();
}

void MakeMaterial(const char* name, const Vector4& colour) {
  if (const auto material = GetOrCreateResource<Material>(name)) material->SetVector(0, colour);
}

}  // namespace

RefPtr<GpuSurface> MakeScreenTexture(const char* name, uint32_t part, uint32_t format) {
  const DisplaySettings& display = *GetDisplaySettings();
  const auto texture = ShareResource(
      new GpuSurface(display.width / part, display.height / part, 1, 0, format, 0), name);
  texture->Load(true);
  return texture;
}

void InitGraphics() {
  const DisplaySettings& display = *GetDisplaySettings();
  SetScreenSize(static_cast<int32_t>(display.width), static_cast<int32_t>(display.height));
  CreateGraphicsDevice();
  *kCamera = GetOrCreateResource<Camera>(kFlatCamera);
  const Vector2 centre{GetScreenAspect() * 0.5f, 0.5f};
  kCamera->get()->SetOrthographic(centre, 1, kFlatNear, kFlatFar);
  MakeMaterial("Black", {0, 0, 0, 1});
  MakeMaterial("Red", {1, 0, 0, 1});
  GetOrLoadResource<RenderResource>(kStandardEffect);
  CreateGraphicsDefaults();
}

RELEASE_AT_END(ResetGlobal(kCamera));
RELEASE_AT_END(ResetGlobal(kSceneVisual));
GUEST_FUNCTION(0x821F9058, InitGraphics);
GUEST_FUNCTION(0x821F8EC8, CreateGraphicsDevice);
GUEST_FUNCTION(0x821F85E0, GraphicsStartup);

}  // namespace tavrin
