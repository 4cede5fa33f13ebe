#include "console/text_stream.h"

#include <cstdio>
#include <string>

#include "guest/log.h"
#include "runtime/file_system.h"

namespace console {
namespace {

struct TextStream : HandleObject {
  explicit TextStream(std::FILE* file) : file(file) {}
  ~TextStream() {
    if (std::fclose(file)) guest::LogError("a text file could not be written to its end");
  }
  std::FILE* const file;
};

std::shared_ptr<TextStream> Find(Handle stream) {
  return stream ? FindHandle<TextStream>(stream) : nullptr;
}

}  // namespace

Handle OpenTextStream(const char* path, const char* mode) {
  const auto place = kiv::filesystem::GetFileSystem().Resolve(path);
  // Lines end as the game writes them, whatever is usual on the system.
  const std::string bytes = std::string(mode) + 'b';
  std::FILE* const file =
      place.empty() ? nullptr : std::fopen(place.string().c_str(), bytes.c_str());
  return file ? AddHandle(std::make_shared<TextStream>(file)) : 0;
}

void CloseTextStream(Handle handle) {
  if (Find(handle)) CloseSystemHandle(handle);
}

void SeekTextStream(Handle handle, uint32_t offset) {
  if (const auto stream = Find(handle)) std::fseek(stream->file, offset, SEEK_SET);
}

uint32_t TellTextStream(Handle handle) {
  const auto stream = Find(handle);
  return stream ? static_cast<uint32_t>(std::ftell(stream->file)) : 0;
}

uint32_t ReadTextStream(Handle handle, void* buffer, uint32_t count) {
  const auto stream = Find(handle);
  return stream ? static_cast<uint32_t>(std::fread(buffer, 1, count, stream->file)) : 0;
}

void PrintListTo(Handle handle, const char* format, const FormatArgument* arguments, size_t count) {
  const auto stream = Find(handle);
  if (!stream) return;
  std::string text(256, '\0');
  size_t length;
  while ((length = FormatTo(text.data(), text.size(), format, arguments, count)) + 1 == text.size())
    text.resize(text.size() * 4);  // it may have been cut
  std::fwrite(text.data(), 1, length, stream->file);
}

}  // namespace console
