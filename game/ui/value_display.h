#pragma once

#include <algorithm>

#include "game/core/conversion.h"
#include "game/engine/tuning_value.h"
#include "game/render/texture.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/ui/layout.h"

// What layouts and panels do alike with the records of their files. Those of texts and of pictures
// have the same fields in both, at other places.
namespace tavrin {

// Things that scroll move to the left. What passes the limit comes in again from the end.
struct ScrollStep {
  float seconds, speed, limit, end;
};
void ScrollNode(SceneNode* node, const ScrollStep& scroll);

// Pixels to screen heights, and degrees to radians.
void PixelsToUnits(Vector2* v);
void PixelsToUnits(Vector3* v);
void DegreesToRadians(Vector4* axis_angle);
template <class Pictures>
void ConvertPictures(Pictures* pictures) {
  PixelsToUnits(&pictures->place);
  PixelsToUnits(&pictures->visual_size);
  PixelsToUnits(&pictures->visual_step);
}

// The tuning value of a name; without one, it stays as it is.
void LinkTuningValue(const PathBuffer& name, RefPtr<TuningValue>* value);

inline constexpr uint32_t kMostPictures = 1000;  // in a row, whatever a file says

// Makes the pictures, texts and meters of the records and adds them to a node.
template <class Pictures>
void BuildPictures(Pictures* pictures, SceneNode* parent) {
  LinkTuningValue(pictures->count_tuning, &pictures->count_value);
  LinkTuningValue(pictures->picture_tuning, &pictures->picture_value);
  pictures->visuals.resize(std::min<uint32_t>(pictures->visual_count, kMostPictures));
  const Float2 size = pictures->visual_size, step = pictures->visual_step;
  const Float2 first = pictures->place + size * 0.5f;
  for (uint32_t i = 0; i < pictures->visuals.size(); ++i) {
    const RefPtr<Visual> visual = new Visual;
    pictures->visuals[i] = visual;
    const Float2 place = first + step * static_cast<float>(i);
    visual->SetPosition({place.x, place.y, 0});
    if constexpr (requires { pictures->axis_angle; }) visual->SetAxisAngle(pictures->axis_angle);
    visual->size = size;
    visual->SetTextureByName(pictures->texture.c_str());
    visual->SetLayer(pictures->draw_order);
    parent->children.push_back(visual);
  }
}

template <class Record>
void BuildText(Record* text, Font* font, SceneNode* parent) {
  const RefPtr<TextElement> element = new TextElement;
  text->element = element;
  element->SetFont(font);
  element->size = text->size;
  element->wrap_width = text->width;
  element->SetPosition({text->place.x, text->place.y, 0});
  if constexpr (requires { text->axis_angle; }) element->SetAxisAngle(text->axis_angle);
  element->colour = text->color;
  element->align = static_cast<TextAlign>(+text->align_x);
  element->vertical_align = static_cast<TextVerticalAlign>(+text->align_y);
  element->visible_lines = text->visible_lines;
  element->SetTextByKey(text->text_key.c_str());
  element->SetLayer(text->draw_order);
  LinkTuningValue(text->text_tuning, &text->value);
  text->shown_change = 0;  // a copied record has that of another text
  parent->children.push_back(element);
}

void BuildMeter(LayoutMeter* record, SceneNode* parent);
// Frees the records. A meter that somebody still holds shows nothing from then on.
void ClearMeters(Vector<LayoutMeter>* meters);

// These bring them up to date with their tuning values.
void UpdateMeters(const Vector<LayoutMeter>& meters);

template <class Pictures>
void UpdatePictures(const Pictures& pictures, const ScrollStep& scroll) {
  const auto& visuals = pictures.visuals;
  if (const TuningValue* const value = pictures.count_value.get()) {
    const auto count = ToWrapped<uint32_t>(value->value);
    for (uint32_t i = 0; i < visuals.size(); ++i) visuals[i]->visible = i < count;
  }
  if (const TuningValue* const value = pictures.picture_value.get()) {
    const RefPtr<RefCountedObject> picture = value->object;
    for (const auto& visual : visuals) visual->SetTexture(static_cast<Texture*>(picture.get()));
  }
  if (pictures.scrolls)
    for (const auto& visual : visuals) ScrollNode(visual.get(), scroll);
}

// Shows a value as it is now, and tells whether that is a number. The text of a value may be a key.
bool ShowTuningValue(const TuningValue* value, TextElement* element, bool raw_number,
                     bool text_is_key);
// How visible a number is that began to flash, for `flash_time` seconds, when it changed.
float FlashOpacity(const TuningValue* value, float flash_time);
float PulseFactor(float amplitude, float rate);

template <class Record>
void UpdateText(Record* text, const ScrollStep& scroll, bool text_is_key) {
  TextElement* const element = text->element.get();
  if (!element) return;
  const TuningValue* const value = text->value.get();
  if (value && value->change_time != text->shown_change) {
    text->shown_change = value->change_time;
    const bool number = ShowTuningValue(value, element, text->raw_number, text_is_key);
    if (number && text->flash_time > 0) {
      // Set only when the number changes: it stays as visible as it is then.
      element->colour = text->color;
      element->colour.a = std::max<float>(text->color.a, FlashOpacity(value, text->flash_time));
    }
  }
  if (text->scrolls) ScrollNode(element, scroll);
  float size = text->size;
  if (text->pulses) size *= PulseFactor(text->pulse_amplitude, text->pulse_rate);
  if (element->size != size) element->size = size;  // another thread may be setting the text
}

}  // namespace tavrin
