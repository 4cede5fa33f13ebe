#pragma once

#include <atomic>
#include <vector>

struct ImGuiContext;
struct ImGuiIO;
union SDL_Event;

namespace kiv::ui {

class ImGuiDialog;
class Window;

// How large dialogs are drawn in a window of this size, in points. It is 1 in one of 1000 x 900,
// and as much as is readable in small ones.
float GetDialogScale(float width, float height);

// Draws the program's own dialogs over the title's pictures.
class ImGuiDrawer {
 public:
  explicit ImGuiDrawer(Window& window);
  ~ImGuiDrawer();  // deletes the dialogs that are still there

  ImGuiIO& GetIO();
  // For any thread: whether the player is busy with a dialog, which then has keys and buttons for
  // itself; and whether the mouse is over one that leaves them to the game.
  bool is_open() const { return open_; }
  bool is_busy() const { return open_ || wants_mouse_; }
  // Whether text is being typed into a dialog.
  bool wants_text() const { return wants_text_; }
  // Whether a dialog waits for any key at all.
  bool takes_all_keys() const;

  void OnEvent(const SDL_Event& event);
  void Draw();

 private:
  friend class ImGuiDialog;

  void UpdateFont();

  Window& window_;
  ImGuiContext* context_;
  float scale_ = 0, font_size_ = 0;
  float still_for_ = 0;                // seconds since the mouse moved or was needed
  std::vector<ImGuiDialog*> dialogs_;  // null for one that was deleted while they are drawn
  std::vector<int> released_keys_;     // that were pressed for less than a frame
  std::atomic<bool> open_{false}, wants_mouse_{false}, wants_text_{false};
};

// A dialog lives on the heap, and is drawn until it is closed or deleted.
class ImGuiDialog {
 public:
  // One that only shows something lets the player go on with the game.
  enum class Kind { kAsks, kShows };
  explicit ImGuiDialog(ImGuiDrawer& drawer, Kind kind = Kind::kAsks);
  virtual ~ImGuiDialog();
  ImGuiDialog(const ImGuiDialog&) = delete;

  // Deletes the dialog once all are drawn.
  void Close() { closing_ = true; }
  // Whether the player is busy with this one: the last that was opened.
  bool IsOnTop() const;
  virtual bool waits_for_key() const { return false; }

 protected:
  virtual void OnDialogShow() {}   // before it is first drawn
  virtual void OnDialogClose() {}  // after Close
  virtual void OnDialogDraw(ImGuiIO& io) = 0;

 private:
  friend class ImGuiDrawer;

  ImGuiDrawer& drawer_;
  const Kind kind_;
  bool shown_ = false, closing_ = false;
};

}  // namespace kiv::ui
