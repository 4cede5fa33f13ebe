#include "console/online_storage.h"

#include "guest/function.h"

namespace console {

Status BuildStorageServerPath(uint64_t, uint32_t, const void*, uint32_t, const WideUnit*, WideUnit*,
                              guest::Be<uint32_t>*) {
  return kRequestFailed;
}
Status BuildOwnStorageServerPath(uint32_t, uint32_t, const void*, uint32_t, const WideUnit*,
                                 WideUnit*, guest::Be<uint32_t>*) {
  return kRequestFailed;
}
Status DownloadStorageToMemory(uint32_t, const WideUnit*, uint32_t, void*, uint32_t,
                               DownloadResults*) {
  return kRequestFailed;
}
Status UploadStorageFromMemory(uint32_t, const WideUnit*, uint32_t, const void*) {
  return kRequestFailed;
}

GUEST_FUNCTION(0x822322F0, BuildStorageServerPath);
GUEST_FUNCTION(0x82232238, BuildOwnStorageServerPath);
GUEST_FUNCTION(0x82231AE0, DownloadStorageToMemory);
GUEST_FUNCTION(0x82231DC0, UploadStorageFromMemory);

}  // namespace console
