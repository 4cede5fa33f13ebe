#pragma once

#include "game/engine/clock.h"
#include "game/scene/game_object_base.h"

namespace tavrin {

// The game objects of one screen or board, and the clock that they run on. Its owner updates it
// once a frame. Main thread only.
struct ScreenContext : Extends<ScreenContext, RefCountedObject> {
  ~ScreenContext();

  Be<double> last_time;                    // +48: of its clock, at the last update
  Be<Clock> clock;                         // +56
  Vector<RefPtr<GameObjectBase>> objects;  // +60
  Be<uint32_t> unused_76;

  // Makes it the current one, updates its objects and drops those that have ended. When its clock
  // was set back, effects end first.
  void Update();
  void AddObject(RefPtr<GameObjectBase> object);
  void Clear();
  // Sets the clock of all its objects, too.
  void SetClock(Clock clock);
  void SetVisible(bool visible);
  // Puts the nodes of all objects where these are.
  void MoveNodes();
};
GUEST_SIZE(ScreenContext, 80);

// The one that new objects join: that of the screen or board that was updated last. Null once that
// is gone.
RefPtr<ScreenContext> GetCurrentScreenContext();
void SetCurrentScreenContext(RefPtr<ScreenContext> context);

}  // namespace tavrin
