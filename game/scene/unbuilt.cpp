#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/scene/definition.h"
#include "game/scene/emitter_manager.h"
#include "game/scene/text_element.h"
#include "game/scene/visual_b.h"

// What other rooms call already and nobody has written yet.
namespace tavrin {

[[gnu::weak]] VisualB::VisualB() { UNBUILT(); }
[[gnu::weak]] VisualB::~VisualB() { UNBUILT(); }
[[gnu::weak]] void VisualBSetTexture(VisualB*, RefPtr<Texture>) { UNBUILT(); }
[[gnu::weak]] void RegisterDefinitionTypes() { UNBUILT(); }
[[gnu::weak]] RefPtr<NamedObject> CreateEmitterManager() { return UNBUILT(); }
[[gnu::weak]] void TextElementSetText(TextElement*, const char*) { UNBUILT(); }
[[gnu::weak]] bool TextElementIsShown(TextElement*) { return UNBUILT(); }

}  // namespace tavrin
