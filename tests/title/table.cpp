#include "tests/title/table.h"

#include <algorithm>
#include <fstream>
#include <regex>
#include <sstream>
#include <stdexcept>

#include "tests/title/container.h"

namespace tests {
namespace {

std::vector<std::string> Split(const std::string& line, char at) {
  std::vector<std::string> parts;
  std::istringstream stream(line);
  for (std::string part; std::getline(stream, part, at);) parts.push_back(part);
  return parts;
}

std::string Unescape(const std::string& text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '\\') {
      result += text[i];
      continue;
    }
    const char escape = ++i < text.size() ? text[i] : 0;
    if (escape != 'n' && escape != 't' && escape != '\\') throw std::runtime_error("bad escape");
    result += escape == 'n' ? '\n' : escape == 't' ? '\t' : '\\';
  }
  return result;
}

std::string Encode(const std::string& kind, const std::string& value) {
  std::string bytes;
  if (kind == "str") return Unescape(value) + '\0';
  if (kind == "wstr") {
    for (const unsigned char unit : Unescape(value) + '\0') Append<uint16_t>(bytes, unit);
    return bytes;
  }
  for (const std::string& item : Split(value, ' ')) {
    if (kind.starts_with("str")) {
      const size_t size = std::stoul(kind.substr(3));
      if (item.size() >= size) throw std::runtime_error(item + " is too long");
      bytes += item + std::string(size - item.size(), '\0');
    } else if (kind == "u8") {
      bytes += static_cast<char>(std::stoul(item));
    } else if (kind == "u32" || kind == "s32") {
      Append(bytes, static_cast<uint32_t>(std::stoll(item, nullptr, 0)));
    } else if (kind == "f64") {
      Append(bytes, std::stod(item));
    } else if (kind == "f32" || kind.starts_with("vec") || kind.starts_with("mat")) {
      Append(bytes, std::stof(item));
    } else {
      throw std::runtime_error("unknown kind " + kind);
    }
  }
  if (bytes.empty()) throw std::runtime_error("no value");
  return bytes;
}

void ReadLine(const std::string& line, std::vector<TitleValue>& values) {
  const auto fields = Split(line, '\t');
  if (fields.size() != 5) throw std::runtime_error("not five fields");
  const auto address = static_cast<uint32_t>(std::stoul(fields[0], nullptr, 16));
  const std::string &kind = fields[1], &name = fields[3], &meaning = fields[4];
  if (kind == "vtable") {
    static const std::regex pattern(R"((\d+)=(\w+)@(0x[0-9A-F]{8}))");
    for (std::sregex_iterator slot(meaning.begin(), meaning.end(), pattern), end; slot != end;
         ++slot) {
      TitleValue value{
          address + 4 * static_cast<uint32_t>(std::stoul((*slot)[1])), (*slot)[2], true, {}};
      Append(value.bytes, static_cast<uint32_t>(std::stoul((*slot)[3], nullptr, 16)));
      values.push_back(value);
    }
  } else if (kind != "none" && kind != "code") {
    values.push_back({address, name, false, Encode(kind, fields[2])});
  }
}

}  // namespace

std::vector<TitleValue> ReadTitleTable(const std::string& path) {
  std::ifstream stream(path);
  if (!stream) throw std::runtime_error("can't read " + path);
  std::vector<TitleValue> values;
  int number = 0;
  for (std::string line; std::getline(stream, line);) {
    if (++number == 1) continue;  // the names of the columns
    try {
      ReadLine(line, values);
    } catch (const std::exception& error) {
      throw std::runtime_error(path + ":" + std::to_string(number) + ": " + error.what());
    }
  }
  std::ranges::sort(values, {}, &TitleValue::address);
  for (size_t i = 0; i < values.size(); ++i) {
    const TitleValue& value = values[i];
    const size_t end = value.address + value.bytes.size();
    if (value.address < guest::kImage.start || end > guest::kImage.end)
      throw std::runtime_error(path + ": " + value.name + " lies outside the image");
    if (i + 1 < values.size() && end > values[i + 1].address)
      throw std::runtime_error(path + ": " + value.name + " and " + values[i + 1].name +
                               " overlap");
  }
  return values;
}

std::string MakeTitleImage(const std::vector<TitleValue>& values) {
  std::string image(guest::kImage.size(), '\0');
  image.replace(0, 2, "MZ");  // every program begins so
  for (const TitleValue& value : values)
    image.replace(value.address - guest::kImage.start, value.bytes.size(), value.bytes);
  return image;
}

}  // namespace tests
