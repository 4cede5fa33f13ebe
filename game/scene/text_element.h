#pragma once

namespace tavrin {

struct TextElement;

void TextElementSetText(TextElement* element, const char* text);
bool TextElementIsShown(TextElement* element);

}  // namespace tavrin
