#include "runtime/host/process.h"

#include <windows.h>
// Needs the one above.
#include <shellapi.h>

#include <filesystem>
#include <string>

#include "runtime/host/host.h"

namespace kiv::host {
namespace {

std::string ToUtf8(const wchar_t* text) { return std::filesystem::path(text).string(); }

}  // namespace

// What main got has lost every letter that the system's old character set lacks.
std::vector<std::string> GetArguments(int, const char* const*) {
  int count;
  wchar_t** const arguments = CommandLineToArgvW(GetCommandLineW(), &count);
  std::vector<std::string> texts;
  for (int i = 0; i < count; ++i) texts.push_back(ToUtf8(arguments[i]));
  LocalFree(arguments);
  return texts;
}

std::vector<std::string> GetEnvironment() {
  wchar_t* const all = GetEnvironmentStringsW();
  std::vector<std::string> variables;
  for (const wchar_t* variable = all; *variable; variable += std::wcslen(variable) + 1)
    variables.push_back(ToUtf8(variable));
  FreeEnvironmentStringsW(all);
  return variables;
}

// A field of text can be a window of its own. Its lines end as they do in files of Windows.
void ShowText(const std::string& text) {
  const auto console = reinterpret_cast<Handle>(GetStdHandle(STD_OUTPUT_HANDLE));
  if (WriteFile(console, text.data(), text.size())) return;
  std::string lines;
  for (const char c : text) {
    if (c == '\n') lines += '\r';
    lines += c;
  }
  constexpr DWORD kStyle =
      WS_OVERLAPPEDWINDOW | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_READONLY;
  const HWND window =
      CreateWindowExW(0, L"EDIT", L"Tavrin", kStyle, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                      CW_USEDEFAULT, nullptr, nullptr, nullptr, nullptr);
  SendMessageW(window, WM_SETFONT, reinterpret_cast<WPARAM>(GetStockObject(DEFAULT_GUI_FONT)), 0);
  SetWindowTextW(window, std::filesystem::path(lines).c_str());  // what it holds, not its title
  for (MSG message; IsWindow(window) && GetMessageW(&message, nullptr, 0, 0) > 0;)
    DispatchMessageW(&message);
}

// A program is given one text, in which quotes hold an argument together and backslashes before a
// quote count twice.
void StartAgain(const std::vector<std::string>& arguments) {
  std::string line;
  for (const std::string& argument : arguments) {
    line += line.empty() ? "\"" : " \"";
    size_t backslashes = 0;
    for (const char c : argument) {
      if (c == '"') line.append(backslashes + 1, '\\');
      backslashes = c == '\\' ? backslashes + 1 : 0;
      line += c;
    }
    line.append(backslashes, '\\') += '"';
  }
  wchar_t program[kMaxPath];
  GetModuleFileNameW(program, kMaxPath);
  std::wstring text = std::filesystem::path(line);
  STARTUPINFOW start = {};
  start.cb = sizeof start;
  PROCESS_INFORMATION process;
  if (CreateProcessW(program, text.data(), nullptr, nullptr, false, 0, nullptr, nullptr, &start,
                     &process))
    ExitProcess(0);
}

void KeepFreedMemory() {}  // there is nothing to set

}  // namespace kiv::host
