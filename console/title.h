#pragma once

#include <cstdint>

namespace console {

inline constexpr uint32_t kTitleId = 0x5A5A0001;

// The functions that start and end the game.
struct Title {
  void (*initialize)();  // gives the globals their start values
  int (*main)();
  void (*quit)();  // asks main to end; from any thread
};
void SetTitle(const Title& title);

// The title's entry routine, on a guest thread of its own: start values, main, the end of the
// title's other threads, exit handlers.
void RunTitle();

// Registers a function to call after main; the last one comes first.
void AtExit(void (*handler)());

// Once the title has ended, tells the player which error has ended it.
void ReportFailure(const char* text);

// Has the title started again when it has ended. The console could start any image; there is only
// one here.
void LaunchTitle(const char* path, uint32_t flags);

}  // namespace console
