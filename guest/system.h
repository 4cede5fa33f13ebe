#pragma once

#include <cstddef>
#include <cstdint>

// What guest memory and threads need from the operating system; each system has a folder here.
// WakeOnWord of scalar.h is part of it.
namespace guest {

// Maps the ranges of memory.h. Ends the process when the address space is taken.
void MapRanges();

// Pages of the heap, before their first use and when nobody needs them for now. Unused ones read as
// zeros. False when the system has no memory left.
bool UsePages(void* start, size_t size);
void DropPages(void* start, size_t size);

// Runs function(argument) in a new thread on a stack at this place, with room in it for the handler
// of a full stack. Returns the system's error, 0 for none. Each thread is joined.
using SystemThread = uintptr_t;
int StartOnStack(void* place, size_t size, void (*function)(void*), void* argument,
                 SystemThread* thread);
void Join(SystemThread thread);

// WaitOnWord of scalar.h without regard to turns.
void SleepOnWord(const uint32_t* word, uint32_t value, int milliseconds);

}  // namespace guest
