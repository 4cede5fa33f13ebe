#include "runtime/ui/imgui_drawer.h"

#include <SDL2/SDL_events.h>
#include <imgui/backends/imgui_impl_opengl3.h>
#include <imgui/backends/imgui_impl_sdl.h>
#include <imgui/imgui.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "guest/turns.h"
#include "runtime/folders.h"
#include "runtime/ui/window.h"

namespace kiv::ui {
namespace {

// The largest text that dialogs show, and the usual one, at a scale of 1.
constexpr float kLargeText = 26, kText = 17;

// Letters of Europe, signs between them, and arrows.
constexpr ImWchar kLetters[] = {0x20,   0x24F,  0x370,  0x52F,  0x1E00, 0x1EFF, 0x2010,
                                0x2044, 0x20AC, 0x20AC, 0x2190, 0x2193, 0};

void SetStyle(float scale) {
  ImGuiStyle& style = ImGui::GetStyle();
  style = {};
  ImGui::StyleColorsDark();
  style.WindowRounding = 4;
  style.Colors[ImGuiCol_WindowBg] = {0.05f, 0.07f, 0.15f, 0.92f};
  style.Colors[ImGuiCol_TitleBgActive] = {0.25f, 0.35f, 0.70f, 1};
  style.ScaleAllSizes(std::max(scale, 1.f));
}

}  // namespace

float GetDialogScale(float width, float height) {
  return std::max(std::min(width / 1000, height / 900), 0.6f);
}

ImGuiDrawer::ImGuiDrawer(Window& window) : window_(window), context_(ImGui::CreateContext()) {
  ImGui::GetIO().IniFilename = nullptr;
  ImGui_ImplSDL2_InitForOpenGL(window.sdl_window(), nullptr);
  ImGui_ImplOpenGL3_Init("#version 330");
}

ImGuiDrawer::~ImGuiDrawer() {
  for (ImGuiDialog* const dialog : std::vector(dialogs_)) delete dialog;
  ImGui_ImplOpenGL3_Shutdown();
  ImGui_ImplSDL2_Shutdown();
  ImGui::DestroyContext(context_);
}

ImGuiIO& ImGuiDrawer::GetIO() { return ImGui::GetIO(); }

void ImGuiDrawer::OnEvent(const SDL_Event& event) {
  // ImGui looks at the keys once a frame. One that is released sooner has to stay down until then.
  if (event.type == SDL_KEYUP) {
    const int key = event.key.keysym.scancode;
    const ImGuiIO& io = GetIO();
    if (io.KeysDown[key] && io.KeysDownDuration[key] < 0) return released_keys_.push_back(key);
  }
  ImGui_ImplSDL2_ProcessEvent(&event);
}

// Text is drawn from a picture of each letter, which is made for the window's size in pixels.
// Dialogs measure in points: there may be several pixels to each.
void ImGuiDrawer::UpdateFont() {
  ImGuiIO& io = GetIO();
  const float density = window_.density();
  const float scale = GetDialogScale(window_.width() / density, window_.height() / density);
  if (scale != std::exchange(scale_, scale)) SetStyle(scale);
  const float size = kLargeText * std::ceil(scale * density * 4) / 4;
  io.FontGlobalScale = kText * scale / size;
  if (size == font_size_) return;
  font_size_ = size;
  const std::string file = (filesystem::GetExecutableFolder() / "overlay.ttf").string();
  io.Fonts->Clear();
  if (!std::filesystem::exists(file) ||
      !io.Fonts->AddFontFromFileTTF(file.c_str(), size, nullptr, kLetters)) {
    ImFontConfig config;
    config.SizePixels = size;
    io.Fonts->AddFontDefault(&config);
  }
  ImGui_ImplOpenGL3_DestroyFontsTexture();
  ImGui_ImplOpenGL3_CreateFontsTexture();
}

void ImGuiDrawer::Draw() {
  UpdateFont();
  ImGui_ImplOpenGL3_NewFrame();
  ImGui_ImplSDL2_NewFrame();
  ImGuiIO& io = GetIO();
  if (guest::TakesTurns()) io.DeltaTime = 1.f / guest::kFramesPerSecond;
  ImGui::NewFrame();
  for (const int key : released_keys_) io.KeysDown[key] = false;
  released_keys_.clear();

  // Dialogs may appear and vanish meanwhile.
  for (size_t i = 0; i < dialogs_.size(); ++i) {
    ImGuiDialog* const dialog = dialogs_[i];
    if (!dialog) continue;
    if (!std::exchange(dialog->shown_, true)) dialog->OnDialogShow();
    dialog->OnDialogDraw(io);
  }
  for (size_t i = 0; i < dialogs_.size(); ++i) {
    ImGuiDialog* const dialog = dialogs_[i];
    if (!dialog || !dialog->closing_) continue;
    dialog->OnDialogClose();
    delete dialog;
  }
  std::erase(dialogs_, nullptr);

  // The game is played without a mouse: it shows when it moves.
  constexpr float kSeconds = 2;
  still_for_ =
      io.MouseDelta.x || io.MouseDelta.y || io.WantCaptureMouse ? 0 : still_for_ + io.DeltaTime;
  if (still_for_ > kSeconds) ImGui::SetMouseCursor(ImGuiMouseCursor_None);

  ImGui::Render();
  ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
  open_ = std::ranges::any_of(dialogs_, &ImGuiDialog::IsOnTop);
  wants_mouse_ = io.WantCaptureMouse;
  wants_text_ = io.WantTextInput;
}

bool ImGuiDrawer::takes_all_keys() const {
  return std::ranges::any_of(
      dialogs_, [](const ImGuiDialog* dialog) { return dialog && dialog->waits_for_key(); });
}

ImGuiDialog::ImGuiDialog(ImGuiDrawer& drawer, Kind kind) : drawer_(drawer), kind_(kind) {
  drawer.dialogs_.push_back(this);
}

bool ImGuiDialog::IsOnTop() const {
  const auto asks = [](const ImGuiDialog* dialog) {
    return dialog && dialog->kind_ == Kind::kAsks && !dialog->closing_;
  };
  const auto& all = drawer_.dialogs_;
  const auto top = std::find_if(all.rbegin(), all.rend(), asks);
  return top != all.rend() && *top == this;
}

ImGuiDialog::~ImGuiDialog() {
  std::ranges::replace(drawer_.dialogs_, this, static_cast<ImGuiDialog*>(nullptr));
}

}  // namespace kiv::ui
