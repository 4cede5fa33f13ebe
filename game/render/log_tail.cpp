#include "game/render/log_tail.h"

#include <algorithm>
#include <cstring>
#include <string_view>

#include "console/text_stream.h"
#include "game/core/globals.h"
#include "game/engine/resource_cache.h"
#include "game/render/font.h"

namespace tavrin {
namespace {

constexpr int32_t kMaxLines = 50, kCapacity = 4096;
constexpr title::Text kFontName{0x8202EB74};

constexpr title::Global<Be<int32_t>> kLines{0x82708B70}, kLength{0x82708B74};
constexpr title::Global<char> kText{0x82708B78};
constexpr title::Global<Be<uint32_t>> kPosition{0x82709B78};
constexpr title::Global<WeakPtr<Font>> kFont{0x82709B7C};
constexpr title::Global<Be<bool>> kIsOutdated{0x826A25F0};
constexpr title::Global<Be<console::Handle>> kStream{0x82709EAC};

void Clear() {
  std::memset(kText, 0, kCapacity);
  *kLines = *kLength = 0;
}

void DropFirstLine() {
  const char* const end = std::strchr(kText, '\n');
  if (!end) return Clear();
  const int32_t dropped = static_cast<int32_t>(end + 1 - kText);
  std::memmove(kText, end + 1, *kLength - dropped + 1);
  *kLength -= dropped;
  --*kLines;
}

void Append(std::string_view text) {
  const auto length = static_cast<int32_t>(text.size());
  const auto lines = static_cast<int32_t>(std::ranges::count(text, '\n'));
  while (*kLength != 0 && (*kLines + lines > kMaxLines || *kLength + length >= kCapacity))
    DropFirstLine();
  std::memcpy(kText + *kLength, text.data(), text.size());
  *kLength += length;
  *kLines += lines;
  kText[*kLength] = 0;
}

}  // namespace

void UpdateLogTail(void* /*object*/) {
  if (kFont->IsNull()) *kFont = FindResource<Font>(kFontName).get();
  const console::Handle stream = *kStream;
  if (kFont->IsNull() || !stream) return;
  if (*kIsOutdated) {
    Clear();
    *kIsOutdated = false;
  }
  console::SeekTextStream(stream, *kPosition);
  char chunk[1024];
  while (const uint32_t size = console::ReadTextStream(stream, chunk, sizeof(chunk) - 1)) {
    chunk[size] = 0;
    Append(chunk);
  }
  *kPosition = console::TellTextStream(stream);
  console::SeekTextStream(stream, *kPosition);  // it may be written again
}

RELEASE_AT_END(ResetGlobal(kFont));
GUEST_FUNCTION(0x8220AA90, UpdateLogTail);

}  // namespace tavrin
