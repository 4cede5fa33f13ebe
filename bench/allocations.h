#pragma once

#include <cstdint>

// How often the calling thread has taken memory from the host's heap by way of operator new.
int64_t CountAllocations();
