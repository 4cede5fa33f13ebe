#pragma once

#include <cstddef>
#include <cstdint>

// What guest memory and threads need of the operating system, which has a folder here for it.
// WakeOnWord of scalar.h belongs to it too.
namespace guest {

// Maps the ranges of memory.h. Ends the process when the address space is taken.
void MapRanges();

// Pages of the heap, before their first use and when nobody needs them for now. Unused ones read as
// zeros. False when the system has no memory left.
bool UsePages(void* start, size_t size);
void DropPages(void* start, size_t size);

// Runs function(argument) in a new thread on a stack at this place, with room in it for whoever
// reports that the stack is full. Answers the system's error, 0 for none. Each thread is joined.
using SystemThread = uintptr_t;
int StartOnStack(void* place, size_t size, void (*function)(void*), void* argument,
                 SystemThread* thread);
void Join(SystemThread thread);

// WaitOnWord of scalar.h without regard to turns.
void SleepOnWord(const uint32_t* word, uint32_t value, int milliseconds);

}  // namespace guest
