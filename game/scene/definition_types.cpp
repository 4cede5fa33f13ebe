#include "game/core/title.h"
#include "game/scene/banner.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_popup.h"

namespace tavrin {

// A line for each class of definitions: the name of its folder, and the class.
void RegisterDefinitionTypes() {
  RegisterDefinitionType(title::Text{0x820236B0}, Fn<CreateDefinition<Definition>>);
  RegisterDefinitionType(title::Text{0x82023678}, Fn<CreateDefinition<TextPopupDefinition>>);
  RegisterDefinitionType(title::Text{0x82023668}, Fn<CreateDefinition<SoundEmitterDefinition>>);
  RegisterDefinitionType(title::Text{0x82023628}, Fn<CreateDefinition<BannerDefinition>>);
}

GUEST_FUNCTION(0x821B6300, RegisterDefinitionTypes);

}  // namespace tavrin
