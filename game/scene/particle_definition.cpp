#include "game/engine/resource_cache.h"
#include "game/render/gpu_surface.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/resource_node.h"
#include "game/scene/sprite.h"

namespace tavrin {
namespace {

struct SpawnBox : BoundingBox {
  bool ReadFields(KeyValueFile* file);
};
constexpr KeyField<SpawnBox> kBoxFields[] = {
    {0x820222B4, Field<&SpawnBox::min>},
    {0x820222A8, Field<&SpawnBox::max>},
};
bool SpawnBox::ReadFields(KeyValueFile* file) { return tavrin::ReadFields(file, this, kBoxFields); }
bool ReadBox(KeyValueFile* file, const char* key, BoundingBox* box) {
  return ReadValue(file, key, static_cast<SpawnBox*>(box));
}

using Particles = ParticleEmitterDefinition;
constexpr KeyField<Particles> kFields[] = {
    {0x820230DC, Field<&Particles::direction_shape>},
    {0x820230CC, Field<&Particles::position_shape>},
    {0x820230B8, Field<&Particles::spawn_box, ReadBox>},
    {0x820230A8, Field<&Particles::spawn_rate>},
    {0x82023090, Field<&Particles::emission_mode>},
    {0x82023088, Field<&Particles::planar>},
    {0x82023074, Field<&Particles::particle_count>},
    {0x82022334, Field<&Particles::speed_max>},
    {0x82022324, Field<&Particles::speed_min>},
    {0x8202305C, Field<&Particles::spin_max>},
    {0x82023044, Field<&Particles::spin_min>},
    {0x82022314, Field<&Particles::cone_axis>},
    {0x82022304, Field<&Particles::cone_angle>},
    {0x820222C0, Field<&Particles::acceleration>},
    {0x82023034, Field<&Particles::start_colour>},
    {0x82023024, Field<&Particles::middle_colour>},
    {0x82023014, Field<&Particles::end_colour>},
    {0x82023004, Field<&Particles::start_size>},
    {0x82022FF8, Field<&Particles::end_size>},
    {0x82022FE4, Field<&Particles::quad_texture_name>},
    {0x82022FD0, Field<&Particles::particle_lifetime>},
    {0x82022FBC, Field<&Particles::emission_duration>},
    {0x82022FB0, Field<&Particles::directions>},
    {0x82022FA0, Field<&Particles::orbit>},
    {0x82022F94, Field<&Particles::extra_pass>},
    {0x82022F84, Field<&Particles::unused_798>},
    {0x82022F70, Field<&Particles::unused_800, 0>},
    {0x82022F60, Field<&Particles::unused_800, 1>},
    {0x82022F48, Field<&Particles::model_texture_name>},
    {0x82022F38, Field<&Particles::death_effect_name>},
    {0x82022F24, Field<&Particles::unused_1348, 0>},
    {0x82022F14, Field<&Particles::unused_1348, 1>},
    {0x82022EFC, Field<&Particles::unused_1348, 2>},
    {0x82022EE8, Field<&Particles::unused_1348, 3>},
    {0x82022ED0, Field<&Particles::quad_detail_name>},
    {0x82022EB4, Field<&Particles::model_detail_name>},
    {0x82022EA8, Field<&Particles::depth_test>},
    {0x82022E9C, Field<&Particles::depth_write>},
    {0x82022E88, Field<&Particles::own_rotation>},
    {0x82022E74, Field<&Particles::model_name>},
    {0x82022E2C, Field<&Particles::blend>},
    {0x82022E68, Field<&Particles::collides>},
    {0x82022E58, Field<&Particles::bounce>},
    {0x82022E48, Field<&Particles::drag>},
    {0x82022E3C, Field<&Particles::turbulence>},
};

RefPtr<GpuSurface> LoadTexture(const PathBuffer& name) {
  return GetOrLoadResource<GpuSurface>(name.c_str());
}
RefPtr<GpuSurface> LoadTextureOrWhite(const PathBuffer& name) {
  return name.empty() ? GetOrLoadResource<GpuSurface>(kWhiteTexture) : LoadTexture(name);
}

// Lays the curve of the colour through its values at birth, at half of the life and at death. A
// fully transparent one in the middle is ignored.
void LayColourCurve(Particles* particles) {
  const Float4 start = particles->start_colour, middle = particles->middle_colour,
               end = particles->end_colour;
  const Float4 a = middle.w == 0 ? Float4() : (start + end) * 2 - middle * 4;
  particles->colour_a = a;
  particles->colour_b = end - a - start;
  particles->colour_c = start;
}

void ParticleEmitterDefinitionRefresh(Particles* particles) {
  ResolveChildEntries(particles);
  if (!(particles->particle_lifetime > 0)) {
    guest::LogWarning("%s: particles need a lifetime", particles->path.c_str());
    particles->particle_lifetime = 2;
  }
  if (!particles->model_name.empty()) {
    const RefPtr<ResourceNode> model = new ResourceNode;
    if (model) {
      model->SetResourceByName(particles->model_name.c_str());
      model->blend = particles->blend;
    }
    particles->model = model;
  }
  if (!particles->quad_texture_name.empty())
    particles->quad_texture = LoadTexture(particles->quad_texture_name);
  if (!particles->model_texture_name.empty()) {
    particles->model_texture = LoadTexture(particles->model_texture_name);
    if (Sprite* const sprite = particles->sprite.get()) {
      sprite->SetTexture(particles->model_texture);
      sprite->SetSecondTexture(kWhiteTexture);
      sprite->SetThirdTexture(kWhiteTexture);
    }
  }
  particles->quad_detail = LoadTextureOrWhite(particles->quad_detail_name);
  particles->model_detail = LoadTextureOrWhite(particles->model_detail_name);
  if (!particles->death_effect_name.empty())
    particles->death_effect = FindDefinition(particles->death_effect_name.c_str());
  LayColourCurve(particles);
  if (!particles->model && !particles->quad_texture)
    particles->quad_texture = GetOrLoadResource<GpuSurface>(kWhiteTexture);
}

}  // namespace

ParticleEmitterDefinition::ParticleEmitterDefinition() : sprite(new Sprite) {
  for (const Float3 direction : {Float3{1, 1, 0}, {1, -1, 0}, {-1, -1, 0}, {-1, 1, 0}})
    directions.push_back(direction);
}
ParticleEmitterDefinition::~ParticleEmitterDefinition() = default;

bool ParticleEmitterDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

GUEST_ALIAS(0x821E5740, ParticleEmitterDefinitionConstruct, guest::Construct<Particles>);
GUEST_ALIAS(0x821E5FA8, ParticleEmitterDefinitionReload, LoadDefinitionFields<Particles>);
GUEST_FUNCTION(0x821E4F50, ParticleEmitterDefinitionRefresh);
GUEST_ALIAS(0x821B4218, ReadParticleEmitterKeys, Particles::ReadFields);
GUEST_ALIAS(0x821B4F18, ReadParticleEmitterFile, ReadAllFields<Particles>);
GUEST_ALIAS(0x821B5DE0, CreateParticleEmitterDefinition, CreateDefinition<Particles>);
GUEST_ALIAS(0x821B03B0, ReadVectorPairBlock, ReadValue<SpawnBox>);
GUEST_TABLE(ParticleEmitterDefinition, 0, {kPostLoad, Fn<ParticleEmitterDefinitionRefresh>},
            {kSpawn, Fn<SpawnObject<ParticleEmitter, Particles>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<Particles>>});

}  // namespace tavrin
