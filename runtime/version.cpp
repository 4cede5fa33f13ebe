#include "runtime/version.h"

namespace kiv {

const char kVersion[] = TAVRIN_VERSION;

}  // namespace kiv
