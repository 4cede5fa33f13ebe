#include "tests/system.h"

#include <malloc.h>

#include <cstdlib>

namespace tests {

void SetVariable(const char* name, const char* value) { _putenv_s(name, value); }
void RemoveVariable(const char* name) { _putenv_s(name, ""); }

void HideWindows() {}

size_t GetHostHeapUse() {
  size_t bytes = 0;
  for (_HEAPINFO entry = {}; _heapwalk(&entry) == _HEAPOK;)
    if (entry._useflag == _USEDENTRY) bytes += entry._size;
  return bytes;
}

}  // namespace tests
