// A packet from another player, read and sent on.
#include "game/app/class_registration.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/memory_stream.h"
#include "tests/fuzz/guest.h"

using namespace tavrin;

static void Run(const uint8_t* data, size_t size) {
  static const bool registered = (RegisterClasses(), RegisterStringPairMessages(), true);
  if (!registered) return;
  MemoryStream packet;
  packet.Write(data, static_cast<uint32_t>(size));
  if (const auto message = CreateByClassNumber(packet.data, packet.size)) {
    MemoryStream copy;
    message->Serialize(&copy);
    if (copy.size != message->size) __builtin_trap();
  }
  for (int i = 0; i < 2; ++i) DestroyPendingObjects();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  tests::RunOnLoadedTitle([=] { Run(data, size); });
  return 0;
}
