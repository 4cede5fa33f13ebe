#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "runtime/folders.h"

namespace kiv {

// The title's code, as far as the runtime needs to know it.
struct TitleProgram {
  std::function<void()> run;   // its entry routine; returns when the title has ended
  std::function<void()> quit;  // asks it to end, from another thread and more than once
};
// The program that has the code calls this before a title is launched.
void SetTitleProgram(TitleProgram program);

// Has the program started again when it ends, as the title may ask.
void RequestRestart();
bool RestartRequested();

// Notes what error has ended the title, for the player to read. The program then ends with 1.
void ReportFailure(std::string text);
std::string GetFailure();  // empty without one

// The console around one title: its memory, its disk and its main thread. Functions that may fail
// return what went wrong, for the player to read, or an empty text.
class Runtime {
 public:
  explicit Runtime(const PathConfig& paths) : paths_(paths) {}
  ~Runtime();

  // Maps the console's memory and the devices "game:", its partition, "update:" and "cache:".
  std::string Setup();
  // Loads the title's data: "game:\default.xex".
  std::string LoadXexImage(std::string_view path);
  uint32_t title_id() const { return title_id_; }

  // Starts the title on a thread of its own, which calls `ended` at its end. False when there is
  // no code for it.
  bool LaunchTitle(std::function<void()> ended);
  // Asks the title to end, and calls `serve` again and again until it has. False when it neither
  // ends nor saves anything for three seconds, or `serve` does.
  bool TerminateTitle(const std::function<bool()>& serve);

 private:
  const PathConfig paths_;
  uint32_t title_id_ = 0;
  std::atomic<bool> running_{false};
};

}  // namespace kiv
