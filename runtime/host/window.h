#pragma once

#include <functional>

struct SDL_Window;

namespace kiv::host {

// Windows keeps a window's thread for itself while the player holds its title bar or an edge, or
// has its menu open. It calls the function meanwhile, once for each frame that is due, with true,
// and with false at the end. There is one such window.
void WatchHolding(SDL_Window* window, std::function<void(bool held)> on_frame);

}  // namespace kiv::host
