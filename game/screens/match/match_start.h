#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

// Ways into a match: join any, open one, or search for one, each for standard and ranked matches.
RefPtr<NamedObject> CreateQuickMatchStandardScreen();
RefPtr<NamedObject> CreateQuickMatchRankedScreen();
RefPtr<NamedObject> CreateHostStandardScreen();
RefPtr<NamedObject> CreateHostRankedScreen();
RefPtr<NamedObject> CreateSearchStandardScreen();
RefPtr<NamedObject> CreateSearchRankedScreen();

}  // namespace tavrin
