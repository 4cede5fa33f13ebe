#pragma once

#include <string>

#include "game/engine/timer_table.h"
#include "game/scene/game_object.h"
#include "game/scene/screen_context.h"
#include "tests/clock.h"
#include "tests/folder.h"

namespace tavrin {

// A screen context for game objects and a folder for their definitions. Time only passes in frames.
struct World {
  static constexpr Clock kClock = Clock::kInterface;

  World() {
    InitTimers();
    UpdateTimers();
    RegisterDefinitionTypes();
    context->SetClock(kClock);
    context->Update();
  }

  // The name has the folder that tells the class, as "popup/hello".
  RefPtr<Definition> Load(const std::string& name, std::string_view text) {
    const std::string path = "data/" + name + ".def";
    folder.Write(path.c_str(), text);
    return FindDefinition(path.c_str());
  }
  void Frame(double seconds) {
    clock.Pass(seconds);
    UpdateTimers();
    context->Update();
  }

  tests::StoppedClock clock;
  const tests::GameFolder folder;
  const RefPtr<ScreenContext> context = new ScreenContext;
};

}  // namespace tavrin
