#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

#include "guest/scalar.h"

namespace console {

// Writes values one after the other, in the network's byte order.
class MessageWriter {
 public:
  static constexpr bool kReads = false;

  template <class T>
  void Carry(const T& value) {
    const auto bits = guest::Swapped<T>::Encode(value);
    data_.append(reinterpret_cast<const char*>(&bits), sizeof bits);
  }
  void Carry(const std::string& text) {
    Carry(static_cast<uint16_t>(text.size()));
    data_ += text;
  }
  const std::string& data() const { return data_; }

 private:
  std::string data_;
};

// Reads them again. Messages from outside may hold anything: once something is missing or too long,
// everything after it is empty and IsWhole returns false.
class MessageReader {
 public:
  static constexpr bool kReads = true;

  explicit MessageReader(std::string_view data) : data_(data) {}

  template <class T>
  void Carry(T& value) {
    typename guest::Swapped<T>::Bits bits{};
    const std::string_view bytes = Take(sizeof bits);
    if (!bytes.empty()) std::memcpy(&bits, bytes.data(), bytes.size());
    value = guest::Swapped<T>::Decode(bits);
  }
  void Carry(std::string& text) {
    uint16_t size = 0;
    Carry(size);
    text = Take(size);
  }
  template <class T>
  T Get() {
    T value{};
    Carry(value);
    return value;
  }
  void Fail() { whole_ = false; }
  // Whether everything was there, and nothing more.
  bool IsWhole() const { return whole_ && data_.empty(); }

 private:
  std::string_view Take(size_t size) {
    if (size > data_.size()) whole_ = false;
    if (!whole_) return {};
    const std::string_view bytes = data_.substr(0, size);
    data_.remove_prefix(size);
    return bytes;
  }

  std::string_view data_;
  bool whole_ = true;
};

// A list. One that has more elements than it may is broken.
template <class Message, class List, class Each>
void CarryList(Message& message, List& list, size_t most, Each each) {
  auto count = static_cast<uint8_t>(list.size());
  message.Carry(count);
  if constexpr (Message::kReads) {
    if (count > most) return message.Fail();
    list.resize(count);
  }
  for (auto& element : list) each(element);
}

}  // namespace console
