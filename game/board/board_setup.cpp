#include "console/time.h"
#include "game/board/board_cursor.h"
#include "game/board/board_effects.h"
#include "game/board/board_render_node.h"
#include "game/board/board_slots.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/display/display_scene.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/game_object.h"
#include "game/scene/screen_context.h"

// Makes a board ready for a game.
namespace tavrin {
namespace {

constexpr uint32_t kPuzzleRows = 7, kPuzzleCrushes = 2;
constexpr int32_t kStartRow = 5, kStartColumn = 2;

constexpr title::Text kLevel{0x8200A058};

constexpr title::Text kPuzzleOpening{0x82009A8C}, kOpenings[] = {{0x82009A68}, {0x82009A44}};
// The address of the name for chain level 2. Each higher level's is 36 characters before that.
constexpr guest::Address kChainPopups = 0x82009F24, kChainPopupSize = 36;
constexpr title::Text kMultiHandEffects[] = {
    {0x82009B58}, {0x82009B30}, {0x82009B04}, {0x82009ADC}, {0x82009AB4}};
constexpr title::Text kSpareEffects[] = {{0x82009FD8}, {0x82009898}, {0x82009868}};
constexpr title::Text kPlayerSlowEffects[] = {{0x82009F7C}, {0x82009F48}};

constexpr EffectName<BoardBase> kEffects[] = {
    {&BoardBase::swap_effect, {0x82009C50}},        {&BoardBase::cursor_move_effect, {0x82009C28}},
    {&BoardBase::chain_effect, {0x82009C00}},       {&BoardBase::landing_effect, {0x82009BD4}},
    {&BoardBase::reveal_effect, {0x82009A18}},      {&BoardBase::new_piece_effect, {0x820099F0}},
    {&BoardBase::junk_effect, {0x820099C4}},        {&BoardBase::slow_effect, {0x8200A028}},
    {&BoardBase::slow_end_effect, {0x82009FFC}},    {&BoardBase::no_crush_effect, {0x820099A0}},
    {&BoardBase::crush_effect, {0x82009974}},       {&BoardBase::chain_glow_effect, {0x82009BB0}},
    {&BoardBase::puzzle_mark_effect, {0x82009B80}}, {&BoardBase::score_effect, {0x82009FB0}},
};

void BindEffects(BoardBase* board) {
  FindEffects(board, kEffects);
  guest::Address popup = kChainPopups;
  for (auto& definition : board->chain_popups) {
    definition = FindDefinition(title::Text{popup});
    popup -= kChainPopupSize;
  }
  FindEffects(board->multi_hand_effects, kMultiHandEffects);
  FindEffects(board->spare_effects, kSpareEffects);
  FindEffects(board->player_slow_effects, kPlayerSlowEffects);
  board->clear_effect = FindDefinition(GetSettings()->clear_effect.c_str());

  board->opening_object = nullptr;
  board->opening_effects[0] = nullptr;
  if (board->mode == BoardMode::kPuzzle)
    board->opening_effects[0] = FindDefinition(kPuzzleOpening);
  else if (board->mode != BoardMode::kLesson)
    FindEffects(board->opening_effects, kOpenings);

  // Loads those of long chains now: when one is first shown, it would be too late.
  for (const auto& entry : GetGameConfig()->chain_effects) FindDefinition(entry.definition.c_str());
}

void BindContexts(BoardBase* board) {
  const RefPtr<Camera> camera = FindResource<Camera>(kSceneCamera);
  board->camera = camera;
  board->slow_context = FindResource<RenderContext>(kScreenEffectsContext);
  board->piece_context = GetOrCreateResource<RenderContext>(kPiecesContext);
  board->marker_context = GetOrCreateResource<RenderContext>(kMarkersContext);
  board->flat_context = GetOrCreateResource<RenderContext>(kFlatContext);
  board->cursor_context = GetOrCreateResource<RenderContext>(kCursorContext);

  board->piece_context->enabled = true;
  board->marker_context->priority = draw_order::kMarkers;
  for (const auto& context : {board->piece_context, board->marker_context}) {
    context->SetTargetByName(kSceneTarget);
    context->SetCamera(camera);
    RegisterRenderContext(context.get());
  }
  board->flat_context->resolves = false;
  // Drawn over the cards, once the game runs.
  RenderContext* const cursor = board->cursor_context.get();
  cursor->SetCamera(camera);
  cursor->resolves = false;
  cursor->priority = draw_order::kFilters;
  cursor->enabled = false;
  RegisterRenderContext(cursor);

  if (!board->node) {
    board->node = new BoardRenderNode;
    if (board->node) board->marker_context->AddDrawable(board->node.get());
  }
}

void BindValue(RefPtr<TuningValue>* value, title::Text name, double start) {
  if (!*value) *value = GetOrCreateTuningValue(name);
  value->get()->Set(start);
}
void BindValues(BoardBase* board) {
  constexpr double kCrushes = BoardBase::kMaxCrushes;
  if (board->mode == BoardMode::kVersus) {
    constexpr title::Text kSlow[] = {{0x82009920}, {0x8200992C}},
                          kProgress[] = {{0x82009938}, {0x82009944}},
                          kCrushLevels[] = {{0x82009954}, {0x82009964}};
    for (int i = 0; i < 2; ++i) {
      BindValue(&board->player_slow_values[i], kSlow[i], 0);
      BindValue(&board->player_progress_values[i], kProgress[i], 0);
      BindValue(&board->player_crushes_values[i], kCrushLevels[i], kCrushes);
    }
  } else {
    BindValue(&board->slow_value, {0x82009918}, 0);
    BindValue(&board->crush_progress_value, {0x82009910}, 0);
    BindValue(&board->crushes_value, {0x82009904}, kCrushes);
  }
  BindValue(&board->score_value, {0x820098FC}, 0);
  BindValue(&board->chain_value, {0x820098F0}, 0);
  BindValue(&board->player_chain_values[0], {0x820098E4}, 0);
  BindValue(&board->player_chain_values[1], {0x820098D8}, 0);
  BindValue(&board->crush_ready_value, {0x820098CC}, 0);
}

// The player chooses the level at which a game starts.
void SetStartLevel(BoardBase* board) {
  const RefPtr<TuningValue> chosen = GetOrCreateTuningValue(kStartLevel);
  chosen->minimum = 1;
  chosen->maximum = kHighestStartLevel;
  chosen->Set(chosen->value);
  board->start_level = board->level = static_cast<uint32_t>(chosen->value);
  board->level_value = GetOrCreateTuningValue(kLevel);
  board->level_value->Set(board->level);
}

void DealStartRows(BoardBase* board) {
  board->rows.clear();
  board->rows.resize(BoardBase::kStoredRows);
  const int32_t seed =
      board->preset_seed != 0 ? +board->preset_seed : static_cast<int32_t>(console::Time());
  board->GenerateCards(seed, 0);
  const uint32_t rows = board->mode == BoardMode::kPuzzle ? kPuzzleRows : BoardBase::kStartRows;
  for (uint32_t i = 0; i < rows; ++i) board->InsertRow();
  board->cursor_row = kStartRow;
  board->cursor_column = kStartColumn;
}

}  // namespace

void BoardBaseSetup(BoardBase* board) {
  TimerSetScale(1);
  TimerSetScale(1, Clock::kSecondPlayer);
  SetCurrentScreenContext(board->objects);
  board->objects->Clear();

  board->score = board->shown_score = board->removed = 0u;
  board->crush_progress = 0u;
  board->crushes = board->mode == BoardMode::kPuzzle ? kPuzzleCrushes : BoardBase::kMaxCrushes;
  board->crush_time = 0;
  board->rise_offset = board->slow_trigger = 0;
  board->slow_meter = GetSettings()->slow_meter_seconds;
  board->hold_rise = false;
  board->running = true;
  board->set_up_time = static_cast<float>(board->Now());
  board->labels.clear();

  SetStartLevel(board);
  BindContexts(board);
  BindEffects(board);
  BindValues(board);
  if (!GetGameConfig()->themes.empty()) {
    const Vector2& place = GetGameConfig()->themes[0].board_position;
    board->origin.x = place.x;
    board->origin.y = place.y;
  }
  DealStartRows(board);
  board->cursor = new BoardCursor(board);
  if (board->cursor) board->objects->AddObject(board->cursor.get());
  ShowCursorCell(board);  // before it is first seen
  board->SetPlayer(board->user);
}

GUEST_FUNCTION(0x8211D768, BoardBaseSetup);

}  // namespace tavrin
