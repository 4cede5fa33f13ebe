/*
 * Keeps compiled effects as files, so that a text seen before needs no compiling. LoadEffect names
 * the file by a SHA-256 digest of the compiler's version, the effect's name and its text, tries
 * ReadFile, and otherwise compiles and calls WriteFile. Writer and Reader run through the same
 * Transfer functions, so the order of fields there is the file's format. A change of it needs
 * another EffectCompilerVersion(), or older files would be read under the same names.
 */
#include "runtime/gpu/effect_cache.h"

#include <openssl/sha.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <fstream>
#include <iterator>

namespace kiv::gpu {
namespace {

namespace fs = std::filesystem;

std::string Digest(std::string_view bytes) {
  std::string digest(SHA256_DIGEST_LENGTH, 0);
  SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(),
         reinterpret_cast<unsigned char*>(digest.data()));
  return digest;
}

std::string ToHexadecimal(std::string_view bytes) {
  std::string text;
  // Unsigned, or bytes from 128 up would give a negative index; 0xAF gives "af".
  for (const unsigned char c : bytes)
    text += {"0123456789abcdef"[c >> 4], "0123456789abcdef"[c & 15]};
  return text;
}

// Archives write or read the fields that Transfer lists.
struct Writer {
  std::string bytes;

  void Raw(const void* data, size_t size) { bytes.append(static_cast<const char*>(data), size); }
  template <class List>
  void Size(List& list) {
    const auto size = static_cast<uint32_t>(list.size());
    Raw(&size, sizeof size);
  }
};
struct Reader {
  std::string_view bytes;
  bool good = true;

  void Raw(void* data, size_t size) {
    good &= size <= bytes.size();
    // Once a read fails, good stays false and later reads leave their targets alone.
    if (!good) return;
    std::memcpy(data, bytes.data(), size);
    bytes.remove_prefix(size);
  }
  template <class List>
  void Size(List& list) {
    uint32_t size = 0;
    Raw(&size, sizeof size);
    // A false size, such as 5000 with 100 bytes left, gives an empty list and not a huge one.
    good &= size <= bytes.size();  // every element has a byte at least
    list.resize(good ? size : 0);
  }
};

template <class Archive, class T>
void Transfer(Archive& archive, T& value) requires std::is_trivially_copyable_v<T> {
  archive.Raw(&value, sizeof value);
}
template <class Archive>
void Transfer(Archive& archive, std::string& text) {
  archive.Size(text);
  archive.Raw(text.data(), text.size());
}
template <class Archive, class T>
void Transfer(Archive& archive, std::vector<T>& list) {
  archive.Size(list);
  for (T& element : list) Transfer(archive, element);
}
template <class Archive, class... T>
void TransferAll(Archive& archive, T&... values) {
  (Transfer(archive, values), ...);
}
template <class Archive>
void Transfer(Archive& archive, CompiledEffect::Parameter& p) {
  TransferAll(archive, p.name, p.is_texture, p.rows, p.columns, p.places);
}
template <class Archive>
void Transfer(Archive& archive, ProgramSource& p) {
  TransferAll(archive, p.name, p.vertex, p.fragment, p.vertex_constants, p.fragment_constants,
              p.samplers, p.targets);
}
template <class Archive>
void Transfer(Archive& archive, CompiledEffect::Pass& p) {
  TransferAll(archive, p.program, p.units, p.states);
}
template <class Archive>
void Transfer(Archive& archive, CompiledEffect& e) {
  TransferAll(archive, e.parameters, e.techniques, e.passes, e.constants);
}

std::shared_ptr<const CompiledEffect> ReadFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  const std::string bytes(std::istreambuf_iterator<char>(file), {});
  Reader reader{bytes};
  std::string digest(SHA256_DIGEST_LENGTH, 0);
  reader.Raw(digest.data(), digest.size());
  // A file that is missing gives no bytes and fails at the digest's 32.
  if (!reader.good || Digest(reader.bytes) != digest) return nullptr;
  auto effect = std::make_shared<CompiledEffect>();
  Transfer(reader, *effect);
  // Bytes left over mean that the file has another layout.
  return reader.good && reader.bytes.empty() ? effect : nullptr;
}

// Under another name first: another thread or program may be reading or writing the same one.
void WriteFile(const fs::path& path, CompiledEffect effect) {
  static std::atomic<int> number{0};
  Writer writer;
  // Transfer takes a reference that can change, as Reader shares it, hence the copy in effect.
  Transfer(writer, effect);
  std::error_code error;
  fs::create_directories(path.parent_path(), error);
  // In the same folder, so that the rename replaces the file in one step.
  const fs::path part = fs::path(path) +=
      "." + std::to_string(getpid()) + "." + std::to_string(++number);
  std::ofstream file(part, std::ios::binary);
  file << Digest(writer.bytes) << writer.bytes;
  // Closed before the check, as the last bytes may fail to be written only then.
  file.close();
  if (file) fs::rename(part, path, error);
  if (!file || error) fs::remove(part, error);
}

}  // namespace

std::shared_ptr<const CompiledEffect> LoadEffect(const std::string& name, std::string_view text,
                                                 const fs::path& folder, std::string& messages) {
  const std::string key = EffectCompilerVersion() + "\n" + name + "\n" + std::string(text);
  const fs::path path = folder / (ToHexadecimal(Digest(key)) + ".effect");
  if (!folder.empty())
    if (auto effect = ReadFile(path)) return effect;
  auto effect = CompileEffect(name, text, messages);
  // A failure isn't kept, so its messages come again at the next call; a file that is read adds
  // none.
  if (effect && !folder.empty()) WriteFile(path, *effect);
  return effect;
}

}  // namespace kiv::gpu
