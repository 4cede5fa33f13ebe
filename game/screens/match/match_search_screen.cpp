#include "game/screens/match/match_search_screen.h"

#include <algorithm>
#include <mutex>

#include "console/dialogs.h"
#include "console/format.h"
#include "game/data/game_config.h"
#include "game/data/string_table.h"
#include "game/engine/active_user.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/match/match_rules.h"
#include "game/match/match_session.h"
#include "game/profile/picture_cache.h"
#include "game/render/context_names.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/screens/page_parts.h"
#include "game/screens/slide.h"
#include "game/ui/carousel.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

using Screen = MatchSearchScreen;
using console::PropertyRecord;
using console::SearchResultRecord;
using console::SessionQuery;

constexpr title::Text kResultLayout{0x82004FB0};
constexpr title::Text kSearching{0x82004E2C}, kNoResults{0x82004E20};
constexpr title::Text kFilledIcon{0x82004E00}, kOpenIcon{0x82004DD8};
constexpr title::Text kJunkLabel{0x82004FDC}, kJunkTexts[] = {kOnLabel, kOffLabel};
constexpr title::Text kSpeedLabel = kSpeedRule;  // the rule's name is also the key of its label
constexpr title::WideText kJunkFormat{0x82004FF0}, kSpeedFormat{0x82004FF8},
    kCountFormat{0x82005004};
constexpr title::Text kSignals[] = {{0x82005014}, {0x82005030}, {0x8200504C}, {0x82005068}};
constexpr double kShortestSearch = 1;  // seconds, for the player to see it
constexpr float kLongestTurn = 0.1f;   // seconds

// Parts of the layout of a match.
enum ResultText { kHostName, kPlayers = 2, kSpeed, kJunk };
enum ResultPicture { kHostPicture, kFirstPlace = 2, kSignal = 7 };

const ShopLook& GetLook() { return GetGameConfig()->shop_carousel; }

void MatchSearchStart(Screen* screen) {
  MatchSession* const match = screen->match.get();
  if (!match) return;
  std::scoped_lock guard(match->lock);
  if (screen->results) screen->results->items.clear();
  screen->search_time = TimerNowSeconds();
  SetValue(screen->busy_value, true);
  SetValue(screen->nothing_value, false);
  match->SetKind(screen->contexts[0].value != kRankedMatch ? kStandardSession : kRankedSession);
  match->StartSearch(screen->most, screen->mode, screen->context_count, screen->contexts,
                     screen->property_count, screen->properties);
}

// Hosts of ranked matches stay unknown until the match.
bool IsHostKnown(const SearchResultRecord* result) {
  const console::ContextRecord* const contexts = result->contexts;
  const auto* const end = contexts + result->context_count;
  const auto* const type =
      std::find_if(contexts, end, [](const auto& each) { return each.id == kGameTypeContext; });
  return type != end && type->value != kRankedMatch;
}

void MatchSearchShowHostCard(Screen* screen) {
  SessionQuery* const query = screen->match ? screen->match->query.get() : nullptr;
  const uint32_t count = query ? query->GetResultCount() : 0;
  if (count == 0) return;
  const auto current = static_cast<uint32_t>(+screen->results->current);
  const SearchResultRecord* const result = query->GetResult(current % count);
  if (!IsHostKnown(result)) return;
  for (uint32_t i = 0; i < result->property_count; ++i) {
    const PropertyRecord& property = result->properties[i];
    if (property.id == console::kHostProperty)
      return console::ShowGamerCardDialog(GetActiveUserIndex(),
                                          static_cast<uint64_t>(+property.value.int64));
  }
}

// Shows a label, and the word for a value.
void ShowTerm(Layout* row, ResultText place, const WideUnit* format, const char* label,
              const char* word) {
  const auto table = GetLanguageTexts();
  if (!table) return;
  constexpr WideUnit kEmpty[1] = {};
  const auto find = [&](const char* key) {
    const WideUnit* const text = key ? table->Find(key) : nullptr;
    return text ? text : kEmpty;
  };
  WideText<36> text;
  console::Format(text, format, find(label));
  console::WideAppend(text.data(), text.capacity(), find(word));
  row->SetWideText(place, text.c_str());
}

void ShowProperty(Layout* row, const PropertyRecord& property, bool host_known) {
  const auto number = static_cast<uint32_t>(+property.value.int32);
  switch (property.id) {
    case console::kHostNameProperty:
      if (host_known)
        row->SetWideText(kHostName, static_cast<const WideUnit*>(property.value.bytes.data.get()));
      else
        row->SetTextByKey(kHostName, "");
      return;
    case console::kHostProperty:
      row->SetPicture(
          kHostPicture,
          host_known ? LoadGamerPicture(static_cast<uint64_t>(+property.value.int64)) : nullptr);
      return;
    case kJunkProperty:
      return ShowTerm(row, kJunk, kJunkFormat, kJunkLabel, kJunkTexts[number != 0]);
    case kSpeedProperty:
      return ShowTerm(row, kSpeed, kSpeedFormat, kSpeedLabel,
                      number < std::size(kSpeedTexts) ? +kSpeedTexts[number] : nullptr);
  }
}

void ShowPlaces(Screen* screen, Layout* row, const SearchResultRecord* result) {
  const uint32_t filled = result->filled_public_places + result->filled_private_places;
  const uint32_t total = filled + result->open_public_places + result->open_private_places;
  WideText<24> text;
  console::Format(text, kCountFormat, filled, total);
  row->SetWideText(kPlayers, text.c_str());
  for (int32_t picture = kFirstPlace; picture < kSignal; ++picture) {
    const auto place = static_cast<uint32_t>(picture - kFirstPlace);
    if (place < total)
      row->SetPicture(picture, place < filled ? screen->filled_icon : screen->open_icon);
    row->SetPictureVisible(picture, place < total);
  }
}

void MatchSearchFillResults(Screen* screen, SessionQuery* query) {
  Carousel* const results = screen->results.get();
  if (!results) return;
  results->items.resize(query->GetResultCount());
  for (uint32_t i = 0; i < results->items.size(); ++i) {
    if (!results->items[i]) results->items[i] = LoadLayout(kResultLayout);
    auto* const row = static_cast<Layout*>(results->items[i].get());
    if (!row) continue;
    const SearchResultRecord* const result = query->GetResult(i);
    const bool host_known = IsHostKnown(result);
    for (uint32_t j = 0; j < result->property_count; ++j)
      ShowProperty(row, result->properties[j], host_known);
    ShowPlaces(screen, row, result);
    if (const auto* const quality = query->GetQuality(i))
      row->SetPicture(kSignal,
                      GetOrLoadResource<GpuSurface>(kSignals[std::min(quality->latency / 100, 3)]));
  }
  if (!results->GetCurrentItem()) results->SetCurrent(0);
}

void MatchSearchHandleInput(Screen* screen) {
  const PadState* const pad = GetActivePadState();
  if (pad->Accepts() && screen->match) {
    screen->match->JoinSearchResult(static_cast<uint32_t>(+screen->results->current));
    return;
  }
  if (pad->Pressed(kPadY)) MatchSearchShowHostCard(screen);
  if (pad->Pressed(kPadX)) MatchSearchStart(screen);
  if (pad->Refuses()) ShowScreenByName(kMatchMenuScreen);
  if (screen->results->HandlePad())
    PlayEffect(screen->turn_effect, screen->results->local.position());
}

void MatchSearchInput(Screen* screen) {
  if (screen->results && !screen->results->items.empty())
    MatchSearchHandleInput(screen);
  else if (GetActivePadState()->Pressed(kPadX))
    MatchSearchStart(screen);
}

// If only one match was asked for, it is joined at once. Otherwise the results are listed.
void TakeResults(Screen* screen, SessionQuery* query) {
  const uint32_t count = query->GetResultCount();
  SetValue(screen->nothing_value, count == 0);
  if (count == 0) return;
  if (screen->most == 1)
    screen->match->JoinSearchResult(0);
  else
    MatchSearchFillResults(screen, query);
}

void MatchSearchUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (!screen->IsActive()) return;
  MatchSearchInput(screen);
  MatchSession* const match = screen->match.get();
  if (!match) return;
  std::scoped_lock guard(match->lock);
  if (match->IsSearching()) return SetValue(screen->busy_value, true);
  if (TimerNowSeconds() <= screen->search_time + kShortestSearch) return;
  const bool was_busy = screen->busy_value && screen->busy_value->value == 1;
  if (was_busy && match->query) TakeResults(screen, match->query);
  SetValue(screen->busy_value, false);
}

void MatchSearchOnLeave(Screen* screen) {
  ScreenBaseOnLeave(screen);
  SetValue(screen->nothing_value, false);
  SetValue(screen->busy_value, false);
}

void MatchSearchTransitionIn(Screen* screen, float time) {
  SlideIn(screen->results.get(), GetLook().position, time, GetLook().slide_duration);
}
void MatchSearchTransitionOut(Screen* screen, float time) {
  SetValue(screen->nothing_value, false);
  SetValue(screen->busy_value, false);
  SlideOut(screen->results.get(), GetLook().position, time, GetLook().slide_duration);
}

}  // namespace

MatchSearchScreen::MatchSearchScreen()
    : match(FindMatchSession()),
      busy_value(GetOrCreateTuningValue(kSearching)),
      nothing_value(GetOrCreateTuningValue(kNoResults)),
      results(MakeCarousel(GetLook(), Carousel::kEverywhere)),
      turn_effect(FindDefinition(GetLook().effect_name.c_str())),
      filled_icon(GetOrLoadResource<GpuSurface>(kFilledIcon)),
      open_icon(GetOrLoadResource<GpuSurface>(kOpenIcon)) {
  SetEventListener(match.get());
  SetValue(busy_value, false);
  SetValue(nothing_value, false);
  if (results) results->slide_time = std::min<float>(GetLook().duration, kLongestTurn);
  ShowInContext(kFlatContext, results.get());
}
MatchSearchScreen::~MatchSearchScreen() {
  SetValue(busy_value, false);
  SetValue(nothing_value, false);
}

void MatchSearchScreen::SetParameters(uint32_t most, uint32_t mode, uint32_t context_count,
                                      const console::ContextRecord* contexts,
                                      uint32_t property_count, const PropertyRecord* properties) {
  this->mode = mode;
  this->most = std::max(most, 1u);
  this->context_count = std::min(context_count, kMostTerms);
  std::copy_n(contexts, this->context_count, this->contexts);
  this->property_count = std::min(property_count, kMostTerms);
  std::copy_n(properties, this->property_count, this->properties);
  MatchSearchStart(this);
}

GUEST_ALIAS(0x820FC9C8, MatchSearchScreenFactory, Create<MatchSearchScreen>);
GUEST_ALIAS(0x820FC2B0, ScreenCtorE, guest::Construct<MatchSearchScreen>);
GUEST_ALIAS(0x820FBEB0, MatchSearchScreenDtor, guest::Destruct<MatchSearchScreen>);
GUEST_ALIAS(0x820FC8B0, MatchSearchScreenDeletingDtor, guest::Delete<MatchSearchScreen>);
GUEST_ALIAS(0x820FC108, MatchSearchScreenDeletingDtorThunk, DeleteByName);
GUEST_ALIAS(0x820FBE20, MatchSearchSetParameters, MatchSearchScreen::SetParameters);
GUEST_FUNCTION(0x820FBA58, MatchSearchStart);
GUEST_FUNCTION(0x820FBCD8, MatchSearchShowHostCard);
GUEST_FUNCTION(0x820FC900, MatchSearchInput);
GUEST_FUNCTION(0x820FC110, MatchSearchHandleInput);
GUEST_FUNCTION(0x820FCA68, MatchSearchFillResults);
GUEST_FUNCTION(0x820FD4D0, MatchSearchUpdate);
GUEST_ALIAS(0x820FB9F0, MatchSearchOnHide, MatchSearchOnLeave);
GUEST_FUNCTION(0x820FBB18, MatchSearchTransitionIn);
GUEST_FUNCTION(0x820FBBE0, MatchSearchTransitionOut);
GUEST_TABLE(MatchSearchScreen, 0x82004C98, {kUpdate, Fn<MatchSearchUpdate>},
            {kOnLeave, Fn<MatchSearchOnLeave>}, {kTransitionIn, Fn<MatchSearchTransitionIn>},
            {kTransitionOut, Fn<MatchSearchTransitionOut>});

}  // namespace tavrin
