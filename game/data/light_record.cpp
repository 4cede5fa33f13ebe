#include "game/data/light_record.h"

#include "console/debugger.h"
#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr KeyField<LightRecord> kLightFields[] = {
    {0x820021FC, Field<&LightRecord::position>},    {0x820021EC, Field<&LightRecord::ambient>},
    {0x820021DC, Field<&LightRecord::diffuse>},     {0x820021CC, Field<&LightRecord::specular>},
    {0x820021BC, Field<&LightRecord::attenuation>},
};

template <class T>
void SetSlot(title::Global<T> table, int32_t slot, const T& value) {
  if (slot >= 0 && slot < kLightSlots)
    table[slot] = value;
  else
    console::BreakIntoDebugger();
}

void SetLightPosition(int32_t slot, const Vector3& v) { SetSlot(kLightPositions, slot, v); }
void SetLightAmbient(int32_t slot, const Colour& v) { SetSlot(kLightAmbients, slot, v); }
void SetLightSpecular(int32_t slot, const Colour& v) { SetSlot(kLightSpeculars, slot, v); }
void SetLightDiffuse(int32_t slot, const Colour& v) { SetSlot(kLightDiffuses, slot, v); }
void SetLightAttenuation(int32_t slot, const Vector4& v) { SetSlot(kLightAttenuations, slot, v); }

}  // namespace

bool LightRecord::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kLightFields);
}

void LightRecord::Apply(int32_t slot) const {
  SetLightPosition(slot, position);
  SetLightAttenuation(slot, attenuation);
  SetLightAmbient(slot, ambient);
  SetLightDiffuse(slot, diffuse);
  SetLightSpecular(slot, specular);
}

GUEST_ALIAS(0x82200458, LightRecordInit, guest::Construct<LightRecord>);
GUEST_ALIAS(0x822003E8, LightRecordApply, LightRecord::Apply);
GUEST_ALIAS(0x822012E8, SetLightSlotVec3, SetLightPosition);
GUEST_ALIAS(0x82201358, SetLightSlotVec4A, SetLightAmbient);
GUEST_ALIAS(0x822013C8, SetLightSlotVec4B, SetLightSpecular);
GUEST_ALIAS(0x82201438, SetLightSlotVec4C, SetLightDiffuse);
GUEST_ALIAS(0x822014A8, SetLightSlotVec4D, SetLightAttenuation);
GUEST_ALIAS(0x820ED898, ReadVectorSetFields, LightRecord::ReadFields);
GUEST_ALIAS(0x820EDE18, ReadVectorSetBlock, ReadValue<LightRecord>);
GUEST_ALIAS(0x820F0250, ReadVectorSetList, ReadValue<Vector<LightRecord>>);

}  // namespace tavrin
