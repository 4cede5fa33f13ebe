#include <algorithm>
#include <cmath>

#include "game/board/board_effects.h"
#include "game/board/board_slots.h"
#include "game/board/chip_piles.h"
#include "game/board/goal.h"
#include "game/board/hand_card_row.h"
#include "game/board/play_board_slots.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"
#include "game/engine/display_size.h"
#include "game/engine/file_index.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/profile/catalogue.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/language_font.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/resource_node.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_element.h"
#include "game/ui/countdown_node.h"

namespace tavrin {
namespace {

constexpr title::Text kHiddenText{0x8200D0F4}, kScoreText{0x820098FC};
constexpr title::Float kAway{0x8200A7D0};
constexpr uint32_t kUsualChains = 32;

constexpr EffectName<PlayBoard> kEffects[] = {
    {&PlayBoard::goal_hand_effect, {0x8200D4BC}},
    {&PlayBoard::chip_definition, {0x8200D2B4}},
    {&PlayBoard::goal_start_effect, {0x8200D288}},
    {&PlayBoard::goal_run_effect, {0x8200D250}},
    {&PlayBoard::linked_hands_effect, {0x8200D220}},
    {&PlayBoard::linked_card_effect, {0x8200D1F8}},
    {&PlayBoard::goal_tick_sound, {0x8200D1CC}},
    {&PlayBoard::stack_high_sound, {0x8200D1A0}},
    {&PlayBoard::step_back_effect, {0x8200D178}},
    {&PlayBoard::step_forward_effect, {0x8200D150}},
    {&PlayBoard::step_first_effect, {0x8200D128}},
    {&PlayBoard::new_best_effect, {0x8200D0F8}},
    {&PlayBoard::hand_cue, {0x8200D0CC}},
    {&PlayBoard::chain_cue, {0x8200D0A4}},
};
constexpr title::Text kHandEffects[PlayBoard::kHandKinds] = {
    {0x8200D494}, {0x8200D468}, {0x8200D440}, {0x8200D2E4}, {0x8200D418}, {0x8200D3EC},
    {0x8200D3C0}, {0x8200D394}, {0x8200D368}, {0x8200D30C}, {0x8200D338}};
constexpr title::Text kGoalMetEffects[] = {{0x8200D5E4}, {0x8200D5B4}, {0x8200D584}},
                      kGoalMissedEffects[] = {{0x8200D550}, {0x8200D51C}, {0x8200D4E8}},
                      kPlayerHandCues[] = {{0x8200D078}, {0x8200D01C}},
                      kPlayerChainCues[] = {{0x8200D04C}, {0x8200CFEC}};

// The board also changes how these sound, so they must be sound emitters; a file could be anything.
void KeepSoundEmitter(RefPtr<Definition>* effect) {
  if (!*effect || (*effect)->table == guest::virtual_table<SoundEmitterDefinition>.address())
    return;
  guest::LogError("%s is not a sound emitter", (*effect)->path.c_str());
  effect->Reset();
}
void BindEffects(PlayBoard* board) {
  FindEffects(board, kEffects);
  KeepSoundEmitter(&board->goal_tick_sound);
  KeepSoundEmitter(&board->stack_high_sound);
  board->solved_effect = FindDefinition(GetSettings()->stage_clear_effect.c_str());
  FindEffects(board->hand_effects, kHandEffects);
  FindEffects(board->goal_met_effects, kGoalMetEffects);
  FindEffects(board->goal_missed_effects, kGoalMissedEffects);
  FindEffects(board->player_hand_cues, kPlayerHandCues);
  FindEffects(board->player_chain_cues, kPlayerChainCues);
}

void Show(const RefPtr<RenderContext>& context, SceneNode* node) {
  if (context && node) context->AddDrawable(node);
}

// Shows the points of a goal, and is hidden while there is none.
RefPtr<TextElement> MakeGoalText() {
  const SettingsObject* const settings = GetSettings();
  const RefPtr<TextElement> text = new TextElement;
  if (!text) return text;
  text->SetFont(GetFontForLanguage(settings->default_font.c_str()).get());
  text->colour = UnpackColour(settings->points_color);
  text->SetText(kHiddenText);
  text->visible = false;
  text->SetPosition({kAway, kAway, kAway});
  return text;
}

void MakeDisplays(PlayBoard* board) {
  if (!board->chips) {
    board->chips = new ChipPiles;
    if (board->chips) board->chips->unused_512 = false;
    Show(board->card_context, board->chips.get());
  }
  if (!board->goal_clock) {
    board->goal_clock = new CountdownNode;
    Show(board->clock_context, board->goal_clock.get());
  }
  board->goal_cards = RefPtr<HandCardRow>(new HandCardRow);
  Show(board->card_context, board->goal_cards.get());
  board->goal_text = MakeGoalText();
  Show(board->text_context, board->goal_text.get());

  const auto& models = GetSettings()->card_models.digit_models;
  for (uint32_t i = 0; i < PlayBoard::kChipValues; ++i) {
    board->chip_models[i] = RefPtr<ResourceNode>(new ResourceNode);
    if (board->chip_models[i] && i < models.size())
      board->chip_models[i]->SetResourceByName(models[i].c_str());
  }
}

void BindValues(PlayBoard* board) {
  board->puzzle_score_value = GetOrCreateTuningValue(title::Text{0x8200CFE0});
  board->puzzle_score_value->SetText(kScoreText);
  board->puzzle_best_value = GetOrCreateTuningValue(title::Text{0x8200CFD0});
  board->total_best_value = GetOrCreateTuningValue(title::Text{0x8200CFC4});
  board->puzzle_name_value = GetOrCreateTuningValue(title::Text{0x8200CFB8});
  board->SetPuzzle(board->puzzle);
}

}  // namespace

void PlayBoard::LoadPuzzleFile(const char* path) {
  if (!FileExists(path)) return;
  BoardSnapshot position;
  if (!position.Load(path)) return;
  RestorePosition(position);
  if (puzzle_name_value) puzzle_name_value->SetText(position.label.c_str());
}

void PlayBoardStartGame(PlayBoard* board) {
  ClearGoal(board);  // the last game may have ended with one
  board->goal_start_time = 0;
  board->best_chain = board->best_slowed_chain = 1u;
  board->statistics = {};
  BoardBaseSetup(board);
  board->SetScore(0);

  board->card_context = FindResource<RenderContext>(kPiecesContext);
  board->text_context = FindResource<RenderContext>(kFlatContext);
  board->clock_context = FindResource<RenderContext>(kMarkersContext);
  board->effect_context = FindResource<RenderContext>(kObjectsContext);
  board->stage_camera = FindResource<Camera>(kSceneCamera);
  BindEffects(board);
  MakeDisplays(board);
  board->chain_counts.clear();
  board->chain_counts.reserve(kUsualChains);
  board->history.Clear();
  BindValues(board);
  if (board->mode == BoardMode::kPuzzle)
    if (const PuzzleRecord* const puzzle = GetPuzzle(board->puzzle))
      board->LoadPuzzleFile(puzzle->board_file.c_str());
}

void PlayBoardApplyTheme(PlayBoard* board, ThemeRecord* theme) {
  board->theme = theme;
  board->origin = {theme->board_position.x, theme->board_position.y, 0};
  for (uint32_t layer = 0; layer < PlayBoard::kPopupLayers; ++layer) {
    const auto& definitions = theme->popup_definitions[layer];
    for (uint32_t i = 0; i < std::min(definitions.size(), PlayBoard::kPopups); ++i)
      board->popup_definitions[layer][i] = definitions[i];
  }
  if (board->chips) {
    board->chips->SetLocal(
        PlaceMatrix(theme->anchor_position, theme->anchor_rotation, theme->anchor_scale));
  }
  if (board->goal_clock) {
    Matrix place = kFacingViewer;
    place.position() = theme->goal_position + Float3(theme->goal_timer_offset);
    board->goal_clock->SetLocal(place);
  }
  if (board->goal_cards) board->goal_cards->SetPosition(theme->goal_position);
  if (board->goal_text) {
    board->goal_text->size = theme->points_size / static_cast<float>(GetScreenHeight());
    board->goal_text->SetPosition(theme->points_position);
  }
}

GUEST_FUNCTION(0x821350B0, PlayBoardStartGame);
GUEST_ALIAS(0x82135028, LoadStageBoardFile, PlayBoard::LoadPuzzleFile);
GUEST_ALIAS(0x82130DF8, PlayBoardApplyLayout, PlayBoardApplyTheme);

}  // namespace tavrin
