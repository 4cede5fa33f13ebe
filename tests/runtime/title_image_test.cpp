#include "runtime/title_image.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

#include <vector>

#include "tests/title/container.h"

namespace kiv {
namespace {

using tests::Container;

constexpr char kKey[] = "000102030405060708090A0b0c0d0e0f";

std::string MakeImage() {
  std::string image(guest::kImage.size(), '\0');
  image.replace(0, 2, "MZ");
  image.replace(0x1234, 12, "some strings");
  image.back() = '!';
  return image;
}

std::string Encrypt(std::string text, const char* key) {
  const unsigned char start[16] = {};
  text.resize((text.size() + 15) / 16 * 16);
  auto* const bytes = reinterpret_cast<unsigned char*>(text.data());
  EVP_CIPHER_CTX* const context = EVP_CIPHER_CTX_new();
  int size = 0;
  EVP_EncryptInit_ex(context, EVP_aes_128_cbc(), nullptr,
                     reinterpret_cast<const unsigned char*>(key), start);
  EVP_EncryptUpdate(context, bytes, &size, bytes, static_cast<int>(text.size()));
  EVP_CIPHER_CTX_free(context);
  return text;
}

Container Encrypted(Container container) {
  const char session_key[] = "of this one file";
  container.encryption = 1;
  container.session_key =
      Encrypt(session_key, "\x00\x01\x02\x03\x04\x05\x06\x07\x08\x09\x0A\x0B\x0C\x0D\x0E\x0F")
          .substr(0, 16);
  container.data = Encrypt(container.data, session_key);
  return container;
}

Container Stored(const std::string& image) {
  Container container;
  container.data = image;
  return container;
}

std::string Sha1(const std::string& bytes) {
  std::string sum(20, '\0');
  EVP_Digest(bytes.data(), bytes.size(), reinterpret_cast<unsigned char*>(sum.data()), nullptr,
             EVP_sha1(), nullptr);
  return sum;
}

// As a chain of pieces, of which each begins with size and checksum of the next.
Container PackLzx(const std::string& image) {
  const std::string packed = tests::StoredLzxBlock(image, true);
  constexpr size_t kPiece = 1'000'000, kPart = 32'000;
  std::string next(24, '\0');
  Container container;
  container.compression = 2;
  for (size_t at = packed.size() / kPiece * kPiece;; at -= kPiece) {
    std::string piece = next;
    for (size_t part = at; part < std::min(at + kPiece, packed.size()); part += kPart) {
      const std::string bytes = packed.substr(part, std::min(kPart, at + kPiece - part));
      tests::Append<uint16_t>(piece, bytes.size());
      piece += bytes;
    }
    piece.append(16 - piece.size() % 16 + 16, '\0');
    next.clear();
    tests::Append<uint32_t>(next, piece.size());
    next += Sha1(piece);
    container.data = piece + container.data;
    if (!at) break;
  }
  tests::Append<uint32_t>(container.blocks, 1 << 15);
  container.blocks += next;
  return container;
}

struct Result {
  std::string error, image;
  TitleInfo info;
};

Result Unpack(const std::string& file, std::string_view key = "") {
  Result result;
  result.image.resize(guest::kImage.size());
  result.error = UnpackTitleImage(
      {reinterpret_cast<const uint8_t*>(file.data()), file.size()}, key,
      {reinterpret_cast<uint8_t*>(result.image.data()), result.image.size()}, &result.info);
  return result;
}

TEST(TitleImage, IsReadInEachForm) {
  const std::string image = MakeImage();
  for (const Container& container : {Stored(image), tests::PackRuns(image), PackLzx(image)}) {
    const Result plain = Unpack(container.Write());
    EXPECT_EQ(plain.error, "");
    EXPECT_TRUE(plain.image == image);
    EXPECT_EQ(plain.info.title_id, 0x5A5A0001);
    EXPECT_EQ(plain.info.entry_point, 0x820E0000);

    const Result encrypted = Unpack(Encrypted(container).Write(), kKey);
    EXPECT_EQ(encrypted.error, "");
    EXPECT_TRUE(encrypted.image == image);
  }
}

TEST(TitleImage, SaysWhatIsWrong) {
  const Container good = tests::PackRuns(MakeImage());
  const std::string file = good.Write(), secret = Encrypted(good).Write();
  Container other = good, update = good, long_one = good, shifted = good, empty = good;
  Container chained = PackLzx(MakeImage());
  const std::string secret_chained = Encrypted(chained).Write();
  chained.data[5'000'000] ^= 1;
  other.image_size = 0x10000;
  update.compression = 3;
  long_one.blocks.append(8, '\x7F');
  --shifted.blocks[7];  // the lowest byte of the first stretch of zeros
  empty.data.assign(empty.data.size(), 'x');
  const struct {
    std::string file;
    const char *key, *error;
  } kCases[] = {
      {"", "", "no executable"},
      {"PK\3\4" + std::string(100, 'x'), "", "no executable"},
      {other.Write(), "", "another title"},
      {update.Write(), "", "only updates"},
      {long_one.Write(), "", "damaged"},
      {shifted.Write(), "", "damaged"},
      {empty.Write(), "", "damaged"},
      {chained.Write(), "", "checksum"},
      {secret_chained, "100102030405060708090A0b0c0d0e0f", "title_key doesn't fit"},
      {secret, "", "setting title_key"},
      {secret, "000102", "title_key doesn't hold 32"},
      {secret, "000102030405060708090A0b0c0d0e-1", "title_key doesn't hold 32"},
      {secret, "100102030405060708090A0b0c0d0e0f", "title_key doesn't fit"},
  };
  std::vector<uint8_t> image(guest::kImage.size());
  const auto error = [&](const std::string& file, const char* key) {
    return UnpackTitleImage({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, key,
                            image);
  };
  for (const auto& test : kCases) {
    const std::string text = error(test.file, test.key);
    EXPECT_NE(text.find(test.error), std::string::npos) << test.error << " in " << text;
  }
  for (size_t size = 0; size < file.size(); ++size) EXPECT_NE(error(file.substr(0, size), ""), "");
}

}  // namespace
}  // namespace kiv
