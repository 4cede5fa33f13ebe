#pragma once

#include <chrono>
#include <cstddef>
#include <filesystem>
#include <functional>

// What tests need from the operating system.
namespace tests {

// Sets or removes an environment variable.
void SetVariable(const char* name, const char* value);
void RemoveVariable(const char* name);

// Lets SDL open windows that nobody sees, where the system has them.
void HideWindows();
// Messages to the player don't wait until somebody has read them.
void HideMessages();

// Sets when a folder was changed last.
void SetTimeOfFolder(const std::filesystem::path& folder,
                     std::chrono::system_clock::time_point time);

// Bytes that the host's heap has handed out.
size_t GetHostHeapUse();

// The system's names for the ways in which tests end a process, and what a death test expects of
// such a process.
extern const int kBadAccess, kGaveUp, kFullStack;
std::function<bool(int status)> EndedBy(int end);

// Runs a function again and again in a process of its own, with 0, 1, 2 and so on, and kills that
// at any moment after the first call is done. The function returns false when it fails. On systems
// without fork, the whole test begins again in the new process, so the two share their folder.
void RunAndKill(const std::function<bool(int)>& function);
extern const int kKills;  // how often a test does so, for as long as it takes here
// A page of memory that such a process shares with the one that started it.
void* GetSharedMemory();

}  // namespace tests
