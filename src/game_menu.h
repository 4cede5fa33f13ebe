#pragma once

#include <functional>
#include <string>

#include "runtime/ui/imgui_drawer.h"

namespace tavrin {

// Functions of the program that the menu needs.
struct GameMenuSettings {
  std::function<void(bool)> set_fullscreen;
  std::function<void()> quit;
  std::function<void()> on_closed;  // the menu closes by itself
};

// The settings overlay. It covers the game with a page of settings and one of keyboard keys. Each
// change counts at once and is saved.
class GameMenu : public kiv::ui::ImGuiDialog {
 public:
  GameMenu(kiv::ui::ImGuiDrawer& drawer, GameMenuSettings settings);

  // Whether the next key that is pressed becomes a button's.
  bool waits_for_key() const override { return capture_row_ >= 0; }

 private:
  class Panel;

  void OnDialogClose() override;
  void OnDialogDraw(ImGuiIO& io) override;

  // A key that was pressed, and the mouse, unless another dialog lies over the menu.
  bool IsPressed(int key, bool repeat) const;
  bool IsConfirmed(bool repeat) const;
  bool IsClicked(int button) const;

  void DrawMainPage(const ImGuiIO& io);
  void DrawKeysPage(const ImGuiIO& io);
  void ActivateItem(int item);
  void ChangeSetting(int item, int direction);
  void CaptureKey();
  void ActivateKeyRow(int row);

  const GameMenuSettings settings_;
  bool page_keys_ = false;
  int main_selection_ = 0;
  int keys_selection_ = 0;
  int capture_row_ = -1;  // of the keys page; waits for a key
  bool quit_armed_ = false;
  std::string status_text_;
};

}  // namespace tavrin
