#include "game/screens/play/play_scene.h"

#include <algorithm>

#include "game/board/chip_piles.h"
#include "game/board/play_board.h"
#include "game/core/cubic_curve.h"
#include "game/core/matrix.h"
#include "game/data/settings_object.h"
#include "game/display/display_scene.h"
#include "game/engine/timer_table.h"
#include "game/frontend/screen_manager.h"
#include "game/match/play_state.h"
#include "game/render/camera.h"
#include "game/render/draw_order.h"
#include "game/render/frame.h"
#include "game/render/gpu_surface.h"
#include "game/render/material.h"
#include "game/render/render_context.h"
#include "game/scene/camera_shake.h"
#include "game/scene/resource_node.h"
#include "game/scene/screen_picture.h"
#include "game/sound/sound_group.h"
#include "game/ui/item_list.h"

namespace tavrin {
namespace {

constexpr title::Text kCurtain{0x82006030}, kResults{0x82005BC0};
constexpr int32_t kCurtainLayer = 1000;

}  // namespace

bool IsSceneInUse(const ScreenBase* screen) {
  return std::ranges::any_of(GetShownScreens(), [&](const RefPtr<ScreenBase>& shown) {
    return shown.get() != screen && shown->KeepsScene();
  });
}

RefPtr<RenderContext> SetUpSceneContext(const RefPtr<Camera>& camera) {
  const auto context = GetOrCreateResource<RenderContext>(kPlayScene);
  context->enabled = true;
  context->SetTargetByName(kSceneTarget);
  context->SetCamera(camera);
  context->priority = draw_order::kScenery;
  context->SetResolveTexture(FindResource<GpuSurface>(kSceneSurface));
  context->resolves = true;
  RegisterRenderContext(context.get());
  return context;
}

RefPtr<ScreenPicture> SetUpCurtain() { return SetUpCurtain(kCurtain, draw_order::kCurtain); }

RefPtr<ScreenPicture> SetUpCurtain(const char* name, uint32_t priority) {
  const auto context = GetOrCreateResource<RenderContext>(name);
  context->SetTargetByName(kSceneTarget);
  context->SetCamera(FindResource<Camera>(kFlatCamera));
  context->priority = priority;
  context->resolves = false;
  RegisterRenderContext(context.get());
  const RefPtr<ScreenPicture> curtain = new ScreenPicture;
  if (!curtain) return nullptr;
  curtain->SetTextureByName(kWhiteTexture);
  curtain->SetLayer(kCurtainLayer);
  SetCurtain(curtain.get(), 0);
  context->AddDrawable(curtain.get());
  return curtain;
}

RefPtr<RenderContext> SetUpBoardContexts() {
  const auto pieces = GetOrCreateResource<RenderContext>(kPiecesContext);
  pieces->priority = draw_order::kPieces;
  pieces->resolves = false;
  const auto markers = GetOrCreateResource<RenderContext>(kMarkersContext);
  markers->SetTargetByName(kSceneTarget);
  return markers;
}

RefPtr<RenderContext> SetUpResultsContext() {
  const auto context = GetOrCreateResource<RenderContext>(kResults);
  context->SetCamera(FindResource<Camera>(kFlatCamera));
  context->priority = draw_order::kResults;
  context->enabled = false;
  RegisterRenderContext(context.get());
  return context;
}

RefPtr<ItemList> LoadTheme(ThemeRecord* theme) {
  RefPtr<ItemList> scenery = GetOrLoadResource<ItemList>(theme->item_list.c_str());
  if (!theme->music_group) theme->music_group = GetOrLoadResource<SoundGroup>(theme->music.c_str());
  return scenery;
}

bool ClearBoard(PlayBoard* board, const CurrentPlayState& closing) {
  constexpr float kShortest = 1;                // seconds
  constexpr title::Float kCleared{0x8200582C};  // as a share of the whole time
  const float time = std::max<float>(GetSettings()->match_end_duration, kShortest);
  const float progress = closing.Seconds() / time;
  if (!(progress < kCleared)) return true;
  board->ClearOut(progress);
  return false;
}

RefPtr<ChipPiles> MakeScoreChips(RenderContext* markers, const ThemeRecord* theme) {
  const RefPtr<ChipPiles> chips = new ChipPiles;
  if (!chips) return nullptr;
  PlaceScoreChips(chips.get(), theme);
  markers->AddDrawable(chips.get());
  ShowInContext(kPlayTextsContext, chips.get());
  return chips;
}

void PlaceScoreChips(ChipPiles* chips, const ThemeRecord* theme) {
  if (!chips) return;
  chips->SetLocal(PlaceMatrix(theme->score_position, theme->score_rotation, theme->score_scale));
}

RefPtr<ResourceNode> MakeMarker(RenderContext* context, const char* model) {
  const RefPtr<ResourceNode> marker = new ResourceNode;
  if (!marker) return nullptr;
  marker->SetResourceByName(model);
  marker->visible = false;
  context->AddDrawable(marker.get());
  return marker;
}

void SetCurtain(ScreenPicture* curtain, float opacity) {
  const Colour black{0, 0, 0, opacity};
  curtain->visible = opacity > 0;
  curtain->material->SetColour(black);
}

bool MoveCurtain(ScreenPicture* curtain, float progress) {
  const bool closed = progress >= 0.5f;
  const float opacity =
      closed ? 1 - EvalSmoothCurve(2 * (progress - 0.5f)) : EvalSmoothCurve(2 * progress);
  if (curtain) SetCurtain(curtain, opacity);
  return closed;
}

void EndMusicUnlessPaused(SoundGroup* music) {
  if (music && music->HasStarted() && !music->paused) music->Stop(0);
}

void BuildCameraPath(CubicPath* path, const Vector<Vector3>& points) {
  constexpr Vector3 kNoTangent;
  path->Clear();
  for (const Vector3& point : points) path->AddKey(point, kNoTangent, 0);
  path->ComputeTangents();
}

namespace {

// Effects that shake the camera undo their own movement later, so it has to be included here.
void Look(Camera* camera, Float3 eye, Float3 target, const ThemeRecord* theme) {
  const Float3 shake = GetCameraShake();
  camera->LookAt(eye + shake, target + shake, theme->camera_up);
}

}  // namespace

void FlyCamera(Camera* camera, const CubicPath& eye, const CubicPath& target,
               const ThemeRecord* theme, float progress) {
  if (!camera) return;
  const auto at = [&](const CubicPath& path) { return path.Eval(path.LastKey() * progress); };
  Look(camera, at(eye), at(target), theme);
}

void RestCamera(Camera* camera, const ThemeRecord* theme) {
  if (camera) Look(camera, theme->camera_eye, theme->camera_target, theme);
}

void ApplyThemeLights(const ThemeRecord* theme) {
  const auto count = std::min(static_cast<int32_t>(theme->lights.size()), kLightSlots);
  for (int32_t i = 0; i < count; ++i) {
    LightRecord light = theme->lights[i];
    if (i == 1) {
      Matrix turn = kIdentity;
      turn.Rotate({0, 0, 1}, static_cast<float>(TimerGetTime()) * 0.5f);
      light.position = Project(light.position, turn);
    }
    light.Apply(i);
  }
}

}  // namespace tavrin
