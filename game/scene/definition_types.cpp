#include "game/core/title.h"
#include "game/scene/arc_effect.h"
#include "game/scene/banner.h"
#include "game/scene/camera_move.h"
#include "game/scene/camera_shake.h"
#include "game/scene/pad_vibration.h"
#include "game/scene/particle_emitter.h"
#include "game/scene/sound_emitter.h"
#include "game/scene/text_popup.h"
#include "game/scene/vector_set.h"

namespace tavrin {

// A line for each class of definitions: the name of its folder, and the class.
void RegisterDefinitionTypes() {
  RegisterDefinitionType(title::Text{0x820236B0}, Fn<CreateDefinition<Definition>>);
  RegisterDefinitionType(title::Text{0x8202369C}, Fn<CreateDefinition<ParticleEmitterDefinition>>);
  RegisterDefinitionType(title::Text{0x82023688}, Fn<CreateDefinition<ArcEffectDefinition>>);
  RegisterDefinitionType(title::Text{0x82023678}, Fn<CreateDefinition<TextPopupDefinition>>);
  RegisterDefinitionType(title::Text{0x82023668}, Fn<CreateDefinition<SoundEmitterDefinition>>);
  RegisterDefinitionType(title::Text{0x82023658}, Fn<CreateDefinition<CameraShakeDefinition>>);
  RegisterDefinitionType(title::Text{0x82023648}, Fn<CreateDefinition<VectorSetDefinition>>);
  RegisterDefinitionType(title::Text{0x82023638}, Fn<CreateDefinition<CameraMoveDefinition>>);
  RegisterDefinitionType(title::Text{0x82023628}, Fn<CreateDefinition<BannerDefinition>>);
  RegisterDefinitionType(title::Text{0x82023618}, Fn<CreateDefinition<PadVibrationDefinition>>);
}

GUEST_FUNCTION(0x821B6300, RegisterDefinitionTypes);

}  // namespace tavrin
