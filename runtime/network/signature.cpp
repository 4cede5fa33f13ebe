#include "runtime/network/signature.h"

#include <openssl/evp.h>

#include "runtime/log.h"

namespace kiv::net {
namespace {

constexpr size_t kSecretSize = 32;

const unsigned char* ToBytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* ToBytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

}  // namespace

SigningKey::SigningKey(std::string_view secret)
    : key_(secret.size() == kSecretSize
               ? EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, ToBytes(secret),
                                              secret.size())
               : EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"),
           EVP_PKEY_free) {
  size_t size = kPublicSize;
  public_half_.resize(size);
  if (!key_ || EVP_PKEY_get_raw_public_key(key_.get(), ToBytes(public_half_), &size) != 1) {
    LogError("net", "Without a key to sign messages, no match accepts this player");
    public_half_.clear();
  }
}

std::string SigningKey::secret() const {
  size_t size = kSecretSize;
  std::string secret(size, '\0');
  if (!key_ || EVP_PKEY_get_raw_private_key(key_.get(), ToBytes(secret), &size) != 1) return {};
  return secret;
}

std::string SigningKey::Sign(std::string_view text) const {
  const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  std::string signature(kSignatureSize, '\0');
  size_t size = kSignatureSize;
  if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key_.get()) != 1 ||
      EVP_DigestSign(context.get(), ToBytes(signature), &size, ToBytes(text), text.size()) != 1)
    return {};
  return signature;
}

bool IsSigned(std::string_view text, std::string_view signature, std::string_view public_half) {
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, ToBytes(public_half),
                                  public_half.size()),
      EVP_PKEY_free);
  const Context context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
         EVP_DigestVerify(context.get(), ToBytes(signature), signature.size(), ToBytes(text),
                          text.size()) == 1;
}

}  // namespace kiv::net
