#pragma once

#include "console/session.h"
#include "game/frontend/screen_base.h"

namespace tavrin {

struct Carousel;
struct GpuSurface;
struct MatchSession;

// Searches for matches that others have opened, and joins one.
struct MatchSearchScreen : Extends<MatchSearchScreen, ScreenBase> {
  static constexpr uint32_t kMostTerms = 16;

  MatchSearchScreen();
  ~MatchSearchScreen();

  Be<double> unused_4896 = title::Double{0x82004E38};
  RefPtr<MatchSession> match;         // +4904
  RefPtr<TuningValue> busy_value;     // +4908: 1 while it searches
  RefPtr<TuningValue> nothing_value;  // +4912: 1 if it has found nothing
  Be<uint32_t> most = 1u;      // +4916: matches to find; if it's 1, that one is joined at once
  Be<uint32_t> mode;           // +4920
  Be<uint32_t> context_count;  // +4924: what the matches have to be like
  console::ContextRecord contexts[kMostTerms];     // +4928
  Be<uint32_t> property_count;                     // +5056
  console::PropertyRecord properties[kMostTerms];  // +5064
  RefPtr<Carousel> results;                        // +5448: with a layout for each match
  RefPtr<Definition> turn_effect;                  // +5452
  RefPtr<GpuSurface> filled_icon, open_icon;       // +5456: of places
  Be<double> search_time;                          // +5464: when the search began

  // Sets what to search for, and starts the search.
  void SetParameters(uint32_t most, uint32_t mode, uint32_t context_count,
                     const console::ContextRecord* contexts, uint32_t property_count,
                     const console::PropertyRecord* properties);
};
GUEST_SIZE(MatchSearchScreen, 5472);

}  // namespace tavrin
