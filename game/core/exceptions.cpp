#include "game/core/exceptions.h"

#include <new>
#include <stdexcept>

#include "game/core/title.h"
#include "guest/function.h"

namespace tavrin {
namespace {

constexpr title::Text kLengthErrorText{0x82000B08};

}  // namespace

void ThrowLengthError() { throw std::length_error(kLengthErrorText); }
void ThrowOutOfMemory() { throw std::bad_alloc(); }

GUEST_FUNCTION(0x821C8CC0, ThrowLengthError);

}  // namespace tavrin
