#include "runtime/ui/overlays.h"

#include <fmt/format.h>
#include <imgui/imgui.h>
#include <imgui/imgui_stdlib.h>

#include <algorithm>
#include <mutex>
#include <utility>

#include "guest/heap.h"
#include "runtime/flags.h"
#include "runtime/folders.h"
#include "runtime/gpu/gpu.h"
#include "runtime/log.h"
#include "runtime/settings.h"
#include "runtime/ui/keys.h"

namespace kiv::ui {
namespace {

// Data that other threads pass to the dialogs.
struct Shared {
  std::mutex mutex;
  std::vector<std::string> notices;
  std::function<std::vector<Achievement>()> achievements;
};
Shared& GetShared() {
  static auto* const shared = new Shared;  // threads may still use it at the end
  return *shared;
}

cvar::Flag<std::string> notice{
    "notice", "Development", "Text to show at the start", "", {.scope = cvar::Scope::kThisRun}};

constexpr Bind kBinds[] = {{"bind_debug_overlay", "F3", "Show how fast the game runs"},
                           {"bind_console", "Backtick", "Show the log"},
                           {"bind_settings", "F4", "Show all settings"},
                           {"bind_achievements", "F7", "Show achievements"}};
const DeclaredBinds declared{kBinds[0], kBinds[1], kBinds[2], kBinds[3]};

// Text that is wrapped at the end of its window, or at a width.
void Write(const std::string& text, float width = 0) {
  ImGui::PushTextWrapPos(width);
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopTextWrapPos();
}

// A window of the given share of the display, in its middle.
bool BeginWindow(const char* title, const ImGuiIO& io, float width, float height) {
  const ImVec2 size{io.DisplaySize.x * width, io.DisplaySize.y * height};
  ImGui::SetNextWindowPos({(io.DisplaySize.x - size.x) / 2, (io.DisplaySize.y - size.y) / 2},
                          ImGuiCond_Appearing);
  ImGui::SetNextWindowSize(size, ImGuiCond_Appearing);
  return ImGui::Begin(title, nullptr, ImGuiWindowFlags_NoCollapse);
}

class PerformanceOverlay : public ImGuiDialog {
 public:
  explicit PerformanceOverlay(ImGuiDrawer& drawer) : ImGuiDialog(drawer, Kind::kShows) {}

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    const gpu::Statistics graphics = gpu::GetStatistics();
    Measure(graphics.frame, io.DeltaTime);
    ImGui::SetNextWindowPos({8, 8});
    ImGui::SetNextWindowBgAlpha(0.7f);
    ImGui::Begin("Performance", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs |
                     ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing);
    constexpr double kMegabyte = 1 << 20;
    Write(fmt::format("Window {:5.1f} ms  {:3.0f} per second", 1000 * io.DeltaTime, io.Framerate));
    Write(fmt::format("Game   {:5.1f} ms  {:3.0f} per second", frame_time_ * 1000,
                      frame_time_ > 0 ? 1 / frame_time_ : 0));
    ImGui::PlotLines("##times", times_.data(), kTimes, next_time_, nullptr, 0, 50,
                     {ImGui::GetFontSize() * 16, ImGui::GetFontSize() * 3});
    Write(fmt::format("Draw calls {}", graphics.draw_calls));
    Write(fmt::format("Textures {:.1f} MB, buffers {:.1f} MB", graphics.texture_bytes / kMegabyte,
                      graphics.buffer_bytes / kMegabyte));
    Write(fmt::format("Game memory {:.1f} MB", guest::GetHeapUse().now / kMegabyte));
    ImGui::End();
  }

  void Measure(uint32_t frame, float passed) {
    since_frame_ += passed;
    if (frame != last_frame_) {
      frame_time_ = since_frame_ / static_cast<float>(frame - last_frame_);
      since_frame_ = 0;
      last_frame_ = frame;
    } else if (since_frame_ > 1) {
      frame_time_ = 0;  // the game stands still
    }
    times_[next_time_] = 1000 * passed;
    next_time_ = (next_time_ + 1) % kTimes;
  }

  static constexpr int kTimes = 120;
  std::array<float, kTimes> times_{};  // of the window's last frames, in milliseconds
  int next_time_ = 0;
  uint32_t last_frame_ = gpu::GetStatistics().frame;
  float since_frame_ = 0, frame_time_ = 0;
};

class LogOverlay : public ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    if (BeginWindow("Log", io, 0.9f, 0.6f)) {
      for (const LogLine& line : GetLogLines()) {
        const bool marked = line.level >= LogLevel::kWarning;
        if (marked) ImGui::PushStyleColor(ImGuiCol_Text, {1, 0.7f, 0.3f, 1});
        Write(line.text);
        if (marked) ImGui::PopStyleColor();
      }
      if (ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) ImGui::SetScrollHereY(1);
    }
    ImGui::End();
  }
};

class SettingsOverlay : public ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;
  ~SettingsOverlay() override { Set(edited_, text_); }

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    if (BeginWindow("Settings", io, 0.7f, 0.8f)) {
      Write("Kept in " + GetPaths().config_path.string());
      std::string category;
      for (const cvar::FlagInfo& flag : cvar::ListFlags()) {
        if (flag.scope != cvar::Scope::kPlayer) continue;
        if (flag.category != category) {
          category = flag.category;
          ImGui::Separator();
          Write(category);
        }
        Edit(flag);
      }
    }
    ImGui::End();
  }

  void Edit(const cvar::FlagInfo& flag) {
    if (bool truth = flag.text == "true"; truth || flag.text == "false") {
      if (ImGui::Checkbox(flag.name.c_str(), &truth)) Set(flag.name, truth ? "true" : "false");
    } else {
      ImGui::SetNextItemWidth(ImGui::GetFontSize() * 14);
      const int hidden = flag.name == "title_key" ? ImGuiInputTextFlags_Password : 0;
      std::string text = flag.text;
      if (ImGui::InputText(flag.name.c_str(), &text, hidden)) {
        edited_ = flag.name;
        text_ = text;
      }
      if (ImGui::IsItemDeactivated()) Set(std::exchange(edited_, {}), text_);
    }
    if (ImGui::IsItemHovered()) ImGui::SetTooltip("%s", flag.description.c_str());
  }

  static void Set(const std::string& name, const std::string& text) {
    if (name.empty()) return;
    if (!cvar::SetFlagByName(name, text)) ShowNotice(fmt::format("{} can't be \"{}\"", name, text));
    settings::Save();
  }

  // The field that is typed into, and what it holds: it counts when the player leaves it.
  std::string edited_, text_;
};

class AchievementsOverlay : public ImGuiDialog {
 public:
  using ImGuiDialog::ImGuiDialog;

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    std::function<std::vector<Achievement>()> source;
    {
      std::scoped_lock lock(GetShared().mutex);
      source = GetShared().achievements;
    }
    if (BeginWindow("Achievements", io, 0.5f, 0.6f)) {
      const auto achievements = source ? source() : std::vector<Achievement>();
      if (achievements.empty()) ImGui::TextDisabled("None yet");
      for (const Achievement& achievement : achievements) {
        if (achievement.earned)
          Write(achievement.name);
        else
          ImGui::TextDisabled("%s", achievement.name.c_str());
      }
    }
    ImGui::End();
  }
};

class Notices : public ImGuiDialog {
 public:
  explicit Notices(ImGuiDrawer& drawer) : ImGuiDialog(drawer, Kind::kShows) {}

 private:
  void OnDialogDraw(ImGuiIO& io) override {
    for (std::string& text : TakeNotices()) {
      // A notice that is shown already only stays longer.
      std::erase_if(shown_, [&](const Notice& notice) { return notice.text == text; });
      const float seconds = kSeconds + kSecondsForLetter * static_cast<float>(text.size());
      shown_.push_back({std::move(text), seconds});
    }
    for (Notice& notice : shown_) notice.seconds_left -= io.DeltaTime;
    std::erase_if(shown_, [](const Notice& notice) { return notice.seconds_left <= 0; });
    if (shown_.empty()) return;
    // A line fits between the title's panels and the lower edge.
    ImGui::SetNextWindowPos({io.DisplaySize.x / 2, io.DisplaySize.y}, 0, {0.5f, 1});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {12, 6});
    ImGui::Begin("Notices", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs |
                     ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoFocusOnAppearing);
    ImGui::SetWindowFontScale(1.4f);
    for (const Notice& notice : shown_) Write(notice.text, io.DisplaySize.x * 0.85f);
    ImGui::End();
    ImGui::PopStyleVar();
  }

  static constexpr float kSeconds = 4, kSecondsForLetter = 0.06f;
  struct Notice {
    std::string text;
    float seconds_left;
  };
  std::vector<Notice> shown_;
};

}  // namespace

void ShowNotice(std::string_view text) {
  std::scoped_lock lock(GetShared().mutex);
  GetShared().notices.emplace_back(text);
}
std::vector<std::string> TakeNotices() {
  std::scoped_lock lock(GetShared().mutex);
  return std::exchange(GetShared().notices, {});
}

void SetAchievementSource(std::function<std::vector<Achievement>()> source) {
  std::scoped_lock lock(GetShared().mutex);
  GetShared().achievements = std::move(source);
}

Overlays::Overlays(ImGuiDrawer& drawer) : drawer_(drawer), notices_(new Notices(drawer)) {
  if (const std::string text = notice; !text.empty()) ShowNotice(text);
  const auto bind = [this](int i, auto make) {
    RegisterBind(kBinds[i], [this, i, make] {
      if (open_[i])
        open_[i].reset();
      else
        open_[i].reset(make());
    });
  };
  bind(0, [this] { return new PerformanceOverlay(drawer_); });
  bind(1, [this] { return new LogOverlay(drawer_); });
  bind(2, [this] { return new SettingsOverlay(drawer_); });
  bind(3, [this] { return new AchievementsOverlay(drawer_); });
}

Overlays::~Overlays() {
  for (const Bind& bind : kBinds) UnregisterBind(bind);
}

bool Overlays::CloseTop() {
  const auto top =
      std::ranges::find_if(open_, [](const auto& dialog) { return dialog && dialog->IsOnTop(); });
  if (top == open_.end()) return false;
  top->reset();
  return true;
}

void Overlays::CloseAll() {
  while (CloseTop()) {
  }
}

}  // namespace kiv::ui
