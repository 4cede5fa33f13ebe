#include "guest/memory.h"

#if defined(GUEST_ADDRESS_SANITIZER) || defined(GUEST_THREAD_SANITIZER)

// Graphics drivers leave memory behind that only their own variables point to. They stay loaded, so
// that the leak checker sees that it is still held, and the thread checker still knows them.
extern "C" int dlclose(void*) { return 0; }

#endif
