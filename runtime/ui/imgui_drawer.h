#pragma once

#include <atomic>
#include <vector>

struct ImGuiContext;
struct ImGuiIO;
union SDL_Event;

namespace kiv::ui {

class ImGuiDialog;
class Window;

// Draws the program's own dialogs over the title's pictures.
class ImGuiDrawer {
 public:
  explicit ImGuiDrawer(Window& window);
  ~ImGuiDrawer();  // deletes the dialogs that are still there

  ImGuiIO& GetIO();
  // Whether the mouse is over a dialog, and whether text is being typed into one. For any thread.
  bool wants_mouse() const { return wants_mouse_; }
  bool wants_text() const { return wants_text_; }

  void OnEvent(const SDL_Event& event);
  void Draw();

 private:
  friend class ImGuiDialog;

  void UpdateFont();

  Window& window_;
  ImGuiContext* context_;
  float font_size_ = 0;
  float still_for_ = 0;                // seconds since the mouse moved or was needed
  std::vector<ImGuiDialog*> dialogs_;  // null for one that was deleted while they are drawn
  std::vector<int> released_keys_;     // that were pressed for less than a frame
  std::atomic<bool> wants_mouse_{false}, wants_text_{false};
};

// A dialog lives on the heap, and is drawn until it is closed or deleted.
class ImGuiDialog {
 public:
  explicit ImGuiDialog(ImGuiDrawer& drawer);
  virtual ~ImGuiDialog();
  ImGuiDialog(const ImGuiDialog&) = delete;

  // Deletes the dialog once all are drawn.
  void Close() { closing_ = true; }

 protected:
  virtual void OnDialogShow() {}   // before it is first drawn
  virtual void OnDialogClose() {}  // after Close
  virtual void OnDialogDraw(ImGuiIO& io) = 0;

 private:
  friend class ImGuiDrawer;

  ImGuiDrawer& drawer_;
  bool shown_ = false, closing_ = false;
};

}  // namespace kiv::ui
