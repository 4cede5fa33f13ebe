#pragma once

#include "game/core/title.h"
#include "guest/table.h"

// The types that every class of the game is written with.
namespace tavrin {

using guest::Atomic;
using guest::Be;
using guest::Extends;
using guest::Fn;
using guest::FunctionPtr;
using guest::Ptr;
using guest::Slot;

}  // namespace tavrin
