#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tests {

// A value of the sample title's image.
struct TitleValue {
  uint32_t address;
  std::string name;
  bool is_function = false;  // one slot of a virtual table
  std::string bytes;
};

// Reads the table of values, one a line below the names of the columns. Throws when a line can't be
// understood or two values take the same place. Kinds:
//   str, wstr        a text, of 8 or 16 bits a unit; \n, \t and \\ stand for what they do in C++
//   str24            texts without blanks, in fields of 24 bytes (or any other size) each
//   u8, u32, s32, f32, f64, vec2 to vec4, mat4   numbers
//   vtable           functions, as slot=Name@address, in the meaning
//   code, none       no value: only the address is used, or the game fills it
std::vector<TitleValue> ReadTitleTable(const std::string& path);

// The image with these values.
std::string MakeTitleImage(const std::vector<TitleValue>& values);

}  // namespace tests
