#include "runtime/host/window.h"

namespace kiv::host {

void WatchHolding(SDL_Window*, std::function<void(bool)>) {
}  // the window manager has its own thread

}  // namespace kiv::host
