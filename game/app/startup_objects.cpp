#include "game/app/class_registration.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/match/match_rules.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/draw_order.h"
#include "game/render/frame.h"
#include "game/render/render_context.h"
#include "game/screens/play/play_screen_factories.h"

namespace tavrin {
namespace {

constexpr title::Text kAny{0x82004830};
constexpr double kFewestPlaces = 2;
constexpr title::Double kMostPlaces{0x82004838};

void SetUpFrontEnd() {
  const auto context = GetOrCreateResource<RenderContext>(kFrontEndContext);
  if (!context) return;
  context->SetCamera(FindResource<Camera>(kFlatCamera));
  context->priority = draw_order::kFrontEnd;
  context->resolves = false;
  RegisterRenderContext(context.get());
}

void MakeNumber(const char* name, double minimum, double maximum, double value) {
  const auto number = GetOrCreateTuningValue(name);
  if (!number) return;
  number->minimum = minimum;
  number->maximum = maximum;
  number->Set(value);
}

void MakeChoice(const char* name, std::initializer_list<const char*> labels, double value) {
  const auto choice = GetOrCreateTuningValue(name);
  if (!choice) return;
  choice->SetOptions(labels);
  choice->Set(choice->maximum);  // only a change makes its text
  choice->Set(value);
}

}  // namespace

void CreateStartupObjects() {
  SetUpFrontEnd();
  MakeNumber(kPlacesRule, kFewestPlaces, kMostPlaces, kMostPlaces);
  MakeNumber(kPublicPlacesRule, 0, kMostPlaces, 0);
  const auto& [slow, normal, fast] = kSpeedTexts;
  MakeChoice(kSpeedRule, {slow, normal, fast}, 1);
  MakeChoice(kWantedSpeedRule, {slow, normal, fast, kAny}, 3);
  MakeChoice(kJunkRule, {kOnLabel, kOffLabel}, 0);
  MakeChoice(kWantedJunkRule, {kOnLabel, kOffLabel, kAny}, 2);
  RegisterPlayScreenFactories();
}

}  // namespace tavrin
