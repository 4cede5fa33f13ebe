#include "guest/memory.h"

#if defined(GUEST_ADDRESS_SANITIZER)

// Graphics drivers leave memory behind that only their own variables point to. They stay loaded, so
// that the leak checker can see that it is still held.
extern "C" int dlclose(void*) { return 0; }

#endif
