#pragma once

#include "game/core/string.h"
#include "game/data/light_record.h"
#include "game/engine/path_buffer.h"
#include "game/engine/resource.h"
#include "game/render/context_names.h"

namespace tavrin {

struct CollisionMesh;
struct Definition;
struct GameObject;
struct KeyValueFile;
struct MotionPath;
struct SceneNode;

struct ItemAnimationRecord {
  PathBuffer name;               // +0
  PathBuffer file_name;          // +260
  RefPtr<MotionPath> animation;  // +520

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ItemAnimationRecord, 524);

// One thing in a scene. The source is a picture, a model, or else a text to show.
struct ItemRecord {
  PathBuffer source;                       // +0
  PathBuffer mask_texture;                 // +260: cuts the picture out
  PathBuffer context{kWorldContext};       // +520: render context that shows it
  Vector3 position;                        // +780
  Vector3 scale{1, 1, 1};                  // +792
  Vector4 axis_angle;                      // +804: in degrees
  Be<bool> enabled = true;                 // +820
  Be<bool> collides;                       // +821: particles bounce off it
  Be<int32_t> layer;                       // +824
  Be<bool> depth_write = true;             // +828
  Be<int32_t> depth_test = -1;             // +832
  Be<bool> masked;                         // +836
  RefPtr<SceneNode> element;               // +840
  Be<int32_t> current_animation = -1;      // +844
  Be<double> animation_start;              // +848
  Vector<ItemAnimationRecord> animations;  // +856: in order of their names

  bool ReadFields(KeyValueFile* file);

  void SetAnimation(const char* name);
};
GUEST_SIZE(ItemRecord, 872);

// An object that a definition makes in its place.
struct PlacementRecord {
  PathBuffer definition_name;     // +0
  Vector3 position;               // +260
  Vector3 scale{1, 1, 1};         // +272
  Vector4 axis_angle;             // +284: in degrees
  RefPtr<Definition> definition;  // +300
  RefPtr<GameObject> object;      // +304

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(PlacementRecord, 308);

// A scene from a file: pictures, models and texts with their animations, objects and lights. Found
// by name: GetOrLoadResource<ItemList>(path).
struct ItemList : Extends<ItemList, Resource> {
  static constexpr int32_t kKind = 12;

  Be<uint32_t> unused_88[65];
  Vector<ItemRecord> items;                        // +348
  Vector<PlacementRecord> placements;              // +364
  Vector<RefPtr<CollisionMesh>> collision_meshes;  // +380
  Vector<LightRecord> lights;                      // +396
  Be<bool> respawn_pending;                        // +412: the next update places the objects again
  String unused_text;                              // +416
  Be<uint32_t> unused_444[3];
  Be<bool> shown;  // +456
  Be<uint32_t> unused_460;

  ~ItemList();

  bool ReadFields(KeyValueFile* file);

  void SetShown(bool shown);
  void Update();
  // Starts the animation of this name with every item that has one.
  void SetAnimation(const char* name);
  // Whether the list and everything that it shows are loaded.
  bool HasAllItems();
  // Makes the list's lights those of the scene.
  void ApplyLights();
  // Lets particles bounce off the list's meshes, and no others.
  void RegisterMeshes();
  void ReleaseObjects();
  void RespawnObjects();
};
GUEST_SIZE(ItemList, 464);

}  // namespace tavrin
