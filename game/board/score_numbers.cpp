#include "game/board/score_numbers.h"

#include <algorithm>

#include "console/format.h"
#include "game/board/board_effects.h"
#include "game/board/board_slots.h"
#include "game/board/floating_number_label.h"
#include "game/core/cubic_curve.h"
#include "game/core/number_text.h"
#include "game/core/random.h"
#include "game/data/game_config.h"
#include "game/data/settings_object.h"
#include "game/engine/display_size.h"
#include "game/profile/achievements.h"
#include "game/render/camera.h"
#include "game/render/render_context.h"
#include "game/scene/text_element.h"

namespace tavrin {
namespace {

constexpr double kLifetime = 2;         // seconds
constexpr uint32_t kMostNumbers = 100;  // another player's program may claim thousands
constexpr float kFadeInEnd = 0.1f;
constexpr title::Float kDriftSpeed{0x82008B30}, kFadeInSlope{0x82001958}, kFadeOutStart{0x82009738},
    kFadeOutSlope{0x82001954};
constexpr title::Text kNumberFormat{0x8200A830};
constexpr title::Global<Colour> kLossColour{0x826A268C};
constexpr int32_t kNumberLayer = 10'000;

constexpr title::Float kBonusX{0x8200A890};

// Where the numbers fly to.
Float2 ScorePosition(const BoardBase* board) {
  if (board->mode != BoardMode::kVersus) return GetSettings()->score_target_position;
  const GameConfig* const config = GetGameConfig();
  return board->Player() == 0 ? config->versus_score_a_pos : config->versus_score_b_pos;
}

float OpacityAt(float life) {
  if (life < kFadeInEnd) return EvalSmoothCurve(life * kFadeInSlope);
  if (life > kFadeOutStart) return EvalSmoothCurve(1 - (life - kFadeOutStart) * kFadeOutSlope);
  return 1;
}

}  // namespace

Float3 ProjectToScreen(const Camera& camera, Float3 point) {
  const Matrix matrix = camera.view * camera.projection;
  const auto& m = matrix.m;
  const auto sum = [&](int column) {
    return point.x * m[0][column] + point.y * m[1][column] + point.z * m[2][column] + m[3][column];
  };
  const float scale = 1 / sum(3);
  return {GetScreenAspect() * (1 + sum(0) * scale) * 0.5f, (1 + sum(1) * scale) * 0.5f, 0};
}

void AddScoreNumber(BoardBase* board, int32_t points, Float3 position) {
  if (board->labels.size() >= kMostNumbers) return;
  const RefPtr<FloatingNumberLabel> label = new FloatingNumberLabel;
  if (!label || !label->element) return;
  char number[64], text[128];
  FormatNumberForRegion(points, number);
  console::Format(text, kNumberFormat, number);
  TextElement* const element = label->element.get();
  element->SetText(text);

  label->position = position;
  label->drift = Float3(RandomDirection(true)) * kDriftSpeed;
  label->number = points;
  label->start_time = board->Now();
  label->end_time = label->start_time + kLifetime;

  element->SetLayer(kNumberLayer);
  element->SetPosition(position);
  element->colour = points < 0 ? *kLossColour : kWhite;
  if (board->flat_context) board->flat_context->AddDrawable(element);
  board->labels.push_back(label);
}

void UpdateScoreNumbers(BoardBase* board) {
  const Float2 score = ScorePosition(board);
  const double now = board->Now();
  auto& labels = board->labels;
  for (uint32_t i = 0; i < labels.size();) {
    const FloatingNumberLabel& label = *labels[i];
    if (now > label.end_time || now < label.start_time) {
      labels.erase(labels.begin() + i);
      continue;
    }
    const double age = now - label.start_time;
    const auto life = static_cast<float>(age / (label.end_time - label.start_time));
    const Float3 drifted = label.position + Float3(label.drift) * static_cast<float>(age);
    label.element->SetPosition(drifted + (Float3{score.x, score.y, 0} - drifted) * life);
    label.element->colour.a = OpacityAt(life);
    ++i;
  }
  UpdateShownScore(board);
}

void AwardMultiHandBonus(BoardBase* board) {
  const uint32_t hands = board->chain_hands;
  if (hands < 2) return;
  const uint32_t row = std::min(hands, 6u) - 2;
  PlayEffect(board->multi_hand_effects[row]);
  const GameConfig* const config = GetGameConfig();
  const uint32_t bonuses[] = {config->bonus_two_hands, config->bonus_three_hands,
                              config->bonus_four_hands, config->bonus_five_hands,
                              config->bonus_six_hands};
  const uint32_t bonus = bonuses[row];
  board->SetScore(board->score + bonus);
  if (board->mode != BoardMode::kMatch)
    AddScoreNumber(board, static_cast<int32_t>(bonus), {kBonusX, 0.5f, 0});
  if (hands == 3 && board->mode == BoardMode::kNormal && !board->IsReplay())
    AwardAchievementAsync(kAwardThreeHandsAtOnce);
}

GUEST_ALIAS(0x82120D28, AddFormattedNumberItem, AddScoreNumber);
GUEST_ALIAS(0x8211CE88, UpdateFormattedNumberItems, UpdateScoreNumbers);
GUEST_FUNCTION(0x82120F20, AwardMultiHandBonus);

}  // namespace tavrin
