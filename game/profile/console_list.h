#pragma once

#include <algorithm>

#include "console/enumerator.h"
#include "console/handle.h"
#include "game/core/vector.h"

namespace tavrin {

// Reads one of the console's lists to its end, some entries at a time. open(first) opens it from an
// entry on, and returns 0 when there are no more.
template <class T, class Open>
Vector<T> ReadConsoleList(uint32_t at_once, Open open) {
  Vector<T> all, page;
  page.resize(at_once);
  for (guest::Be<uint32_t> count = at_once; count == at_once;) {
    const console::Handle list = open(all.size());
    count = 0;
    if (!list) break;
    console::EnumerateNextItems(list, page.data(), at_once * sizeof(T), &count);
    console::CloseSystemHandle(list);
    for (uint32_t i = 0; i < std::min<uint32_t>(count, at_once); ++i) all.push_back(page[i]);
  }
  return all;
}

}  // namespace tavrin
