#include "console/format.h"
#include "game/display/display_scene.h"
#include "game/display/frame_presenter.h"
#include "game/engine/display_size.h"
#include "game/render/draw_order.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"
#include "game/scene/screen_picture.h"
#include "game/scene/visual.h"

// The filters for the finished scene: its glowing parts are drawn into a small surface A, from
// there into B and A in turn, and at last over the scene.
namespace tavrin {
namespace {

constexpr uint32_t kPasses = 4;
constexpr uint32_t kScale = 4;  // of the screen to the surfaces

constexpr title::Text kSurfaceNames[] = {{0x82027CC4}, {0x82027CB4}};
constexpr title::Text kPreviewContexts[] = {{0x82027CA0}, {0x82027C88}};
constexpr title::Float kPreviewPlace{0x82008B2C}, kPreviewSize{0x82008B30};  // of its height

constexpr title::Text kSourceContext{0x82027E98}, kSourceMaterial{0x82027E7C},
    kSourceEffect{0x82027E58};
constexpr title::Text kPassName{0x82027F80}, kPassEffect{0x82027F90};
constexpr title::Text kMixContext{0x82027B8C}, kMixMaterial{0x82027B74}, kMixEffect{0x82027B50};

// Developers can switch these on: both surfaces, side by side.
void BuildPreview(FramePresenter* presenter, uint32_t index) {
  const float size = kPreviewSize, aspect = GetScreenAspect();
  presenter->previews[index] = new Visual;
  Visual* const preview = presenter->previews[index].get();
  preview->SetTexture(presenter->filter_surfaces[index]);
  preview->size = Float2{size * aspect, size};
  const auto i = static_cast<float>(index);
  preview->SetPosition({(kPreviewPlace + i * size) * aspect, kPreviewPlace, 0});
  const auto context = AddDisplayPass({.name = kPreviewContexts[index],
                                       .priority = draw_order::kHints,
                                       .clears_depth = true,
                                       .enabled = false});
  context->AddDrawable(preview);
}

void BuildFilterTargets(FramePresenter* presenter) {
  for (int i = 0; i < 2; ++i) {
    const auto surface = MakeScreenTexture(kSurfaceNames[i], kScale);
    presenter->filter_surfaces[i] = surface;
    presenter->filter_targets[i] =
        new RenderTargetSet(surface->width, surface->height, kResolveFormat);
    presenter->filter_targets[i]->textures[0] = surface;
    presenter->filter_targets[i]->Load(true);
  }
  BuildPreview(presenter, 0);
  BuildPreview(presenter, 1);
}

// A filter looks straight at the picture, but its context has the scene's camera, for effects that
// ask where things are.
RefPtr<RenderContext> AddFilterPass(const char* name, RenderTargetSet* target,
                                    bool clears_colour = false) {
  const auto context = AddDisplayPass({.name = name,
                                       .camera = kSceneCamera,
                                       .priority = draw_order::kFilters,
                                       .clears_colour = clears_colour,
                                       .clears_depth = target != nullptr});
  if (target) context->SetTarget(target);
  return context;
}

void BuildFilterSourcePass(FramePresenter* presenter) {
  presenter->source_context =
      AddFilterPass(kSourceContext, presenter->filter_targets[0].get(), true);
  presenter->source_pass =
      MakeFilterPicture({.material = kSourceMaterial,
                         .effect = GetOrLoadResource<RenderResource>(kSourceEffect),
                         .textures = {presenter->filter_source.get()}});
  presenter->source_pass->half_pixel = false;
  presenter->source_context->AddDrawable(presenter->source_pass.get());
}

void BuildFilterPasses(FramePresenter* presenter) {
  for (uint32_t i = 0; i < presenter->filter_count; ++i) {
    const uint32_t from = i & 1;
    PathBuffer name, effect;
    console::Format(name, kPassName, i);
    console::Format(effect, kPassEffect, i);
    presenter->filter_contexts[i] =
        AddFilterPass(name.c_str(), presenter->filter_targets[1 - from].get());
    presenter->filter_passes[i] =
        MakeFilterPicture({.material = name.c_str(),
                           .effect = GetOrLoadResource<RenderResource>(effect.c_str()),
                           .textures = {presenter->filter_surfaces[from].get()}});
    presenter->filter_contexts[i]->AddDrawable(presenter->filter_passes[i].get());
  }
}

void BuildFilterCompositePass(FramePresenter* presenter) {
  const uint32_t count = presenter->filter_count;
  const auto& filtered = count ? presenter->filter_surfaces[count & 1] : presenter->filter_source;
  const auto scene = FindResource<GpuSurface>(kSceneColour);
  const auto context = AddFilterPass(kMixContext, nullptr);
  presenter->composite = MakeFilterPicture({.material = kMixMaterial,
                                            .effect = GetOrLoadResource<RenderResource>(kMixEffect),
                                            .textures = {filtered.get(), scene.get()}});
  context->AddDrawable(presenter->composite.get());
}

}  // namespace

RefPtr<ScreenPicture> MakeFilterPicture(const FilterPicture& picture) {
  const auto material = GetOrCreateResource<Material>(picture.material);
  const RefPtr<ScreenPicture> visual = new ScreenPicture;
  if (!material || !visual) ThrowOutOfMemory();
  const Float4 vectors[] = {kWhite, kWhite, {1, 1, 0, 0}, {0, 0, 0, 0}};
  for (uint32_t i = 0; i < std::size(vectors); ++i) material->SetVector(i, vectors[i]);
  material->SetTexture(0, picture.textures[0]);
  if (picture.textures[1]) material->SetTexture(1, picture.textures[1]);
  visual->effect = picture.effect;
  visual->material = material;
  return visual;
}

void BuildFilterChain(FramePresenter* presenter) {
  presenter->filter_source = FindResource<GpuSurface>(kSceneGlow);
  BuildFilterTargets(presenter);
  presenter->filter_count = kPasses;
  BuildFilterSourcePass(presenter);
  BuildFilterPasses(presenter);
  BuildFilterCompositePass(presenter);
}

GUEST_FUNCTION(0x821D5310, BuildFilterChain);
GUEST_FUNCTION(0x821D38D8, BuildFilterTargets);
GUEST_FUNCTION(0x821D42E0, BuildFilterSourcePass);
GUEST_FUNCTION(0x821D4640, BuildFilterPasses);
GUEST_FUNCTION(0x821D3530, BuildFilterCompositePass);

}  // namespace tavrin
