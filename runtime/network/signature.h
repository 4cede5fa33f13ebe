#pragma once

#include <memory>
#include <string>
#include <string_view>

struct evp_pkey_st;

namespace kiv::net {

// A secret, which signs texts. Anyone with the public half can check who signed one.
class SigningKey {
 public:
  static constexpr size_t kPublicSize = 32, kSignatureSize = 64;

  // With the secret of another key it is the same one, else a new one.
  explicit SigningKey(std::string_view secret = {});

  std::string secret() const;
  const std::string& public_half() const { return public_half_; }
  std::string Sign(std::string_view text) const;

 private:
  const std::shared_ptr<evp_pkey_st> key_;
  std::string public_half_;
};

bool IsSigned(std::string_view text, std::string_view signature, std::string_view public_half);

}  // namespace kiv::net
