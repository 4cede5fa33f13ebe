#include "game/app/start_values.h"

#include <new>

#include "game/data/settings_object.h"
#include "game/engine/app_state.h"

namespace tavrin {

void SetStartValues() {
  ResetAppState();
  ::new (GetSettings()) SettingsObject;
}

}  // namespace tavrin
