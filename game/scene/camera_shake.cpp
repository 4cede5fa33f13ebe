#include "game/scene/camera_shake.h"

#include <cmath>
#include <numbers>

#include "game/engine/resource_cache.h"
#include "game/engine/timer_table.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"

namespace tavrin {
namespace {

constexpr float kFullCircle = 2 * std::numbers::pi_v<float>;
// The console kept the curve of camera moves here, which is the game's one easing curve.
constexpr title::Global<Vector3> kAllShakes{0x82702FA8};

constexpr KeyField<CameraShakeDefinition> kFields[] = {
    {0x82022C00, Field<&CameraShakeDefinition::x_amplitudes>},
    {0x82022BF0, Field<&CameraShakeDefinition::x_frequencies>},
    {0x82022BE0, Field<&CameraShakeDefinition::y_amplitudes>},
    {0x82022BD0, Field<&CameraShakeDefinition::y_frequencies>},
};

// Moves the camera by this from where it would be without the shake.
void SetOffset(CameraShakeObject* shake, Float3 offset) {
  if (!shake->camera) return;
  const Float3 old = shake->offset;
  shake->camera->SetPosition(Float3(shake->camera->world.position()) - old + offset);
  *kAllShakes = Float3(*kAllShakes) - old + offset;
  shake->offset = offset;
}

float AddWaves(Float4 amplitudes, Float4 frequencies, float time) {
  const auto wave = [=](float amplitude, float frequency) {
    return amplitude * std::sin(frequency * time * kFullCircle);
  };
  return wave(amplitudes.x, frequencies.x) + wave(amplitudes.y, frequencies.y) +
         wave(amplitudes.z, frequencies.z) + wave(amplitudes.w, frequencies.w);
}

void CameraShakeUpdate(CameraShakeObject* shake) {
  const CameraShakeDefinition& definition = *shake->shake_definition;
  if (!shake->camera || definition.lifetime == 0.0f) return SetOffset(shake, {});
  const auto time = static_cast<float>(TimerGetTime(shake->clock) - shake->start_time);
  const Matrix& world = shake->camera->world;
  SetOffset(
      shake,
      Float3(world.row(0)) * AddWaves(definition.x_amplitudes, definition.x_frequencies, time) +
          Float3(world.row(1)) * AddWaves(definition.y_amplitudes, definition.y_frequencies, time));
}

void CameraShakeDeactivate(CameraShakeObject* shake) {
  SetOffset(shake, {});
  GameObjectDeactivateRecursive(shake);
}

bool CameraShakeCheckExpiry(CameraShakeObject* shake) {
  if (TimerGetTime(shake->clock) > shake->start_time + shake->shake_definition->lifetime)
    SetOffset(shake, {});
  return GameObjectUpdate(shake);
}

}  // namespace

CameraShakeDefinition::CameraShakeDefinition() {
  const float amplitude = 0.1f;
  x_amplitudes = y_amplitudes = Vector4(amplitude, amplitude, amplitude, amplitude);
  x_frequencies = y_frequencies = Vector4(title::Float{0x82001958}, title::Float{0x8202B640},
                                          title::Float{0x82010278}, title::Float{0x82017BD4});
}

bool CameraShakeDefinition::ReadFields(KeyValueFile* file) {
  return ReadFieldsAfter<Definition>(file, this, kFields);
}

CameraShakeObject::CameraShakeObject(CameraShakeDefinition* from)
    : Extends(from), shake_definition(from), camera(FindResource<Camera>(kSceneCamera)) {}

CameraShakeObject::~CameraShakeObject() { SetOffset(this, {}); }

Float3 GetCameraShake() { return *kAllShakes; }

GUEST_ALIAS(0x821EB8F8, CameraShakeDefinitionConstruct, guest::Construct<CameraShakeDefinition>);
GUEST_ALIAS(0x821EBAC8, CameraShakeDefinitionLoad, LoadDefinitionFields<CameraShakeDefinition>);
GUEST_ALIAS(0x821B3D58, ReadCameraShakeKeys, CameraShakeDefinition::ReadFields);
GUEST_ALIAS(0x821B4B40, ReadCameraShakeFile, ReadAllFields<CameraShakeDefinition>);
GUEST_ALIAS(0x821B5548, CreateCameraShakeDefinition, CreateDefinition<CameraShakeDefinition>);
GUEST_ALIAS(0x821EB9A8, CameraShakeSpawn, SpawnObject<CameraShakeObject, CameraShakeDefinition>);
GUEST_ALIAS(0x821EB750, CameraShakeObjectConstruct,
            ConstructObject<CameraShakeObject, CameraShakeDefinition>);
GUEST_ALIAS(0x821EB8E8, CameraShakeClassTag, GetClassRecord<0x826A23A4>);
GUEST_FUNCTION(0x821EB2B8, CameraShakeUpdate);
GUEST_FUNCTION(0x821EB508, CameraShakeDeactivate);
GUEST_FUNCTION(0x821EB5E8, CameraShakeCheckExpiry);
GUEST_TABLE(CameraShakeDefinition, 0x8202B628,
            {kSpawn, Fn<SpawnObject<CameraShakeObject, CameraShakeDefinition>>},
            {kLoadFromFile, Fn<LoadDefinitionFields<CameraShakeDefinition>>});
GUEST_TABLE(CameraShakeObject, 0x8202B578, {kGetClassRecord, Fn<GetClassRecord<0x826A23A4>>},
            {kUpdate, Fn<CameraShakeCheckExpiry>}, {kOnFrame, Fn<CameraShakeUpdate>},
            {kDeactivate, Fn<CameraShakeDeactivate>});

}  // namespace tavrin
