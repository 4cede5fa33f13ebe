#include "guest/log.h"
#include "runtime/host/host.h"

// What other rooms call already and nobody has written yet.
namespace kiv::host {

[[gnu::weak]] void SetUnhandledExceptionFilter(ExceptionFilter*) { UNBUILT(); }

}  // namespace kiv::host
