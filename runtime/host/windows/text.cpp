#include <windows.h>
// Needs the one above.
#include <cwchar>

// std::filesystem asks mbrtowc what the bytes of a path mean. The C library of Windows doesn't know
// UTF-8, in which the program keeps all its texts, so the linker puts this function in its place.
// What isn't UTF-8 is taken byte by byte: no text fails to be a path. A letter beyond 16 bits comes
// in two halves, of which the state keeps the second.
extern "C" size_t __wrap_mbrtowc(wchar_t* to, const char* from, size_t size, mbstate_t* state) {
  if (!from || size == 0) return 0;
  wchar_t unused;
  if (!to) to = &unused;
  if (*state) {
    *to = static_cast<wchar_t>(*state);
    *state = 0;
    return 1;
  }
  for (int length = 1; length <= 4 && static_cast<size_t>(length) <= size; ++length) {
    wchar_t units[2];
    const int count = MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, from, length, units, 2);
    if (count == 0) continue;
    *to = units[0];
    if (count == 2) *state = units[1];
    return *to ? length - (count - 1) : 0;
  }
  *to = static_cast<unsigned char>(*from);
  return 1;
}
