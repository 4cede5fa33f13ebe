#pragma once

#include <cstddef>
#include <functional>

// What tests need of the operating system.
namespace tests {

// Sets a variable of the environment, or takes it out.
void SetVariable(const char* name, const char* value);
void RemoveVariable(const char* name);

// Has SDL open windows that nobody sees, where there are such.
void HideWindows();

// Bytes that the host's heap has handed out.
size_t GetHostHeapUse();

// Runs a function again and again in a process of its own, with 0, 1, 2 and so on, and kills that
// at any moment after the first call is done. The function answers false when it fails.
void RunAndKill(const std::function<bool(int)>& function);
// A page of memory that such a process shares with the one that started it.
void* GetSharedMemory();

}  // namespace tests
