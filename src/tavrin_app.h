#pragma once

#include <memory>

#include "console/title.h"
#include "runtime/app.h"

namespace tavrin {

class GameMenu;

using console::kTitleId;

// The program: everything about it that is special to this game. The runtime does the rest.
class TavrinApp : public kiv::KivApp {
 public:
  explicit TavrinApp(kiv::ui::SDLWindowedAppContext& context) : KivApp(context, "tavrin") {}

  const GameMenu* menu() const { return menu_; }

 private:
  void OnConfigurePaths(kiv::PathConfig& paths) override;
  void OnPreSetup(kiv::PresentationSettings& presentation) override;
  void OnCreateDialogs(kiv::ui::ImGuiDrawer& drawer) override;
  void OnPostLoadXexImage() override;
  void OnPostSetup() override;
  void OnReady() override;
  void OnCovered(bool covered) override;

  void ToggleMenu();
  void ToggleFullscreen();

  GameMenu* menu_ = nullptr;
};

std::unique_ptr<kiv::KivApp> CreateTavrinApp(kiv::ui::SDLWindowedAppContext& context);

}  // namespace tavrin
