#pragma once

#include "game/core/ref_counted_object.h"
#include "game/core/vector.h"
#include "game/engine/clock.h"
#include "game/scene/transform.h"

namespace tavrin {

struct RenderContext;
struct SceneNode;

// A node and the context that draws it.
struct NodeAttachment {
  RefPtr<SceneNode> node;
  RefPtr<RenderContext> context;
};
GUEST_SIZE(NodeAttachment, 8);

// Something that lives in a screen or on a board: it moves by itself, on the clock of its screen
// context, and takes the nodes along that show it. Main thread only.
struct GameObjectBase : Extends<GameObjectBase, RefCountedObject> {
  static constexpr Slot<2, bool()> kUpdate{};
  static constexpr Slot<3, void()> kOnFrame{};
  static constexpr Slot<4, void(bool)> kSetVisible{};
  static constexpr Slot<5, void()> kOnRemoved{};
  static constexpr Slot<6, bool()> kEndsWithRewind{};

  GameObjectBase();
  ~GameObjectBase();

  Be<uint32_t> serial;                    // +48: no other object has it
  Be<Clock> clock;                        // +52: that it runs on
  Be<uint32_t> update_count;              // +56: since it joined its screen context
  Be<bool> active = true;                 // +60: when cleared, its screen context drops it
  Ptr<Transform> transform;               // +64: owned; null in one that has no place
  Vector<NodeAttachment> attached_nodes;  // +68

  // Once a frame, by its screen context. Returns whether it stays there.
  bool Update() { return Virtual(kUpdate); }
  // What its class does in a frame, after it has moved.
  void OnFrame() { Virtual(kOnFrame); }
  void SetVisible(bool visible) { Virtual(kSetVisible, visible); }
  // Its screen context lets go of it.
  void OnRemoved() { Virtual(kOnRemoved); }
  // Whether it ends when its clock is set back. Only a GameObject does.
  bool EndsWithRewind() { return Virtual(kEndsWithRewind); }

  // Gives it a place. It has none when memory is used up.
  void CreateTransform();
  // Its own values, not copies. Without a place they are zeros, which nobody may change.
  const Vector3& GetPosition() const;
  const Vector3& GetVelocity() const;
  const Vector3& GetAcceleration() const;
  // These do nothing without a place.
  void SetPosition(const Vector3& position);
  void SetVelocity(const Vector3& velocity);
  void SetAcceleration(const Vector3& acceleration);
  void SetScale(const Vector3& scale);

  // Shows the node in the render context of that name, from the object's first update on. Nothing
  // happens when there is no such context.
  void AttachNode(RefPtr<SceneNode> node, const char* context);
  // Puts the attached nodes where the object is.
  void MoveNodes();
  // Ends it, and takes its nodes from the render contexts.
  void Retire();
};
GUEST_SIZE(GameObjectBase, 84);

// For classes that do more: they call these from their own functions for the slots.
bool GameObjectBaseUpdate(GameObjectBase* object);
void GameObjectSetNodesVisible(GameObjectBase* object, bool visible);

}  // namespace tavrin
