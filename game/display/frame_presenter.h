#pragma once

#include "game/core/title.h"
#include "game/engine/named_object_base.h"

namespace tavrin {

struct GpuSurface;
struct HintElement;
struct Material;
struct RenderContext;
struct RenderTargetSet;
struct SceneNode;
struct TextElement;
struct Visual;
struct ScreenPicture;

// Ends and presents every frame, on the thread of its frame worker. Its start builds the scene of
// the display; its updates don't wait for the game's frames.
struct FramePresenter : Extends<FramePresenter, NamedObjectBase> {
  RefPtr<SceneNode> unused_136;
  RefPtr<ScreenPicture> composite;  // +140: shows the filtered picture
  RefPtr<SceneNode> unused_144[2];
  RefPtr<Visual> previews[2];  // +152: of the filters, for developers
  RefPtr<SceneNode> unused_160[3];
  RefPtr<GpuSurface> filter_source;  // +172
  RefPtr<GpuSurface> filter_surfaces[2];
  Atomic<float> splash_opacity = 1;          // +184: the main thread sets it
  Be<uint32_t> filter_count;                 // +188
  RefPtr<RenderContext> filter_contexts[8];  // +192
  RefPtr<ScreenPicture> filter_passes[8];    // +224
  RefPtr<ScreenPicture> source_pass;         // +256
  RefPtr<SceneNode> unused_260;
  RefPtr<RenderContext> source_context;  // +264
  RefPtr<SceneNode> unused_268;
  RefPtr<RenderTargetSet> filter_targets[2];  // +272
  RefPtr<SceneNode> unused_280[3];
  RefPtr<RenderContext> node_context;                     // +292
  RefPtr<SceneNode> node;                                 // +296: shows nothing itself
  RefPtr<TextElement> frame_rate_text, object_list_text;  // +300: for developers
  RefPtr<RenderContext> splash_context;                   // +308
  RefPtr<ScreenPicture> splash;                           // +312
  RefPtr<RenderContext> effect_context;                   // +316
  RefPtr<ScreenPicture> effects[2];                       // +320
  RefPtr<Material> effect_materials[2];                   // +328
  RefPtr<HintElement> overlay;                            // +336: while a game loads
  RefPtr<RenderContext> overlay_context, last_context;    // +340
  Be<double> splash_start = title::Double{0x82007C38};    // +352: on the clock of the program

  // Each takes about a second, and the calling thread waits.
  void FadeOutSplash();
  void FadeInSplashImage(RefPtr<GpuSurface> picture);
  void HideSplash();

  // What main adds once everything is loaded: the picture with hints, and texts for developers.
  void CreateOverlay();
  void CreateStatisticsTexts();
  void UpdateStatisticsTexts();
};
GUEST_SIZE(FramePresenter, 360);

// The name of the only one.
inline constexpr title::Text kFramePresenter{0x82007EA0};
// The picture that it begins with, which has to be loaded before it starts.
inline constexpr title::Text kFirstSplash{0x82007CF4};
// Null before it is made, and after the end.
RefPtr<FramePresenter> FindPresenter();

void FramePresenterStart(FramePresenter* presenter);

// The picture with hints, which covers everything while a game loads. The model beside the hints
// can go before it.
void ShowPresenterOverlay();
void HidePresenterOverlay();
void ShowPresenterOverlayModel(bool shows_model);

}  // namespace tavrin
