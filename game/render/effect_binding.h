#pragma once

namespace tavrin {

// What all effects get: the time in seconds, and how strong lights are.
void SetRendererTime(float seconds);
void SetRendererSettingValue(float value);

}  // namespace tavrin
