#include <gtest/gtest.h>

#include "game/core/vector3.h"
#include "game/engine/display_size.h"
#include "game/engine/name_registry.h"
#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/render_context.h"
#include "game/render/render_object.h"
#include "game/render/render_resource.h"
#include "game/scene/collision_mesh.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/particle_render_node.h"
#include "game/scene/resource_node.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/game/render/render_scene.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

struct ParticleEffects : testing::Test, World {
  RefPtr<ParticleEmitter> Spawn(std::string_view text, Float3 place = {}) {
    const auto definition = Load("particles/test" + std::to_string(++files), text);
    const RefPtr<ParticleEmitter> emitter =
        static_cast<ParticleEmitter*>(definition->Spawn(place).get());
    return emitter;
  }
  // A frame of the game, and what the emitter's worker does meanwhile.
  void Run(ParticleEmitter* emitter, double seconds, int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      Frame(seconds);
      ParticleEmitterUpdate(emitter);
    }
  }
  const ParticleRecord& Newest(const ParticleEmitter& emitter) {
    const auto& buffer = emitter.buffers[(TimerGetFrameCount(kClock) - 1) & 1];
    return buffer[(emitter.first + emitter.count - 1) % buffer.size()];
  }
  int files = 0;
};

TEST_F(ParticleEffects, BurstFlyAndEnd) {
  const auto emitter = Spawn(R"(lifetime = 9 particle_count = 5 particle_lifetime = 1
    directions = { 0 = (3 0 0) } direction_shape = 2 speed_min = 2 speed_max = 2
    acceleration = (0 -1 0) start_size = 1 end_size = 3 start_colour = (1 0 0 0)
    middle_colour = (0 1 0 1) end_colour = (0 0 1 0))",
                             {0, 10, 0});
  Run(emitter.get(), 0);
  EXPECT_EQ(emitter->count, 5u);
  emitter->SetCapacity(7);
  EXPECT_EQ(emitter->count, 5u) << "they have room";
  Run(emitter.get(), 0.25, 2);
  const ParticleRecord& particle = Newest(*emitter);
  EXPECT_EQ(Float3(particle.position), (Float3{1, 9.875f, 0}));
  EXPECT_EQ(particle.size, 2.0f);
  EXPECT_EQ(Float4(particle.colour), (Float4{0, 1, 0, 1}));
  Run(emitter.get(), 0.25, 3);
  EXPECT_EQ(emitter->count, 0u);
  Run(emitter.get(), 0.25, 5);
  EXPECT_EQ(emitter->count, 0u) << "a burst is only once";
}

TEST_F(ParticleEffects, AreMeasuredInLinesOf720WhateverTheWindow) {
  SetScreenSize(1920, 1080);
  const auto emitter = Spawn(R"(unit_scale = 1 lifetime = 9 particle_count = 1
    particle_lifetime = 9 acceleration = (0 0 0) start_size = 36 end_size = 36
    position_shape = 2 spawn_box = { minimum = (72 0 0) maximum = (72 0 0) }
    directions = { 0 = (0 1 0) } direction_shape = 2 speed_min = 144 speed_max = 144)");
  Run(emitter.get(), 0);
  Run(emitter.get(), 1);
  const ParticleRecord& particle = Newest(*emitter);
  EXPECT_NEAR(particle.position.x, 0.1f, 1e-4f);
  EXPECT_NEAR(particle.position.y, 0.2f, 1e-4f);
  EXPECT_NEAR(particle.size, 0.05f, 1e-4f);
}

TEST_F(ParticleEffects, StreamWithoutMoreThanTheyHaveRoomFor) {
  constexpr char kStream[] = R"(lifetime = -1 particle_count = 10 particle_lifetime = 1
    emission_mode = 2 spawn_rate = 4)";
  const auto slow = Spawn(kStream);
  Run(slow.get(), 0);
  Run(slow.get(), 2);
  EXPECT_EQ(slow->count, 4u) << "frames may last as long as two of their lives";
  const auto emitter = Spawn(kStream);
  Run(emitter.get(), 0.125, 9);
  EXPECT_EQ(emitter->count, 4u);
  Run(emitter.get(), 0.2, 40);
  EXPECT_GE(emitter->count, 4u);
  EXPECT_LE(emitter->count, 5u);
  emitter->SetEnabled(false);
  Run(emitter.get(), 0.125, 10);
  EXPECT_EQ(emitter->count, 0u);
  emitter->SetEnabled(true);
  Run(emitter.get(), 0.125);
  EXPECT_LE(emitter->count, 4u) << "what a break missed doesn't come all at once";
  emitter->SetCapacity(2);
  Run(emitter.get(), 0.125, 20);
  EXPECT_LE(emitter->count, 2u);
}

TEST_F(ParticleEffects, AreAsWildAtAnyFrameRate) {
  for (const int rate : {30, 60, 144, 250}) {
    const auto emitter = Spawn(R"(lifetime = 9 particle_count = 1 particle_lifetime = 9
      speed_min = 1 speed_max = 1 acceleration = (0 0 0) turbulence = 0.5)");
    Run(emitter.get(), 0);
    Run(emitter.get(), 1.0 / rate, 2 * rate);
    EXPECT_NEAR(std::log(Length(Newest(*emitter).velocity)), 2.7f, 0.15f) << rate;
  }
}

TEST_F(ParticleEffects, SurviveDamagedDefinitions) {
  for (const char* text :
       {"particle_lifetime = 0 emission_mode = 2", "particle_lifetime = -1 emission_mode = 1",
        "direction_shape = 2 directions = { }", "direction_shape = 1 cone_axis = (0 0 0)",
        "position_shape = 3 speed_max = 0", "orbit = 1", "particle_count = 4000000000",
        "particle_count = 0", "emission_mode = 2 spawn_rate = 1000000000000000",
        "emission_mode = 7 direction_shape = 9 position_shape = -1"}) {
    const auto emitter = Spawn(text);
    ASSERT_TRUE(emitter) << text;
    Run(emitter.get(), 0.1, 5);
    for (uint32_t i = 0; i < emitter->count; ++i)
      EXPECT_TRUE(std::isfinite(Length(emitter->buffers[0][i].position))) << text;
  }
}

TEST_F(ParticleEffects, LeaveAnEffectWhereTheyEnd) {
  Load("objects/end", "lifetime = -1");
  const auto emitter = Spawn(R"(lifetime = 9 particle_count = 3 particle_lifetime = 0.5
    speed_max = 0 acceleration = (0 0 0) death_effect = "data/objects/end.def")",
                             {1, 2, 3});
  Run(emitter.get(), 0.2, 5);
  EXPECT_EQ(context->objects.size(), 4u);
  EXPECT_EQ(Float3(context->objects.back()->GetPosition()), (Float3{1, 2, 3}));
}

TEST_F(ParticleEffects, AreMovedByTheirManagers) {
  RefPtr<EmitterManager> managers[2];
  for (int i = 0; i < 2; ++i) {
    managers[i] = static_cast<EmitterManager*>(CreateEmitterManager().get());
    managers[i]->SetName(i == 0 ? "EmittersA" : "EmittersB");
    RegisterAndAttachObject(managers[i], 0);
  }
  const auto update = [&] {
    for (const auto& manager : managers) manager->Update(0);
    return managers[0]->emitters.size() + managers[1]->emitters.size();
  };
  const auto emitter = Spawn("lifetime = 1");
  EXPECT_EQ(update(), 0u) << "its context comes first";
  Frame(0.5);
  EXPECT_EQ(update(), 1u);
  EXPECT_EQ(emitter->count, 100u);
  Frame(1);
  EXPECT_EQ(update(), 0u);
}

// A square of two triangles on the x and z axes.
RefPtr<CollisionMesh> MakeFloor() {
  const RefPtr<RenderObject> model = new RenderObject;
  MeshPart* const part = model->GetPart(0);
  part->vertices.AddElement(VertexUsage::kPosition, 0, VertexType::kFloat3, -1);
  constexpr Float3 kCorners[] = {{-9, 0, -9}, {9, 0, -9}, {9, 0, 9}, {-9, 0, 9}};
  part->vertices.Resize(std::size(kCorners));
  for (uint32_t i = 0; i < std::size(kCorners); ++i)
    part->vertices.FindStream(VertexUsage::kPosition, 0).At<Vector3>(i) = kCorners[i];
  // The last two triangles aren't whole.
  for (const uint32_t index : {0u, 1u, 2u, 0u, 2u, 3u, 0u, 1u, 99u, 1u})
    part->indices.push_back(index);
  const RefPtr<CollisionMesh> mesh = new CollisionMesh;
  mesh->Build(model);
  mesh->SetReady(true);
  return mesh;
}

TEST_F(ParticleEffects, BounceOffTheFloor) {
  const auto floor = MakeFloor();
  ASSERT_EQ(floor->triangles.size(), 2u);
  floor->Register();
  const auto emitter = Spawn(R"(lifetime = 99 particle_count = 50 particle_lifetime = 50
    speed_min = 0.5 speed_max = 2 acceleration = (0 -9.8 0) collides = 1 bounce = 0.6)",
                             {0, 1, 0});
  Run(emitter.get(), 1 / 60.0, 300);
  for (const ParticleRecord& particle : emitter->buffers[0]) EXPECT_GT(particle.position.y, 0);
}

TEST_F(ParticleEffects, CanBeModels) {
  const auto emitter = Spawn(R"(particle_count = 2 speed_max = 0 acceleration = (0 0 0)
    start_size = 2 end_size = 2
    start_colour = (1 1 1 1) end_colour = (1 1 1 1))",
                             {5, 0, 0});
  const RefPtr<ResourceNode> shard = new ResourceNode;
  shard->model = new RenderObject;
  shard->model->GetPart(0)->sections[0]->effect = new RenderResource;
  shard->model->SetReady(true);
  emitter->particles->model = shard;
  Run(emitter.get(), 0.1, 3);

  RecordedDraws draws;
  const RefPtr<Camera> camera = new Camera;
  SetActiveCamera(camera.get());
  const auto& records = draws.Draw(emitter->node.get());
  ASSERT_EQ(records.size(), 2u);
  EXPECT_EQ(Float3(records[1]->model_view.position()), (Float3{5, 0, 0}));
  EXPECT_EQ(records[1]->model_view.m[0][0], 2.0f);
  EXPECT_FALSE(records[1]->depth_write) << "they may fade";
  EXPECT_TRUE(draws.context->depth_write);
}

// One large light at the right of the picture.
TEST(Particles, AreShownWhereTheyAre) {
  constexpr int kWidth = 320, kHeight = 180;
  RenderScene scene(kWidth, kHeight);
  const tests::StoppedClock clock;
  RegisterDefinitionTypes();
  const RefPtr<ScreenContext> context = new ScreenContext;
  const auto view = GetOrCreateResource<RenderContext>("ObjectLayer");
  view->SetTarget(scene.MakeTarget(kWidth, kHeight));
  view->SetCamera(RenderScene::MakeFlatCamera(kWidth, kHeight));
  RegisterRenderContext(view.get());
  context->Update();

  const auto definition = FindDefinition("data/particles/chips.def");
  ASSERT_TRUE(definition);
  auto* const particles = static_cast<ParticleEmitterDefinition*>(definition.get());
  particles->particle_count = 1u;
  particles->speed_min = particles->speed_max = 0;
  particles->start_size = 100;
  const RefPtr<ParticleEmitter> emitter =
      static_cast<ParticleEmitter*>(definition->Spawn({240, 90, 0}).get());
  for (int i = 0; i < 3; ++i) {
    context->Update();
    ParticleEmitterUpdate(emitter.get());
  }
  const tests::Picture picture = scene.Capture();
  const auto light = [&](int x, int y) { return picture.At(x, y) >> 8 & 255; };
  EXPECT_GT(light(240, 90), 200u);
  EXPECT_LT(light(210, 90), light(225, 90));
  EXPECT_EQ(light(195, 45), 0u) << "it isn't square";
  EXPECT_EQ(light(80, 90), 0u);
}

}  // namespace
}  // namespace tavrin
