#pragma once

#include "console/session.h"

namespace console {

// The engine of sessions in the local network. It does nothing while the setting network_play is
// off. Null when memory is used up.
SessionEngine* MakeLanEngine(SessionEventSink* sink);

}  // namespace console
