#include "src/game_menu.h"

#include <SDL2/SDL_scancode.h>
#include <imgui/imgui.h>

#include <algorithm>
#include <cfloat>
#include <iterator>
#include <utility>

#include "runtime/settings.h"
#include "runtime/ui/keys.h"
#include "runtime/version.h"
#include "src/controller_keys.h"

namespace tavrin {
namespace {

namespace settings = kiv::settings;

constexpr ImU32 kDim = 0x73000000, kPanel = 0xE026120D, kAccent = 0xFF4DD9FF, kBar = 0xE6B25940,
                kText = 0xFFBFB2B2, kSelectedText = 0xFFFFFFFF;

constexpr float kSmall = 0.75f;  // size of the lines below a page

enum Item {
  kDisplayMode,
  kWindowSize,
  kRenderResolution,
  kVsync,
  kAspectRatio,
  kTextureFiltering,
  kKeyboardControls,
  kEditKeys,
  kCloseMenu,
  kQuitGame,
  kItems
};

struct WindowSizePreset {
  int width, height;
  const char* label;
};
constexpr WindowSizePreset kWindowSizePresets[] = {{1280, 720, "1280 x 720"},
                                                   {1600, 900, "1600 x 900"},
                                                   {1920, 1080, "1920 x 1080"},
                                                   {2560, 1440, "2560 x 1440"}};

// Any other size stands at the first place.
int WindowSizePosition() {
  const auto found = std::ranges::find_if(kWindowSizePresets, [](const WindowSizePreset& preset) {
    return preset.width == settings::window_width && preset.height == settings::window_height;
  });
  return found == std::end(kWindowSizePresets) ? 0 : static_cast<int>(found - kWindowSizePresets);
}

constexpr const char* kResolutions[] = {"1x  1280x720 (original)", "2x  2560x1440",
                                        "3x  3840x2160"};

int ResolutionPosition() {
  return std::clamp<int>(settings::resolution_scale, 1, std::size(kResolutions)) - 1;
}

struct Filtering {
  int value;
  const char* label;
};
constexpr Filtering kFilterings[] = {
    {-1, "Game default"}, {0, "Off"}, {2, "2x"}, {3, "4x"}, {4, "8x"}, {5, "16x"}};

int FilteringPosition() {
  const auto found =
      std::ranges::find(kFilterings, settings::anisotropic_override.Get(), &Filtering::value);
  return found == std::end(kFilterings) ? 0 : static_cast<int>(found - kFilterings);
}

const char* OnOff(bool on) { return on ? "On" : "Off"; }

constexpr char kGeneralHint[] = "Up/Down select, Left/Right change. Saved automatically.";

constexpr struct {
  const char* label;
  const char* help;
  const char* (*value)();
} kMainItems[kItems] = {
    {"Display mode", "F11 also switches between windowed and fullscreen.",
     [] { return settings::fullscreen ? "Fullscreen" : "Windowed"; }},
    {"Window size", "Size of the window in windowed mode. Applies next launch.",
     [] { return kWindowSizePresets[WindowSizePosition()].label; }},
    {"Render resolution", "Internal rendering resolution. Applies next launch.",
     [] { return kResolutions[ResolutionPosition()]; }},
    {"VSync", "Wait for the monitor refresh. Off can tear.", [] { return OnOff(settings::vsync); }},
    {"Aspect ratio", "Keep 16:9 adds black bars on other window shapes.",
     [] { return settings::present_letterbox ? "Keep 16:9" : "Stretch to window"; }},
    {"Texture filtering", "Sharper textures seen at an angle.",
     [] { return kFilterings[FilteringPosition()].label; }},
    {"Keyboard controls", "Play with the keyboard as controller 1.",
     [] { return OnOff(settings::mnk_mode); }},
    {"Edit keyboard keys", "Choose which key presses each controller button.", nullptr},
    {"Close menu", kGeneralHint, nullptr},
    {"Quit game", kGeneralHint, nullptr},
};

// The keys page has a row for each button, and two more.
constexpr int kResetRow = std::size(kControllerKeyTable), kBackRow = kResetRow + 1,
              kKeyRows = kBackRow + 1;

int Step(int position, int direction, int count) { return (position + direction + count) % count; }

}  // namespace

// A page: a title and rows of a label and a value. Widths are in those of the letter M.
class GameMenu::Panel {
 public:
  struct Shape {
    const char* title;
    float text_size, row_height;
    float width;
    int rows;
    float value_column;

    // The height of the page in those of its text.
    float Lines() const {
      constexpr float kTitleAndFooter = 4.5f;
      return (static_cast<float>(rows) + kTitleAndFooter) * row_height;
    }
  };

  Panel(const ImGuiIO& io, const Shape& shape)
      : io_(io),
        scale_(std::min(kiv::ui::GetDialogScale(io.DisplaySize.x, io.DisplaySize.y),
                        io.DisplaySize.y / (shape.Lines() * shape.text_size))),
        text_size_(shape.text_size * scale_),
        row_height_(shape.row_height * text_size_) {
    const float em = ImGui::GetFont()->CalcTextSizeA(text_size_, FLT_MAX, 0, "M").x;
    const ImVec2 size{shape.width * em, shape.Lines() * text_size_};
    const ImVec2 origin{(io.DisplaySize.x - size.x) / 2, (io.DisplaySize.y - size.y) / 2};
    Fill({0, 0}, io.DisplaySize, kDim);
    Fill(origin, {origin.x + size.x, origin.y + size.y}, kPanel);
    label_x_ = origin.x + 20 * scale_;
    value_x_ = label_x_ + shape.value_column * em;
    bar_start_ = origin.x + 8 * scale_;
    bar_end_ = bar_start_ + size.x - 16 * scale_;
    y_ = origin.y + 14 * scale_;
    Write(label_x_, kAccent, shape.title);
    y_ += 1.4f * row_height_;
  }

  // The mouse points at the row that comes next.
  bool IsHovered() const {
    const float top = y_ - 4 * scale_;
    return io_.MousePos.x >= bar_start_ && io_.MousePos.x < bar_end_ && io_.MousePos.y >= top &&
           io_.MousePos.y < top + row_height_;
  }
  bool MouseMoves() const { return io_.MouseDelta.x != 0 || io_.MouseDelta.y != 0; }

  void DrawRow(bool selected, const char* label, const std::string& value,
               ImU32 value_colour = kSelectedText) {
    const float top = y_ - 4 * scale_;
    if (selected) Fill({bar_start_, top}, {bar_end_, top + row_height_}, kBar);
    Write(label_x_, selected ? kSelectedText : kText, label);
    Write(value_x_, value_colour, value.c_str());
    y_ += row_height_;
  }

  // Small text below the last row.
  void DrawFooter(float rows_below, ImU32 colour, const char* text) {
    ImGui::GetWindowDrawList()->AddText(ImGui::GetFont(), text_size_ * kSmall,
                                        {label_x_, y_ + rows_below * row_height_}, colour, text);
  }

 private:
  void Write(float x, ImU32 colour, const char* text) {
    ImGui::GetWindowDrawList()->AddText(ImGui::GetFont(), text_size_, {x, y_}, colour, text);
  }
  static void Fill(ImVec2 from, ImVec2 to, ImU32 colour) {
    ImGui::GetWindowDrawList()->AddRectFilled(from, to, colour);
  }

  const ImGuiIO& io_;
  const float scale_, text_size_, row_height_;
  float label_x_, value_x_, bar_start_, bar_end_;
  float y_;  // of the next row
};

bool GameMenu::IsPressed(int key, bool repeat) const {
  return IsOnTop() && ImGui::IsKeyPressed(key, repeat);
}
bool GameMenu::IsConfirmed(bool repeat) const {
  return IsPressed(SDL_SCANCODE_RETURN, repeat) || IsPressed(SDL_SCANCODE_SPACE, repeat);
}
bool GameMenu::IsClicked(int button) const { return IsOnTop() && ImGui::IsMouseClicked(button); }

GameMenu::GameMenu(kiv::ui::ImGuiDrawer& drawer, GameMenuSettings settings)
    : ImGuiDialog(drawer), settings_(std::move(settings)) {}

void GameMenu::OnDialogClose() {
  if (settings_.on_closed) settings_.on_closed();
}

void GameMenu::OnDialogDraw(ImGuiIO& io) {
  if (io.DisplaySize.x <= 0 || io.DisplaySize.y <= 0) return;
  ImGui::SetNextWindowPos({0, 0});
  ImGui::SetNextWindowSize(io.DisplaySize);
  ImGui::Begin("##tavrin_menu", nullptr,
               ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove |
                   ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoSavedSettings |
                   ImGuiWindowFlags_NoFocusOnAppearing | ImGuiWindowFlags_NoNav |
                   ImGuiWindowFlags_NoBringToFrontOnFocus);
  if (page_keys_)
    DrawKeysPage(io);
  else
    DrawMainPage(io);
  ImGui::End();
}

void GameMenu::DrawMainPage(const ImGuiIO& io) {
  const int step = IsPressed(SDL_SCANCODE_DOWN, true) - IsPressed(SDL_SCANCODE_UP, true);
  if (step) {
    main_selection_ = Step(main_selection_, step, kItems);
    quit_armed_ = false;
  }
  int direction = 0;
  if (IsPressed(SDL_SCANCODE_RIGHT, true) || IsConfirmed(true))
    direction = 1;
  else if (IsPressed(SDL_SCANCODE_LEFT, true))
    direction = -1;

  Panel panel(io, {"TAVRIN  -  SETTINGS", 26, 1.35f, 50, kItems, 20});
  for (int item = 0; item < kItems; ++item) {
    if (IsOnTop() && panel.IsHovered()) {
      const bool left = IsClicked(ImGuiMouseButton_Left);
      const bool right = IsClicked(ImGuiMouseButton_Right);
      if (panel.MouseMoves() && item != main_selection_) quit_armed_ = false;
      if (panel.MouseMoves() || left || right) main_selection_ = item;
      if (left || right) direction = left ? 1 : -1;
    }
    const bool selected = item == main_selection_;
    const auto& [label, help, value] = kMainItems[item];
    if (value)
      panel.DrawRow(selected, label, std::string("< ") + value() + " >");
    else if (item == kQuitGame && selected && quit_armed_)
      panel.DrawRow(selected, label, "press again to quit", kAccent);
    else
      panel.DrawRow(selected, label, item == kEditKeys ? ">" : "");
  }

  const bool is_setting = kMainItems[main_selection_].value != nullptr;
  if (direction && is_setting)
    ChangeSetting(main_selection_, direction);
  else if (direction > 0)
    ActivateItem(main_selection_);

  if (status_text_.empty())
    panel.DrawFooter(0.4f, kText, kMainItems[main_selection_].help);
  else
    panel.DrawFooter(0.4f, kAccent, status_text_.c_str());
  const std::string keys = "F1 / Esc: close     F3: performance     F11: fullscreen     Tavrin ";
  panel.DrawFooter(1.3f, kText, (keys + kiv::kVersion).c_str());
}

void GameMenu::ActivateItem(int item) {
  if (item == kEditKeys) {
    page_keys_ = true;
    keys_selection_ = 0;
  } else if (item == kCloseMenu) {
    Close();
  } else if (std::exchange(quit_armed_, true)) {
    settings_.quit();
  }
}

void GameMenu::ChangeSetting(int item, int direction) {
  switch (item) {
    case kDisplayMode:
      settings::fullscreen.Set(!settings::fullscreen);
      settings_.set_fullscreen(settings::fullscreen);
      break;
    case kWindowSize: {
      const WindowSizePreset& size =
          kWindowSizePresets[Step(WindowSizePosition(), direction, std::size(kWindowSizePresets))];
      settings::window_width.Set(size.width);
      settings::window_height.Set(size.height);
      status_text_ = "Window size changes on the next launch.";
      break;
    }
    case kRenderResolution:
      settings::resolution_scale.Set(
          Step(ResolutionPosition(), direction, std::size(kResolutions)) + 1);
      status_text_ = "Render resolution changes on the next launch.";
      break;
    case kVsync:
      settings::vsync.Set(!settings::vsync);
      break;
    case kAspectRatio:
      settings::present_letterbox.Set(!settings::present_letterbox);
      break;
    case kTextureFiltering:
      settings::anisotropic_override.Set(
          kFilterings[Step(FilteringPosition(), direction, std::size(kFilterings))].value);
      break;
    case kKeyboardControls:
      settings::mnk_mode.Set(!settings::mnk_mode);
      break;
  }
  settings::Save();
}

void GameMenu::DrawKeysPage(const ImGuiIO& io) {
  // A key that ends the wait does nothing else.
  const bool waited = waits_for_key();
  if (waited) {
    CaptureKey();
  } else {
    const int step = IsPressed(SDL_SCANCODE_DOWN, true) - IsPressed(SDL_SCANCODE_UP, true);
    keys_selection_ = Step(keys_selection_, step, kKeyRows);
    if (IsPressed(SDL_SCANCODE_BACKSPACE, false) || IsPressed(SDL_SCANCODE_LEFT, false)) {
      page_keys_ = false;
      return;
    }
  }
  bool activated = !waited && IsConfirmed(false);

  Panel panel(io, {"KEYBOARD KEYS", 24, 1.3f, 46, kKeyRows, 22});
  for (int row = 0; row < kKeyRows; ++row) {
    if (!waits_for_key() && IsOnTop() && panel.IsHovered()) {
      const bool clicked = IsClicked(ImGuiMouseButton_Left);
      if (panel.MouseMoves() || clicked) keys_selection_ = row;
      activated |= clicked;
    }
    const bool selected = row == keys_selection_;
    if (row >= kResetRow)
      panel.DrawRow(selected, row == kResetRow ? "Reset to defaults" : "Back", "");
    else if (row == capture_row_)
      panel.DrawRow(selected, kControllerKeyTable[row].label, "press a key...", kAccent);
    else
      panel.DrawRow(selected, kControllerKeyTable[row].label,
                    GetKeyLabel(kControllerKeyTable[row]));
  }
  if (activated) ActivateKeyRow(keys_selection_);

  if (waits_for_key())
    panel.DrawFooter(0.4f, kAccent, "Press the new key. Esc cancels.");
  else
    panel.DrawFooter(0.4f, kText, "Enter: change key   Backspace / Left: back");
  panel.DrawFooter(1.3f, kText, "Keys only work when Keyboard controls is On.");
}

void GameMenu::CaptureKey() {
  if (IsPressed(SDL_SCANCODE_ESCAPE, false)) {
    capture_row_ = -1;
    return;
  }
  const auto keys = EnsureKeyNameTable();
  const auto pressed = std::ranges::find_if(
      keys, [this](const std::string& key) { return IsPressed(kiv::ui::FindKey(key), false); });
  if (pressed == keys.end()) return;
  kiv::cvar::SetFlagByName(kControllerKeyTable[capture_row_].flag, *pressed);
  settings::Save();
  capture_row_ = -1;
}

void GameMenu::ActivateKeyRow(int row) {
  if (row < kResetRow) {
    capture_row_ = row;
  } else if (row == kResetRow) {
    ApplyKeyboardDefaults();
    settings::Save();
  } else {
    page_keys_ = false;
  }
}

}  // namespace tavrin
