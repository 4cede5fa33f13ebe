#pragma once

#include <cstdint>
#include <memory>

#include "console/error.h"

namespace console {

// The game's number for an open file, a search, a thread, an enumerator or a session. Never 0.
using Handle = uint32_t;
inline constexpr Handle kInvalidHandle = 0xFFFF'FFFF;  // instead of a file or search

// The object behind a handle. It lives until the handle is closed and no call uses it any more.
class HandleObject {
 public:
  virtual ~HandleObject() = default;
};

Handle AddHandle(std::shared_ptr<HandleObject> object);
std::shared_ptr<HandleObject> FindHandleObject(Handle handle);

// Null, with the last error set, when the handle isn't open or stands for something else.
template <class T>
std::shared_ptr<T> FindHandle(Handle handle) {
  auto object = std::dynamic_pointer_cast<T>(FindHandleObject(handle));
  SetLastErrorCode(object ? kSuccess : kWrongHandle);
  return object;
}

// False, with the last error set, when the handle isn't open.
bool CloseSystemHandle(Handle handle);

}  // namespace console
