#include "runtime/host/window.h"

#include <SDL2/SDL_syswm.h>

#include <utility>

namespace kiv::host {
namespace {

constexpr UINT_PTR kTimer = 0x7A71;  // SDL has its own

WNDPROC sdl_handler;
std::function<void(bool)> handler;

LRESULT CALLBACK Handle(HWND window, UINT message, WPARAM first, LPARAM second) {
  switch (message) {
    case WM_ENTERSIZEMOVE:
    case WM_ENTERMENULOOP:
      SetTimer(window, kTimer, USER_TIMER_MINIMUM, nullptr);
      break;
    case WM_TIMER:
      if (first == kTimer) handler(true);
      break;
    case WM_EXITSIZEMOVE:
    case WM_EXITMENULOOP:
      KillTimer(window, kTimer);
      handler(false);
      break;
  }
  return CallWindowProcW(sdl_handler, window, message, first, second);
}

}  // namespace

void WatchHolding(SDL_Window* window, std::function<void(bool)> on_frame) {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info)) return;
  handler = std::move(on_frame);
  sdl_handler = reinterpret_cast<WNDPROC>(
      SetWindowLongPtrW(info.info.win.window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Handle)));
}

}  // namespace kiv::host
