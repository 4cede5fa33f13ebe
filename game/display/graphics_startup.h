#pragma once

namespace tavrin {

// Makes the device, the screen's surfaces and targets, the default camera, material and textures,
// and the context that puts the scene on the screen. Once, before the first frame.
void InitGraphics();

}  // namespace tavrin
