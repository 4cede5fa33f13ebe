#pragma once

#include "console/error.h"
#include "console/text.h"

// Files that the online service kept for the players, such as recordings of the best games. As
// there is no service, there is no path to any.
namespace console {

struct DownloadResults {
  guest::Be<uint32_t> size;
  guest::Be<uint32_t> reserved[4];
};
GUEST_SIZE(DownloadResults, 20);

Status BuildStorageServerPath(uint64_t player, uint32_t facility, const void* info,
                              uint32_t info_size, const WideUnit* name, WideUnit* path,
                              guest::Be<uint32_t>* length);
Status BuildOwnStorageServerPath(uint32_t user, uint32_t facility, const void* info,
                                 uint32_t info_size, const WideUnit* name, WideUnit* path,
                                 guest::Be<uint32_t>* length);
Status DownloadStorageToMemory(uint32_t user, const WideUnit* path, uint32_t size, void* buffer,
                               uint32_t results_size, DownloadResults* results);
Status UploadStorageFromMemory(uint32_t user, const WideUnit* path, uint32_t size,
                               const void* data);

}  // namespace console
