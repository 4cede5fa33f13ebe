#pragma once

#include <cstdint>

namespace console {

// Results of the system's functions, which return them or leave them as the last error.
enum Status : uint32_t {
  kSuccess = 0,
  kFileNotFound = 2,
  kTooManyOpenFiles = 4,
  kAccessDenied = 5,
  kWrongHandle = 6,
  kNoMoreFiles = 18,
  kInvalidParameter = 87,
  kDiskFull = 112,
  kBufferTooSmall = 122,
  kNegativeSeek = 131,
  kAlreadyExists = 183,
  kStillRunning = 997,
  kDeviceError = 1117,
  kNotConnected = 1167,
  kNotLoggedOn = 1245,
  kRequestFailed = 1627,
  kEmpty = 4306,
};

// Results of the libraries; below 0 is a failure.
inline constexpr int32_t kFailed = static_cast<int32_t>(0x8000'4005);
inline constexpr int32_t kOutOfMemory = static_cast<int32_t>(0x8007'000E);

// The last error of the calling thread.
Status GetLastErrorCode();
void SetLastErrorCode(Status status);

}  // namespace console
