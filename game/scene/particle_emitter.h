#pragma once

#include "game/core/bounding_box.h"
#include "game/render/draw_record.h"
#include "game/scene/game_object.h"
#include "guest/lock.h"

namespace tavrin {

struct GpuSurface;
struct ParticleRenderNode;
struct ResourceNode;
struct SceneNode;
struct Sprite;

// How particles appear, look and move. Angles are in degrees, times in seconds.
struct ParticleEmitterDefinition : Extends<ParticleEmitterDefinition, Definition> {
  // Others fly in any direction, and start where the emitter is.
  enum class Directions : int32_t { kAny, kCone, kList };
  enum class Shape : int32_t { kPoint, kRound, kBox, kSphere };
  enum class Emission : int32_t { kBurst, kTimed, kEndless };

  ParticleEmitterDefinition();
  ~ParticleEmitterDefinition();

  Be<Directions> direction_shape;                        // +360
  Be<Shape> position_shape;                              // +364
  BoundingBox spawn_box{{-1, -1, -1}, {1, 1, 1}};        // +368
  Be<float> spawn_rate = 20;                             // +392: a second
  Be<Emission> emission_mode;                            // +396
  Be<bool> planar;                                       // +400: none flies towards the viewer
  Be<uint32_t> particle_count = 100u;                    // +404: the most at once
  Be<float> speed_max = 1, speed_min;                    // +408
  Be<float> spin_max = 1, spin_min = -1;                 // +416: radians a second
  Vector3 cone_axis{0, 0, 1};                            // +424
  Be<float> cone_angle = 30;                             // +436: from one side to the other
  Vector3 acceleration{0, 0, title::Float{0x82001B24}};  // +440
  Vector4 start_colour{1, 1, 1, 0}, middle_colour{1, 1, 1, 1}, end_colour{1, 1, 1, 0};  // +452
  Be<float> start_size, end_size = 1;                                                   // +500
  PathBuffer quad_texture_name;                                                         // +508
  RefPtr<GpuSurface> quad_texture;                                                      // +768
  Be<float> particle_lifetime = 2;                                                      // +772
  Be<float> emission_duration = 2;  // +776: of timed emission
  Vector<Vector3> directions;       // +780: taken in turn
  Be<bool> orbit;                   // +796: around the emitter
  Be<bool> extra_pass;              // +797: shows them a second time, with the other textures
  Be<bool> unused_798 = true;
  Be<float> unused_800[2] = {1, 1};  // sizes
  PathBuffer model_texture_name;     // +808
  RefPtr<GpuSurface> model_texture;  // +1068
  PathBuffer death_effect_name;      // +1072
  RefPtr<Definition> death_effect;   // +1332: where a particle ends
  Be<bool> own_rotation;             // +1336: models turn, instead of facing the camera
  RefPtr<ResourceNode> model;        // +1340: in place of quads
  RefPtr<Sprite> sprite;             // +1344
  Be<float> unused_1348[4] = {0, 1, 1, 1};
  PathBuffer quad_detail_name;                     // +1364
  RefPtr<GpuSurface> quad_detail;                  // +1624
  PathBuffer model_detail_name;                    // +1628
  RefPtr<GpuSurface> model_detail;                 // +1888
  PathBuffer model_name;                           // +1892
  Be<bool> depth_test = true, depth_write = true;  // +2152
  // The colour at a share t of the life: (a t + b) t + c.
  Vector4 colour_a{0, 0, 0, 1}, colour_b{0, 0, 0, 1}, colour_c{0, 0, 0, 1};  // +2156
  Be<BlendMode> blend;                                                       // +2204
  Be<bool> collides;        // +2208: with the registered meshes
  Be<float> bounce = 0.5f;  // +2212: how much of their speed is left then
  Be<float> drag;           // +2216
  Be<float> turbulence;     // +2220

  bool ReadFields(KeyValueFile* file);
};
GUEST_SIZE(ParticleEmitterDefinition, 2224);

struct ParticleRecord {
  Vector3 previous_position, position;
  Vector3 velocity;           // +24: a second
  Vector3 acceleration;       // +36
  Be<float> spin;             // +48: radians a second
  Be<float> age, birth_time;  // +52: seconds
  Be<float> life;             // +60: its share that is over
  Vector3 axis;               // +64: that it turns about
  Be<float> angle;            // +76
  Be<float> size;             // +80
  Colour colour{0, 0, 0, 1};  // +84
};
GUEST_SIZE(ParticleRecord, 100);

// Spawns particles and moves them: an emitter manager does that on its worker. Each update reads
// one buffer and fills the other, so that what draws always finds a whole one.
struct ParticleEmitter : Extends<ParticleEmitter, GameObject> {
  static constexpr uint32_t kMostParticles = 0x7FFF;

  explicit ParticleEmitter(ParticleEmitterDefinition* definition);
  ~ParticleEmitter();

  RefPtr<ParticleEmitterDefinition> particles;  // +184
  Vector<ParticleRecord> buffers[2];            // +188: rings, with the same particles in each
  Be<uint32_t> first, count;                    // +220: of those that live, the oldest first
  Be<float> last_spawn_time;                    // +228
  RefPtr<ParticleRenderNode> node;              // +232
  Be<uint32_t> capacity;                        // +236
  RefPtr<SceneNode> target;                     // +240: shown for each particle
  Atomic<uint32_t> updates;                     // +244
  guest::CriticalSection ring_lock;             // +248: of first and count
  guest::CriticalSection buffer_lock;           // +276: taken before the others
  guest::CriticalSection queue_lock;            // +304
  Vector<Vector3> dead;                         // +332: where particles ended
  Be<uint8_t> padding_348[4];

  // The buffer of this frame, once there have been two updates.
  const Vector<ParticleRecord>& ReadBuffer() const;

  // How many particles it has at once, in place of what its definition says.
  void SetCapacity(uint32_t count);
  // Shows this for each particle, in place of what its definition says.
  void SetTarget(RefPtr<SceneNode> target);
};
GUEST_SIZE(ParticleEmitter, 352);

// One frame, on a worker.
bool ParticleEmitterUpdate(ParticleEmitter* emitter);

}  // namespace tavrin
