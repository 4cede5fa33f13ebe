#include "game/scene/vector_set.h"

namespace tavrin {
namespace {

template <int kSet, Vector4 VectorSetDefinition::Set::*kPart>
bool ReadPart(KeyValueFile* file, const char* key, VectorSetDefinition* definition) {
  return ReadValue(file, key, &(definition->sets[kSet].*kPart));
}

using Set = VectorSetDefinition::Set;
constexpr KeyField<VectorSetDefinition> kFields[] = {
    {0x82022D04, ReadPart<0, &Set::factor>},           {0x82022CEC, ReadPart<0, &Set::offset>},
    {0x82022CD4, ReadPart<1, &Set::factor>},           {0x82022CBC, ReadPart<1, &Set::offset>},
    {0x82022CA4, ReadPart<2, &Set::factor>},           {0x82022C8C, ReadPart<2, &Set::offset>},
    {0x82022C80, Field<&VectorSetDefinition::weight>},
};

}  // namespace

bool VectorSetDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

GUEST_ALIAS(0x821EBD10, VectorSetDefinitionConstruct, guest::Construct<VectorSetDefinition>);
GUEST_ALIAS(0x821EBEE8, VectorSetDefinitionLoad, LoadDefinitionFields<VectorSetDefinition>);
GUEST_ALIAS(0x821B3EC8, ReadVectorSetKeys, VectorSetDefinition::ReadFields);
GUEST_ALIAS(0x821B4DA8, ReadVectorSetFile, ReadAllFields<VectorSetDefinition>);
GUEST_ALIAS(0x821B5A70, CreateVectorSetDefinition, CreateDefinition<VectorSetDefinition>);
GUEST_ALIAS(0x821EBDC8, VectorSetSpawn, SpawnObject<VectorSetObject, VectorSetDefinition>);
GUEST_ALIAS(0x821EBB60, VectorSetObjectConstruct,
            ConstructObject<VectorSetObject, VectorSetDefinition>);
GUEST_ALIAS(0x821EBC40, VectorSetObjectDestruct, guest::Destruct<VectorSetObject>);
GUEST_ALIAS(0x821EBCC0, VectorSetObjectDelete, guest::Delete<VectorSetObject>);
GUEST_ALIAS(0x821EBB50, VectorSetStartChildren, GameObjectUpdate);
GUEST_ALIAS(0x821EBC28, VectorSetClassTag, GetClassRecord<0x826A23B8>);
GUEST_TABLE(VectorSetDefinition, 0x8202B798,
            {kSpawn, Fn<SpawnObject<VectorSetObject, VectorSetDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<VectorSetDefinition>>});
GUEST_TABLE(VectorSetObject, 0x8202B6D8, {kGetClassRecord, Fn<GetClassRecord<0x826A23B8>>});

}  // namespace tavrin
