#include "game/scene/pad_vibration.h"

#include "game/input/motors.h"

namespace tavrin {
namespace {

constexpr KeyField<PadVibrationDefinition> kFields[] = {
    {0x82022C6C, Field<&PadVibrationDefinition::left_motor>},
    {0x82022C5C, Field<&PadVibrationDefinition::right_motor>},
};

void PadVibrationObjectApply(PadVibrationObject* effect) {
  if (!IsVibrationEnabled() || !OwnsMotors(effect, effect->pad) || effect->started) return;
  const PadVibrationDefinition& definition = *effect->vibration_definition;
  SetMotors(effect->pad, definition.left_motor, definition.right_motor);
  effect->started = true;
}

bool PadVibrationObjectUpdate(PadVibrationObject* effect) {
  if (!OwnsMotors(effect, effect->pad)) effect->Deactivate();
  return GameObjectUpdate(effect);
}

void PadVibrationObjectDeactivate(PadVibrationObject* effect) {
  if (OwnsMotors(effect, effect->pad)) SetMotors(effect->pad, 0, 0);
  GameObjectDeactivateRecursive(effect);
}

}  // namespace

bool PadVibrationDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

PadVibrationObject::PadVibrationObject(PadVibrationDefinition* from)
    : Extends(from), vibration_definition(from), pad(TakeMotors(this)) {}

GUEST_ALIAS(0x821C7EF0, PadVibrationDefinitionCtor, guest::Construct<PadVibrationDefinition>);
GUEST_ALIAS(0x821C8158, PadVibrationDefinitionLoad, LoadDefinitionFields<PadVibrationDefinition>);
GUEST_ALIAS(0x821B4CB0, ReadPadVibrationFile, ReadAllFields<PadVibrationDefinition>);
GUEST_ALIAS(0x821B58B8, CreatePadVibrationDefinition, CreateDefinition<PadVibrationDefinition>);
GUEST_ALIAS(0x821C7F58, CreatePadVibrationObject,
            SpawnObject<PadVibrationObject, PadVibrationDefinition>);
GUEST_ALIAS(0x821C78E0, PadVibrationObjectCtor,
            ConstructObject<PadVibrationObject, PadVibrationDefinition>);
GUEST_FUNCTION(0x821C6F68, PadVibrationObjectUpdate);
GUEST_FUNCTION(0x821C7718, PadVibrationObjectApply);
GUEST_FUNCTION(0x821C6FC8, PadVibrationObjectDeactivate);
GUEST_TABLE(PadVibrationDefinition, 0x82025C68,
            {kSpawn, Fn<SpawnObject<PadVibrationObject, PadVibrationDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<PadVibrationDefinition>>});
GUEST_TABLE(PadVibrationObject, 0x82025AF0, {kUpdate, Fn<PadVibrationObjectUpdate>},
            {kOnFrame, Fn<PadVibrationObjectApply>},
            {kDeactivate, Fn<PadVibrationObjectDeactivate>});

}  // namespace tavrin
