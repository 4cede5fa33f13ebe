#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "runtime/ui/imgui_drawer.h"

namespace kiv::ui {

// Shows a text to the player for some seconds. For any thread.
void ShowNotice(std::string_view text);
// The texts since the last call. Notices on the screen take them, and tests.
std::vector<std::string> TakeNotices();

struct Achievement {
  std::string name;
  bool earned;
};
// Sets the function that lists the title's achievements, called while the player looks at them.
void SetAchievementSource(std::function<std::vector<Achievement>()> source);

// The dialogs that every title has: performance on F3, the log on the backtick key, all settings on
// F4, achievements on F7; and notices.
class Overlays {
 public:
  explicit Overlays(ImGuiDrawer& drawer);
  ~Overlays();

  // Closes the one that the player is busy with. False when there is none.
  bool CloseTop();
  void CloseAll();

 private:
  ImGuiDrawer& drawer_;
  std::unique_ptr<ImGuiDialog> notices_;
  std::array<std::unique_ptr<ImGuiDialog>, 4> open_;
};

}  // namespace kiv::ui
