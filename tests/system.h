#pragma once

#include <chrono>
#include <cstddef>
#include <filesystem>
#include <functional>

// What tests need of the operating system.
namespace tests {

// Sets a variable of the environment, or takes it out.
void SetVariable(const char* name, const char* value);
void RemoveVariable(const char* name);

// Has SDL open windows that nobody sees, where there are such.
void HideWindows();
// Messages to the player don't wait for somebody who reads them.
void HideMessages();

// Sets when a folder was changed last.
void SetTimeOfFolder(const std::filesystem::path& folder,
                     std::chrono::system_clock::time_point time);

// Bytes that the host's heap has handed out.
size_t GetHostHeapUse();

// What the system calls the ends of a process that a test brings about, and what a death test
// expects of a process that ended so.
extern const int kBadAccess, kGaveUp, kFullStack;
std::function<bool(int status)> EndedBy(int end);

// Runs a function again and again in a process of its own, with 0, 1, 2 and so on, and kills that
// at any moment after the first call is done. The function answers false when it fails. Where a
// process can't go on as two, the test begins again in the new one, so it shares its folder.
void RunAndKill(const std::function<bool(int)>& function);
extern const int kKills;  // how often a test does so, for as long as it takes here
// A page of memory that such a process shares with the one that started it.
void* GetSharedMemory();

}  // namespace tests
