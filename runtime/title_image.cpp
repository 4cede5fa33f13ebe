#include "runtime/title_image.h"

#include <openssl/evp.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <fstream>
#include <memory>
#include <optional>
#include <stdexcept>
#include <vector>

#include "guest/table.h"
#include "runtime/flags.h"
#include "runtime/folders.h"
#include "runtime/lzx.h"

namespace kiv {
namespace {

using guest::kImage;
using guest::Packed;
using Bytes = std::span<const uint8_t>;

cvar::Flag<std::string> title_key{"title_key", "Files",
                                  "Key of an encrypted default.xex, as 32 hexadecimal digits", ""};

struct Header {
  char magic[4];
  Packed<uint32_t> flags;
  Packed<uint32_t> data_offset;
  Packed<uint32_t> unused_12;
  Packed<uint32_t> security_offset;
  Packed<uint32_t> field_count;  // fields follow
};

// A value, or the offset of a larger one.
struct Field {
  Packed<uint32_t> id;
  Packed<uint32_t> value;
};
constexpr uint32_t kFormatField = 0x3FF, kEntryPointField = 0x10100, kBaseField = 0x10201,
                   kExecutionField = 0x40006;

struct Security {
  Packed<uint32_t> size;
  Packed<uint32_t> image_size;
  uint8_t signature[256];
  Packed<uint32_t> unused_264[2];
  Packed<uint32_t> load_address;
  uint8_t unused_276[60];
  uint8_t session_key[16];  // encrypted with the title key
};
GUEST_OFFSET(Security, load_address, 272);
GUEST_OFFSET(Security, session_key, 336);

struct Execution {
  Packed<uint32_t> media_id, version, base_version, title_id;
};

// How the data is packed; the blocks of that kind follow.
struct Format {
  Packed<uint32_t> size;  // with the blocks
  Packed<uint16_t> encryption;
  Packed<uint16_t> compression;
};
enum Compression { kStored, kRuns, kLzx };

// Bytes of the image, then zeros that the file leaves out.
struct Run {
  Packed<uint32_t> data, zeros;
};

// A piece of the data. Its data begins with the description of the next piece. Then come 16-bit
// sizes, each followed by as many bytes of LZX data, up to a size of 0. The last piece describes an
// empty one.
struct Piece {
  Packed<uint32_t> size;
  uint8_t sha1[20];
};
struct LzxFormat {
  Packed<uint32_t> window;
  Piece first;
};

// An error, in words that the player reads after the file's name.
struct Failure : std::runtime_error {
  using std::runtime_error::runtime_error;
};
[[noreturn]] void FailDamaged(const char* how) {
  throw Failure(std::string("the file is damaged: ") + how);
}

constexpr char kWrongKey[] = "the key in the setting title_key doesn't fit, or the file is damaged";

Bytes Part(Bytes bytes, size_t offset, size_t size) {
  if (offset > bytes.size() || size > bytes.size() - offset) FailDamaged("it ends too early");
  return bytes.subspan(offset, size);
}

template <class T>
const T& At(Bytes bytes, size_t offset) {
  static_assert(alignof(T) == 1);
  return *reinterpret_cast<const T*>(Part(bytes, offset, sizeof(T)).data());
}

std::optional<uint32_t> FindField(Bytes file, uint32_t id) {
  const uint32_t count = At<Header>(file, 0).field_count;
  for (uint32_t i = 0; i < count; ++i) {
    const auto& field = At<Field>(file, sizeof(Header) + size_t{i} * sizeof(Field));
    if (field.id == id) return field.value;
  }
  return {};
}

// AES-128 in CBC mode, whole blocks, starting from zeros.
std::vector<uint8_t> Decrypt(Bytes data, const uint8_t* key) {
  const uint8_t start[16] = {};
  std::vector<uint8_t> plain(data.size() / 16 * 16);
  int size = 0;
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(
      EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
  if (!context || !EVP_DecryptInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, key, start) ||
      !EVP_CIPHER_CTX_set_padding(context.get(), 0) ||
      !EVP_DecryptUpdate(context.get(), plain.data(), &size, data.data(),
                         static_cast<int>(plain.size())))
    throw Failure("the system's cryptography doesn't offer AES");
  return plain;
}

std::vector<uint8_t> ParseKey(std::string_view text) {
  if (text.empty())
    throw Failure(
        "the file is encrypted. Put its key, 32 hexadecimal digits, into the setting title_key");
  std::vector<uint8_t> key(16);
  bool good = text.size() == 32;
  for (size_t i = 0; good && i < key.size(); ++i) {
    const char* const digits = text.data() + i * 2;
    good = std::from_chars(digits, digits + 2, key[i], 16).ptr == digits + 2;
  }
  if (!good) throw Failure("the setting title_key doesn't hold 32 hexadecimal digits");
  return key;
}

void UnpackRuns(Bytes runs, Bytes data, std::span<uint8_t> image) {
  size_t from = 0, to = 0;
  for (size_t i = 0; i + sizeof(Run) <= runs.size(); i += sizeof(Run)) {
    const auto& run = At<Run>(runs, i);
    const Bytes bytes = Part(data, from, run.data);
    if (size_t{run.data} + run.zeros > image.size() - to) FailDamaged("it holds too much data");
    std::copy(bytes.begin(), bytes.end(), image.begin() + to);
    from += run.data;
    to += size_t{run.data} + run.zeros;
  }
  if (to < image.size()) FailDamaged("a part of it is missing");
}

void UnpackPieces(Bytes format, Bytes data, bool encrypted, std::span<uint8_t> image) {
  std::vector<uint8_t> packed;
  const Piece* piece = &At<LzxFormat>(format, 0).first;
  while (piece->size) {
    const Bytes bytes = Part(data, 0, piece->size);
    data = data.subspan(bytes.size());
    uint8_t sha1[sizeof piece->sha1];
    if (!EVP_Digest(bytes.data(), bytes.size(), sha1, nullptr, EVP_sha1(), nullptr))
      throw Failure("the system's cryptography doesn't offer SHA-1");
    if (std::memcmp(sha1, piece->sha1, sizeof sha1)) {
      if (encrypted) throw Failure(kWrongKey);
      FailDamaged("a checksum differs");
    }
    piece = &At<Piece>(bytes, 0);
    size_t at = sizeof(Piece);
    while (const uint16_t size = At<Packed<uint16_t>>(bytes, at)) {
      const Bytes part = Part(bytes, at + 2, size);
      packed.insert(packed.end(), part.begin(), part.end());
      at += 2 + part.size();
    }
  }
  const LzxPart whole{packed, image.size()};
  if (!UnpackLzx({&whole, 1}, At<LzxFormat>(format, 0).window, image))
    FailDamaged("it can't be unpacked");
}

// Fails unless the file holds an image of this size for the title's place in memory.
const Security& CheckTitle(Bytes file, size_t image_size) {
  if (file.size() < sizeof(Header) || std::memcmp(file.data(), "XEX2", 4))
    throw Failure("the file is no executable of the console");
  const auto& security = At<Security>(file, At<Header>(file, 0).security_offset);
  if (security.image_size != image_size ||
      FindField(file, kBaseField).value_or(security.load_address) != kImage.start)
    throw Failure("the file belongs to another title");
  return security;
}

void Unpack(Bytes file, std::string_view key, std::span<uint8_t> image, TitleInfo& info) {
  const auto& security = CheckTitle(file, image.size());
  info.entry_point = FindField(file, kEntryPointField).value_or(0);
  if (const auto place = FindField(file, kExecutionField))
    info.title_id = At<Execution>(file, *place).title_id;

  Bytes data = file.subspan(std::min<size_t>(At<Header>(file, 0).data_offset, file.size()));
  Bytes blocks;
  int compression = kStored;
  bool encrypted = false;
  if (const auto place = FindField(file, kFormatField)) {
    const auto& format = At<Format>(file, *place);
    if (format.size < sizeof(Format)) FailDamaged("its format isn't given");
    blocks = Part(file, *place, format.size).subspan(sizeof(Format));
    compression = format.compression;
    encrypted = format.encryption != 0;
  }
  std::vector<uint8_t> plain;
  if (encrypted) {
    const auto session_key = Decrypt(security.session_key, ParseKey(key).data());
    data = plain = Decrypt(data, session_key.data());
  }
  switch (compression) {
    case kStored:
      std::ranges::copy(Part(data, 0, image.size()), image.begin());
      break;
    case kRuns:
      UnpackRuns(blocks, data, image);
      break;
    case kLzx:
      UnpackPieces(blocks, data, encrypted, image);
      break;
    default:
      throw Failure("the file is packed in a way that only updates use");
  }
  if (image[0] != 'M' || image[1] != 'Z') {
    if (encrypted) throw Failure(kWrongKey);
    FailDamaged("it holds no program");
  }
}

}  // namespace

bool IsTitleImage(Bytes file) {
  try {
    CheckTitle(file, kImage.size());
    return true;
  } catch (const Failure&) {
    return false;
  }
}

std::string UnpackTitleImage(Bytes file, std::string_view key, std::span<uint8_t> image,
                             TitleInfo* info) {
  TitleInfo unused;
  try {
    Unpack(file, key, image, info ? *info : unused);
    return {};
  } catch (const Failure& failure) {
    return failure.what();
  }
}

std::string LoadTitleImage(const std::string& path, TitleInfo* info) {
  std::ifstream stream(path, std::ios::binary | std::ios::ate);
  const auto size = static_cast<std::streamoff>(stream.tellg());
  if (!stream || size < 0) return path + ": the file can't be read";
  if (static_cast<size_t>(size) > 2 * kImage.size()) return path + ": the file is too large";
  std::vector<uint8_t> file(size);
  stream.seekg(0);
  if (!stream.read(reinterpret_cast<char*>(file.data()), size))
    return path + ": the file can't be read";
  const std::span<uint8_t> image(static_cast<uint8_t*>(guest::ToHost(kImage.start)), kImage.size());
  const std::string error = UnpackTitleImage(file, title_key.Get(), image, info);
  if (error.find("title_key") != error.npos)
    return path + ": " + error + ". The settings are in " + GetPaths().config_path.string();
  if (!error.empty()) return path + ": " + error;
  guest::VirtualTable::WriteAll();
  return {};
}

}  // namespace kiv
