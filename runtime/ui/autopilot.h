#pragma once

#include <fstream>
#include <string>
#include <vector>

namespace kiv::ui {

class Window;

// Plays without a player, for developers: presses the keys of the setting press_keys, one every few
// frames, and saves a picture of the window to the file of the setting screenshot.
class Autopilot {
 public:
  explicit Autopilot(Window& window);

  // Whether anybody will see it.
  bool ShowsNextFrame() const;
  // To be called when a frame is drawn and not yet shown.
  void OnFrame();

 private:
  void ReadKeys(std::istream& names);
  void SavePicture(const std::string& file);

  Window& window_;
  std::ifstream file_;
  std::vector<std::string> keys_;
  size_t next_key_ = 0;
  int frame_ = 0, held_key_ = 0;
};

// Presses or releases a key, as the keyboard would.
void PushKey(Window& window, int scan_code, bool down);

}  // namespace kiv::ui
