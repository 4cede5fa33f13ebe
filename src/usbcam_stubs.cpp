#include "guest/function.h"
#include "runtime/log.h"

// The calls of the console's camera library. No camera is ever there.
namespace tavrin {
namespace {

// Returns its argument, as the caller's register is left alone.
template <const char* name>
uint64_t LogStub(uint64_t first_argument) {
  kiv::LogWarning("krnl", "{} STUB", name);
  return first_argument;
}

uint32_t XUsbcamCreate() { return 0; }
uint32_t XUsbcamGetState() { return 0; }

constexpr char kDestroy[] = "__imp__XUsbcamDestroy", kSetConfig[] = "__imp__XUsbcamSetConfig",
               kSetView[] = "__imp__XUsbcamSetView",
               kSetCaptureMode[] = "__imp__XUsbcamSetCaptureMode",
               kReadFrame[] = "__imp__XUsbcamReadFrame";

}  // namespace

GUEST_FUNCTION(0x8263E0BC, XUsbcamCreate);
GUEST_ALIAS(0x8263E0CC, XUsbcamDestroy, LogStub<kDestroy>);
GUEST_FUNCTION(0x8263E0DC, XUsbcamGetState);
GUEST_ALIAS(0x8263E0EC, XUsbcamSetConfig, LogStub<kSetConfig>);
GUEST_ALIAS(0x8263E0FC, XUsbcamSetView, LogStub<kSetView>);
GUEST_ALIAS(0x8263E10C, XUsbcamSetCaptureMode, LogStub<kSetCaptureMode>);
GUEST_ALIAS(0x8263E11C, XUsbcamReadFrame, LogStub<kReadFrame>);

}  // namespace tavrin
