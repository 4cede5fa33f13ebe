#include "runtime/settings.h"

#include "runtime/folders.h"

namespace kiv::settings {

cvar::Flag<bool> fullscreen{"fullscreen", "Display", "Start in full screen", false};
cvar::Flag<int> window_width{"window_width", "Display", "Width of the window at start", 1280};
cvar::Flag<int> window_height{"window_height", "Display", "Height of the window at start", 720};
cvar::Flag<int> resolution_scale{"resolution_scale", "Display",
                                 "Render at 1, 2 or 3 times 1280 x 720, from the next start on", 1};
cvar::Flag<bool> vsync{"vsync", "Display", "Wait for the monitor before showing a picture", true};
cvar::Flag<bool> present_letterbox{"present_letterbox", "Display",
                                   "Keep the shape of the picture, with bars beside it", true};
cvar::Flag<int> anisotropic_override{
    "anisotropic_override", "Display",
    "Texture filtering: -1 as the game asks, 0 off, 2 to 5 for 2, 4, 8 or 16 samples", -1};
cvar::Flag<bool> mnk_mode{"mnk_mode", "Input", "Play with the keyboard as controller 1", false};

bool Save() { return cvar::SaveConfig(GetPaths().config_path); }

}  // namespace kiv::settings
