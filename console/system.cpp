#include "console/system.h"

#include "guest/function.h"
#include "runtime/language.h"

namespace console {

Language GetSystemLanguage() { return static_cast<Language>(kiv::GetLanguage() + 1); }

GUEST_FUNCTION(0x8216E170, GetSystemLanguage);

}  // namespace console
