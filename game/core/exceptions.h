#pragma once

namespace tavrin {

// A container would hold more than its largest count.
[[noreturn]] void ThrowLengthError();
// There is no memory left. Both exceptions are caught where an object is updated, and by main.
[[noreturn]] void ThrowOutOfMemory();

}  // namespace tavrin
