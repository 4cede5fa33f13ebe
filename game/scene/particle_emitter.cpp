#include "game/scene/particle_emitter.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "game/core/random.h"
#include "game/engine/display_size.h"
#include "game/engine/timer_table.h"
#include "game/render/context_names.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/particle_render_node.h"

namespace tavrin {
namespace {

constexpr title::Float kNever{0x8200A7D0};
constexpr float kHair = 1e-4f;              // how far above a surface a particle bounces
constexpr double kGustInterval = 1 / 12.0;  // seconds

// The emitters and particles of this frame.
struct ParticleCounts {
  Be<int32_t> frame;
  Be<uint32_t> particles, emitters;
};
constexpr title::Global<ParticleCounts> kCounts{0x8270300C};
// Which direction of a list is next. All emitters share it.
constexpr title::Global<Atomic<uint32_t>> kDirectionTurn{0x82703030};

using Particles = ParticleEmitterDefinition;
using Buffer = Vector<ParticleRecord>;

// The factor for the sizes and speeds of a definition.
float UnitOf(const Particles& particles) { return particles.unit_scale ? +kPixel : 1; }

float RandomBetween(float from, float to) { return from + (to - from) * RandomFloat(); }

Float3 ChooseDirection(const Particles& particles) {
  Vector3 direction;
  const uint32_t listed = particles.directions.size();
  if (particles.direction_shape == Particles::Directions::kCone) {
    direction = RandomDirectionInCone(particles.cone_axis, particles.cone_angle);
  } else if (particles.direction_shape == Particles::Directions::kList && listed) {
    direction = particles.directions[(++*kDirectionTurn - 1) % listed];
  } else {
    return RandomDirection(particles.planar);
  }
  if (particles.planar) direction.z = 0;
  return Normalized(direction, {1, 0, 0});
}

void ParticleEmitterSampleDirection(ParticleEmitter* emitter, Vector3* velocity) {
  const Particles& particles = *emitter->particles;
  const Float3 direction = ChooseDirection(particles);
  const float speed = RandomBetween(particles.speed_min, particles.speed_max);
  *velocity = direction * (speed * UnitOf(particles) * emitter->speed);
}

BoundingBox SpawnBoxOf(const Particles& particles) {
  const float unit = UnitOf(particles);
  return {Float3(particles.spawn_box.min) * unit, Float3(particles.spawn_box.max) * unit};
}

// Lets a particle fly around the centre, at the speed that it has.
void SetOrbit(ParticleRecord* particle, Float3 centre, Float3 acceleration) {
  const Float3 outward = (Float3(particle->position) - centre) * Length(acceleration);
  particle->acceleration = outward;
  const Float3 around = Normalized(Cross(outward, {0, 0, 1}), {1, 0, 0});
  particle->velocity = around * Length(particle->velocity);
}

// A new particle, if there is room. The caller holds the buffers' lock.
void ParticleEmitterSpawnOne(ParticleEmitter* emitter) {
  Buffer& buffer = emitter->buffers[0];
  const uint32_t size = buffer.size();
  if (emitter->count >= size) return;
  const uint32_t slot = (emitter->first + emitter->count) % size;
  const Particles& particles = *emitter->particles;
  const Float3 centre = emitter->GetPosition();

  ParticleRecord particle;
  particle.position = centre;
  Vector3& position = particle.position;
  const BoundingBox box = SpawnBoxOf(particles);
  if (particles.position_shape == Particles::Shape::kRound)
    AddRandomRoundOffset(box, &position.x, &position.y, &position.z);
  else if (particles.position_shape == Particles::Shape::kBox)
    AddRandomPointInBox(box, &position.x, &position.y, &position.z);
  ParticleEmitterSampleDirection(emitter, &particle.velocity);
  if (particles.position_shape == Particles::Shape::kSphere)
    position = centre + Normalized(particle.velocity, {0, 0, 1}) * (0.5f * LargestBoxExtent(box));

  constexpr BoundingBox kAround{{-1, -1, -1}, {1, 1, 1}};
  Vector3 axis = buffer[slot].axis;
  AddRandomRoundOffset(kAround, &axis.x, &axis.y, &axis.z);
  particle.axis = Normalized(axis, {0, 0, 1});
  particle.spin = RandomBetween(particles.spin_min, particles.spin_max);
  particle.size = particles.start_size * UnitOf(particles);
  particle.colour = Float4(particles.start_colour);
  if (particles.orbit)
    SetOrbit(&particle, centre, particles.acceleration);
  else
    particle.acceleration = particles.acceleration;
  particle.previous_position = particle.position;
  particle.birth_time = static_cast<float>(TimerGetTime(emitter->clock));

  for (Buffer& each : emitter->buffers) each[slot] = particle;
  std::scoped_lock guard(emitter->ring_lock);
  ++emitter->count;
}

// What the particles need to know about the frame that an update computes.
struct Frame {
  const Particles& particles;
  Float3 centre;
  float time, seconds;
  bool is_gusty;  // particles are pushed about now and then
};

void Bounce(const Frame& frame, ParticleRecord* particle) {
  CollisionHit hit;
  if (!CollideWithRegisteredMeshes(particle->previous_position, particle->position, &hit)) return;
  const Float3 normal = hit.normal, point = hit.point, velocity = particle->velocity;
  particle->velocity = (velocity - normal * (2 * Dot(velocity, normal))) * frame.particles.bounce;
  const float side = Dot(Float3(particle->previous_position) - point, normal) < 0 ? -1 : 1;
  particle->position = point + normal * (side * kHair);
}

void PushAbout(const Frame& frame, ParticleRecord* particle) {
  const Float3 direction = RandomDirection(false), velocity = particle->velocity;
  particle->velocity = velocity + Normalized(Cross(direction, velocity), {}) *
                                      (frame.particles.turbulence * Length(velocity));
}

void MoveParticle(const Frame& frame, const ParticleRecord& old, ParticleRecord* particle) {
  const Particles& particles = frame.particles;
  const float age = frame.time - particle->birth_time, life = age / particles.particle_lifetime;
  particle->life = life;
  if (life < 0) return;
  particle->age = age;
  particle->angle = old.spin * age;

  const float seconds = frame.seconds;
  const Float3 position = old.position, velocity = old.velocity;
  const Float3 change = Float3(old.acceleration) * seconds - velocity * (particles.drag * seconds);
  particle->previous_position = position;
  particle->position = position + velocity * seconds +
                       Float3(old.acceleration) * (0.5f * seconds * seconds) -
                       velocity * (particles.drag * seconds * seconds);
  particle->velocity = velocity + change;
  if (particles.orbit) particle->acceleration = frame.centre - Float3(particle->position);

  const float start = particles.start_size, end = particles.end_size;
  particle->size = (start + (end - start) * life) * UnitOf(particles);
  particle->colour = (Float4(particles.colour_a) * life + Float4(particles.colour_b)) * life +
                     Float4(particles.colour_c);
  if (particles.collides) Bounce(frame, particle);
  if (frame.is_gusty) PushAbout(frame, particle);
}

// Ends the oldest particle.
void RetireFirst(ParticleEmitter* emitter, const Buffer& buffer) {
  if (emitter->particles->death_effect) {
    std::scoped_lock guard(emitter->queue_lock);
    emitter->dead.push_back(buffer[emitter->first].position);
  }
  std::scoped_lock guard(emitter->ring_lock);
  emitter->first = (emitter->first + 1) % buffer.size();
  --emitter->count;
}

void MoveParticles(ParticleEmitter* emitter, float time) {
  const Clock clock = emitter->clock;
  const int32_t number = TimerGetFrameCount(clock);
  const Buffer& old = emitter->buffers[number & 1];
  Buffer& buffer = emitter->buffers[(number - 1) & 1];
  const Particles& particles = *emitter->particles;
  while (emitter->count != 0u &&
         time > buffer[emitter->first].birth_time + particles.particle_lifetime)
    RetireFirst(emitter, buffer);
  const Frame frame{particles, emitter->GetPosition(), time,
                    static_cast<float>(TimerGetDelta(clock)),
                    particles.turbulence != 0.0f && TimerIsDue(kGustInterval, clock)};
  const uint32_t size = buffer.size(), count = emitter->count;
  for (uint32_t i = 0, slot = emitter->first; i < count; ++i, ++slot) {
    if (slot == size) slot = 0;
    MoveParticle(frame, old[slot], &buffer[slot]);
  }
}

// How many particles are due since the last ones.
uint32_t TakeDueParticles(ParticleEmitter* emitter, float time) {
  const Particles& particles = *emitter->particles;
  Be<float>& last = emitter->last_spawn_time;
  const bool is_first = last == kNever;
  const Particles::Emission mode = particles.emission_mode;
  if (mode == Particles::Emission::kBurst) {
    if (!is_first || emitter->capacity == 0u) return 0;
    last = time;
    return emitter->capacity;
  }
  if (mode != Particles::Emission::kTimed && mode != Particles::Emission::kEndless) return 0;
  if (is_first) last = time;
  if (mode == Particles::Emission::kTimed &&
      emitter->start_time + particles.emission_duration <= time)
    return 0;
  // After a break, no more are due than can be alive at once.
  const float lifetime = particles.particle_lifetime, rate = particles.spawn_rate;
  float elapsed = time - last;
  if (elapsed > lifetime) {
    elapsed = std::fmod(elapsed, lifetime);
    if (elapsed == 0) elapsed = lifetime;  // whole lifetimes: as many as can be alive
  }
  const float due = rate * elapsed;
  if (!(due >= 1)) return 0;
  const float whole = std::trunc(due);
  last = time - (due - whole) / rate;
  return static_cast<uint32_t>(std::min(whole, static_cast<float>(emitter->buffers[0].size())));
}

void CountParticles(const ParticleEmitter& emitter) {
  ParticleCounts& counts = *kCounts;
  const int32_t frame = TimerGetFrameCount(emitter.clock);
  if (counts.frame != frame) counts = {frame, 0u, 0u};
  counts.particles += emitter.count;
  counts.emitters += 1;
}

// Runs before the emitter starts.
void ParticleEmitterInit(ParticleEmitter* emitter) {
  const Particles& particles = *emitter->particles;
  emitter->SetCapacity(particles.particle_count);
  emitter->node = new ParticleRenderNode(emitter);
  if (particles.unit_scale) return emitter->AttachNode(emitter->node, kFlatContext);
  for (const PathBuffer& context : particles.contexts)
    emitter->AttachNode(emitter->node, context.c_str());
}

void ParticleEmitterSpawnQueued(ParticleEmitter* emitter) {
  // Not before the first update: its owner may still change it until then, and it may never start.
  if (emitter->update_count == 1u) AddParticleEmitter(emitter);
  Vector<Vector3> dead;
  {
    std::scoped_lock guard(emitter->queue_lock);
    std::swap(dead, emitter->dead);
  }
  const RefPtr<Definition> effect = emitter->particles->death_effect;
  for (uint32_t i = dead.size(); effect && i-- > 0;) effect->Spawn(dead[i]);
}

void ParticleBufferResize(Buffer* buffer, uint32_t count) { buffer->resize(count); }

}  // namespace

ParticleEmitter::ParticleEmitter(ParticleEmitterDefinition* from)
    : Extends(from), particles(from), last_spawn_time(+kNever) {}
ParticleEmitter::~ParticleEmitter() = default;

const Vector<ParticleRecord>& ParticleEmitter::ReadBuffer() const {
  return buffers[TimerGetFrameCount(clock) & 1];
}

void ParticleEmitter::SetCapacity(uint32_t count) {
  std::scoped_lock guard(buffer_lock);
  capacity = std::min(count, kMostParticles);
  if (count == 0) return;
  const uint32_t size = buffers[0].size();
  if (size != capacity && (first >= capacity || first + this->count > std::min(size, +capacity))) {
    // In a ring of another size, they would lie in other places.
    std::scoped_lock ring_guard(ring_lock);
    first = this->count = 0u;
  }
  for (Buffer& buffer : buffers) ParticleBufferResize(&buffer, capacity);
}

void ParticleEmitter::SetTarget(RefPtr<SceneNode> target) { this->target = std::move(target); }

bool ParticleEmitterUpdate(ParticleEmitter* emitter) {
  std::scoped_lock guard(emitter->buffer_lock);
  const auto time = static_cast<float>(TimerGetTime(emitter->clock));
  MoveParticles(emitter, time);
  if (emitter->enabled)
    for (uint32_t left = TakeDueParticles(emitter, time); left > 0; --left)
      ParticleEmitterSpawnOne(emitter);
  CountParticles(*emitter);
  ++emitter->updates;
  return emitter->active;
}

GUEST_FUNCTION(0x821E4D88, ParticleEmitterInit);
GUEST_FUNCTION(0x821E3CF0, ParticleEmitterUpdate);
GUEST_ALIAS(0x821E3C98, ParticleEmitterSetCapacity, ParticleEmitter::SetCapacity);
GUEST_ALIAS(0x821E4B88, ParticleEmitterSetTarget, ParticleEmitter::SetTarget);
GUEST_TABLE(ParticleEmitter, 0, {kOnFrame, Fn<ParticleEmitterSpawnQueued>},
            {kOnCreated, Fn<ParticleEmitterInit>});

}  // namespace tavrin
