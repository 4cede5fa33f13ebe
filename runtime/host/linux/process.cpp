#include "runtime/host/process.h"

#include <malloc.h>
#include <unistd.h>

#include <cstdio>

namespace kiv::host {

std::vector<std::string> GetArguments(int count, const char* const* arguments) {
  return {arguments, arguments + count};
}

std::vector<std::string> GetEnvironment() {
  std::vector<std::string> variables;
  for (char** variable = environ; *variable; ++variable) variables.emplace_back(*variable);
  return variables;
}

void ShowText(const std::string& text) { std::fputs(text.c_str(), stdout); }

void StartAgain(const std::vector<std::string>& arguments) {
  std::vector<char*> texts;
  for (const std::string& argument : arguments)
    texts.push_back(const_cast<char*>(argument.c_str()));
  texts.push_back(nullptr);
  execv("/proc/self/exe", texts.data());
}

void KeepFreedMemory() {
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  mallopt(M_TRIM_THRESHOLD, 256 << 20);
}

}  // namespace kiv::host
