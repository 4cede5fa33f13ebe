#include "game/data/image_spec.h"

#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

constexpr KeyField<ImageSpec> kImageFields[] = {
    {0x820021FC, Field<&ImageSpec::position>},       {0x8201039C, Field<&ImageSpec::height>},
    {0x82010390, Field<&ImageSpec::width>},          {0x82010384, Field<&ImageSpec::color>},
    {0x82010374, Field<&ImageSpec::end_color>},      {0x8201035C, Field<&ImageSpec::texture_name>},
    {0x82010350, Field<&ImageSpec::vertical>},       {0x82010340, Field<&ImageSpec::grows_slowly>},
    {0x82010330, Field<&ImageSpec::shrinks_slowly>}, {0x8201031C, Field<&ImageSpec::pulses>},
    {0x82010308, Field<&ImageSpec::pulse_duration>}, {0x820102F0, Field<&ImageSpec::grow_rate>},
    {0x820102D8, Field<&ImageSpec::shrink_rate>},    {0x820102C8, Field<&ImageSpec::pulse_count>},
};

}  // namespace

bool ImageSpec::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kImageFields);
}

GUEST_ALIAS(0x8214E290, NamedResourceRecordInit, guest::Construct<ImageSpec>);
GUEST_ALIAS(0x8214E348, ReleaseMember308, guest::Destruct<ImageSpec>);
GUEST_ALIAS(0x8214A5A8, ParseImageSpecFields, ImageSpec::ReadFields);
GUEST_ALIAS(0x8214B300, ReadNamedResourceBlock, ReadValue<ImageSpec>);

}  // namespace tavrin
