#pragma once

namespace tavrin {

// Makes the device, the screen's surfaces and targets, the default camera, materials and textures,
// and the context that puts the scene on the screen. Once, before the first frame. Throws when
// there is no device.
void InitGraphics();

}  // namespace tavrin
