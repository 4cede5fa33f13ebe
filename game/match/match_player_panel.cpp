#include "game/match/match_player_panel.h"

#include <algorithm>

#include "console/format.h"
#include "game/board/hand_history_strip.h"
#include "game/core/cubic_curve.h"
#include "game/core/matrix.h"
#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/match/match_cues.h"
#include "game/profile/picture_cache.h"
#include "game/render/camera.h"
#include "game/render/gfx.h"
#include "game/render/gpu_surface.h"
#include "game/scene/definition.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr title::Text kLayout{0x8200B8E0};
constexpr title::WideText kNumber{0x8200B858};
constexpr uint32_t kLongChain = 7;

// Parts of the layout.
enum PanelText { kName, kAmount, kChain };
enum PanelPicture { kPicture, kFrame };

const PlayerPanelSettings& GetLook() { return GetSettings()->match_player_panel; }

void PlaceHands(MatchPlayerPanel* panel) {
  const Float2 place = GetLook().hand_position;
  panel->hands->SetPosition({place.x, place.y, 0});
}

void ShowChain(MatchPlayerPanel* panel) {
  Layout* const layout = panel->layout.get();
  if (panel->chain_time == 0) return layout->SetTextByKey(kChain, "");
  const double time = (TimerGetTime() - panel->chain_time) / GetLook().fade_time;
  const float progress = static_cast<float>(std::clamp(time, 0.0, 1.0));
  WideText<16> text;
  console::Format(text, kNumber, panel->chain_level);
  layout->SetWideText(kChain, text.c_str());
  layout->SetTextColour(kChain, {1, 1, 1, EvalSmoothCurve(1 - progress)});
  if (progress == 1) {
    panel->chain_time = 0;
    panel->chain_level = 1;
  }
}

void MatchPlayerPanelRefresh(MatchPlayerPanel* panel) {
  if (panel->hands) PlaceHands(panel);
  Layout* const layout = panel->layout.get();
  if (!layout) return;
  layout->SetPicture(kPicture, FindCachedPicture(panel->player_id));
  layout->SetPicture(kFrame, panel->is_current ? panel->current_frame : panel->frame);
  ShowChain(panel);
}

bool MatchPlayerPanelDraw(MatchPlayerPanel* panel) {
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, panel->local);
  panel->world_position = GfxGetModelViewTop().position();
  if (const Camera* const camera = GetActiveCamera())
    panel->world = GfxGetModelViewTop() * camera->world;
  MatchPlayerPanelRefresh(panel);
  if (panel->hands) {
    panel->hands->Update();
    panel->hands->Draw();
  }
  if (panel->layout) panel->layout->Draw();
  GfxPopMatrix(MatrixStack::kModelView);
  return true;
}

void PlayLongChain(MatchPlayerPanel* panel) {
  const bool is_own = panel->player_id == GetActiveUserXuid();
  const RefPtr<Definition>& effect = is_own ? panel->own_long_chain : panel->other_long_chain;
  PlayEffect(effect, is_own ? Float3{} : panel->GetNumberPosition());
}

void MatchPlayerPanelSetLocal(MatchPlayerPanel* panel, bool is_local) {
  panel->is_local = is_local;
}

void MatchPlayerPanelEmptyA(MatchPlayerPanel*) {}
void MatchPlayerPanelEmptyB(MatchPlayerPanel*) {}

}  // namespace

MatchPlayerPanel::MatchPlayerPanel()
    : hands(new HandHistoryStrip),
      frame(GetOrLoadResource<GpuSurface>(GetLook().texture.c_str())),
      current_frame(GetOrLoadResource<GpuSurface>(GetLook().turn_texture.c_str())),
      other_long_chain(FindDefinition(kMatchCues[kOtherLongChainCue])),
      own_long_chain(FindDefinition(kMatchCues[kOwnLongChainCue])),
      layout(LoadLayout(kLayout)) {
  tracks_world = true;
  if (hands) {
    Matrix size = kIdentity;
    size.Scale(GetLook().hand_scale);
    hands->SetLocal(size);
    hands->to_right = true;
    hands->slide_out = false;
    PlaceHands(this);
  }
  if (layout) layout->SetTextByKey(kChain, "");
}
MatchPlayerPanel::~MatchPlayerPanel() = default;

void MatchPlayerPanel::SetAmount(int32_t amount) {
  this->amount = amount;
  if (layout) layout->SetNumber(kAmount, amount);
}
void MatchPlayerPanel::SetName(const WideUnit* name) {
  if (layout) layout->SetWideText(kName, name);
}
void MatchPlayerPanel::AddHand(Vector<CardValue> cards, int32_t count) {
  if (hands) hands->AddHand(cards, count);
}

void MatchPlayerPanel::SetChainLevel(uint32_t level) {
  if (level < 2) {
    chain_time = 0;
    chain_level = 1;
    return;
  }
  chain_level = static_cast<int32_t>(level);
  chain_time = TimerGetTime();
  if (level == kLongChain) PlayLongChain(this);
}

Float3 MatchPlayerPanel::GetNumberPosition() const {
  const Float3 place = world.position();
  const Float2 offset = GetLook().number_offset;
  return {place.x + offset.x * 0.5f, place.y + offset.y * 0.5f, place.z};
}

GUEST_ALIAS(0x82128B68, MatchPlayerPanelCtor, guest::Construct<MatchPlayerPanel>);
GUEST_ALIAS(0x82129060, MatchPlayerPanelDtor, guest::Destruct<MatchPlayerPanel>);
GUEST_ALIAS(0x82129248, MatchPlayerPanelDelete, guest::Delete<MatchPlayerPanel>);
GUEST_FUNCTION(0x82128528, MatchPlayerPanelRefresh);
GUEST_FUNCTION(0x82128868, MatchPlayerPanelDraw);
GUEST_FUNCTION(0x82128428, MatchPlayerPanelSetLocal);
GUEST_ALIAS(0x82128430, MatchPlayerPanelSetNumber, MatchPlayerPanel::SetAmount);
GUEST_ALIAS(0x82128458, MatchPlayerPanelSetName, MatchPlayerPanel::SetName);
GUEST_ALIAS(0x821284A0, MatchPlayerPanelAddItems, MatchPlayerPanel::AddHand);
GUEST_ALIAS(0x82128900, MatchPlayerPanelSetCounter, MatchPlayerPanel::SetChainLevel);
GUEST_FUNCTION(0x82128450, MatchPlayerPanelEmptyA);
GUEST_FUNCTION(0x82128490, MatchPlayerPanelEmptyB);
GUEST_TABLE(MatchPlayerPanel, 0x8200B910, {kDraw, Fn<MatchPlayerPanelDraw>});

}  // namespace tavrin
