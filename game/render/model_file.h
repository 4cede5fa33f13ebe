#pragma once

#include "game/render/render_object.h"

// Functions that the readers of model files share.
namespace tavrin {

// Where the effects lie that model files name.
inline constexpr title::Text kEffectPath{0x8202D0F0};

// Writes, reads or measures the contents of a binary file, which both forms share.
void RenderObjectSerializePlain(RenderObject* object, Archive* archive);
void RenderObjectSerializeVersioned(RenderObject* object, Archive* archive);

// The last step of each reader. An object that wasn't read whole, or that has indices of vertices
// that don't exist, is emptied, and the log says so.
void FinishModel(RenderObject* object, const char* name, bool is_whole);

}  // namespace tavrin
