#include "game/engine/resource_cache.h"
#include "game/render/gpu_surface.h"
#include "game/render/render_object.h"
#include "game/scene/arc_effect.h"

namespace tavrin {
namespace {

using Arcs = ArcEffectDefinition;
constexpr KeyField<Arcs> kFields[] = {
    {0x82022E2C, Field<&Arcs::blend>},
    {0x82022E1C, Field<&Arcs::wobble_scale>},
    {0x82022E08, Field<&Arcs::refresh_interval>},
    {0x82022DF4, Field<&Arcs::frequency_min>},
    {0x82022DE0, Field<&Arcs::frequency_max>},
    {0x82022DCC, Field<&Arcs::model_name>},
    {0x8201035C, Field<&Arcs::texture_name>},
    {0x82022DB0, Field<&Arcs::second_texture_name>},
    {0x82022DA0, Field<&Arcs::follower_count>},
    {0x82022D94, Field<&Arcs::tint_a_low>},
    {0x82022D88, Field<&Arcs::tint_a_high>},
    {0x82022D78, Field<&Arcs::tint_b_low>},
    {0x82022D68, Field<&Arcs::tint_b_high>},
    {0x82022D58, Field<&Arcs::root_width>},
    {0x82022D44, Field<&Arcs::follower_width>},
    {0x82022D30, Field<&Arcs::impact_effect_name>},
    {0x82022D1C, Field<&Arcs::end_point>},
};

RefPtr<GpuSurface> LoadTexture(const PathBuffer& name, const char* otherwise) {
  const auto texture = GetOrLoadResource<GpuSurface>(name.c_str());
  return texture ? texture : GetOrLoadResource<GpuSurface>(otherwise);
}

void ArcEffectDefinitionResolve(Arcs* definition) {
  ResolveChildEntries(definition);
  if (!definition->model_name.empty())
    definition->model = GetOrLoadResource<RenderObject>(definition->model_name.c_str());
  if (!definition->impact_effect_name.empty())
    definition->impact_effect = FindDefinition(definition->impact_effect_name.c_str());
  definition->texture = LoadTexture(definition->texture_name, kWhiteTexture);
  definition->second_texture = LoadTexture(definition->second_texture_name, kFlatNormals);
}

}  // namespace

ArcEffectDefinition::ArcEffectDefinition() = default;
ArcEffectDefinition::~ArcEffectDefinition() = default;

bool ArcEffectDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

GUEST_ALIAS(0x821E16D0, ArcEffectDefinitionConstruct, guest::Construct<Arcs>);
GUEST_ALIAS(0x821E1B88, ArcEffectDefinitionReload, LoadDefinitionFields<Arcs>);
GUEST_FUNCTION(0x821E0C18, ArcEffectDefinitionResolve);
GUEST_ALIAS(0x821B3FD0, ReadArcEffectKeys, Arcs::ReadFields);
GUEST_ALIAS(0x821B4E60, ArcEffectDefinitionReadProperties, ReadAllFields<Arcs>);
GUEST_ALIAS(0x821B5C28, ArcEffectDefinitionCreate, CreateDefinition<Arcs>);
GUEST_TABLE(ArcEffectDefinition, 0, {kPostLoad, Fn<ArcEffectDefinitionResolve>},
            {kSpawn, Fn<SpawnObject<ArcEffect, Arcs>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<Arcs>>});

}  // namespace tavrin
