#include "runtime/flags.h"

#include <fmt/format.h>
#include <toml++/toml.h>

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <map>
#include <optional>
#include <sstream>

#include "runtime/host/process.h"
#include "runtime/log.h"
#include "runtime/saved_files.h"
#include "runtime/version.h"

namespace kiv::cvar {
namespace {

namespace fs = std::filesystem;

enum class Source { kCommandLine, kEnvironment, kFile, kProgram };

struct Record {
  FlagEntry entry;
  // The text that the configuration file keeps while the value is for this run only.
  std::optional<std::string> kept;
};

// A value for a flag that hasn't been registered yet.
struct EarlyValue {
  std::string name, text;
  Source source;
};

struct Registry {
  std::mutex mutex;
  std::map<std::string, Record, std::less<>> flags;
  std::vector<EarlyValue> early_values;
};
Registry& GetRegistry() {
  static auto* const registry = new Registry;  // flags end with the program, in any order
  return *registry;
}

template <class T>
bool Parse(std::string_view text, T& value);

template <>
bool Parse(std::string_view text, bool& value) {
  if (text == "true" || text == "yes" || text == "1") return value = true;
  value = false;
  return text == "false" || text == "no" || text == "0";
}

template <>
bool Parse(std::string_view text, int& value) {
  const char* const end = text.data() + text.size();
  const auto [stop, error] = std::from_chars(text.data(), end, value);
  return error == std::errc() && stop == end;
}

template <>
bool Parse(std::string_view text, std::string& value) {
  value = text;
  return true;
}

std::string Format(bool value) { return value ? "true" : "false"; }
std::string Format(int value) { return std::to_string(value); }
std::string Format(const std::string& value) { return value; }

bool Change(std::string_view name, std::string_view text, Source source) {
  Registry& registry = GetRegistry();
  std::function<void()> changed;
  {
    std::scoped_lock lock(registry.mutex);
    const auto found = registry.flags.find(name);
    if (found == registry.flags.end()) {
      if (source == Source::kProgram)
        LogWarning("core", "There is no setting \"{}\"", name);
      else
        registry.early_values.emplace_back(std::string(name), std::string(text), source);
      return false;
    }
    auto& [entry, kept] = found->second;
    if (source == Source::kFile && entry.scope == Scope::kThisRun) {
      if (text != entry.default_text)
        LogWarning("core", "{} only counts on the command line: --{}={}", name, name, text);
      return false;
    }
    if (kept && source == Source::kEnvironment) return true;
    if (kept && source == Source::kFile) {
      kept = text;
      return true;
    }
    const std::string before = entry.format();
    if (!entry.parse(text)) {
      LogWarning("core", "The setting {} can't be \"{}\"; it stays \"{}\"", name, text, before);
      return false;
    }
    if (source == Source::kProgram)
      kept.reset();
    else if (source != Source::kFile && !kept)
      kept = before;
    if (entry.format() != before) changed = entry.changed;
  }
  if (changed) changed();
  return true;
}

std::string GetText(std::string_view name) {
  Registry& registry = GetRegistry();
  std::scoped_lock lock(registry.mutex);
  const auto found = registry.flags.find(name);
  return found == registry.flags.end() ? std::string() : found->second.entry.format();
}

// Truth values and whole numbers are written as such, everything else as a string.
std::string ToToml(const std::string& text) {
  int number;
  if (text == "true" || text == "false") return text;
  if (Parse(text, number) && std::to_string(number) == text) return text;
  std::ostringstream quoted;
  quoted << toml::value(text);
  return quoted.str();
}

std::string FromToml(const toml::node& node) {
  if (const auto text = node.value<std::string>()) return *text;
  if (const auto truth = node.value_exact<bool>()) return Format(*truth);
  if (const auto number = node.value_exact<int64_t>()) return std::to_string(*number);
  if (const auto number = node.value_exact<double>()) return fmt::format("{}", *number);
  return {};
}

// The first line with more nested tables than the parser can take, or 0.
int FindDeepLine(const std::string& text) {
  std::istringstream lines(text);
  int number = 1;
  for (std::string line; std::getline(lines, line); ++number)
    if (std::ranges::count(line, '.') > 100) return number;
  return 0;
}

// Tables are categories. They aren't nested.
void Apply(const toml::table& table) {
  for (const auto& [key, node] : table)
    if (!node.is_table()) Change(key.str(), FromToml(node), Source::kFile);
}

// What the file holds for flags that appear late, or that another version of the program has.
std::map<std::string, std::string> GetEarlyValuesOfFile() {
  Registry& registry = GetRegistry();
  std::scoped_lock lock(registry.mutex);
  std::map<std::string, std::string> values;
  for (const EarlyValue& value : registry.early_values) {
    const bool plain = std::ranges::all_of(
        value.name, [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; });
    if (value.source == Source::kFile && plain) values[value.name] = value.text;
  }
  return values;
}

std::string GetHelp(const std::string& program) {
  std::string text = fmt::format("Tavrin {}\nusage: {} [--NAME=VALUE ...]\n", kVersion, program);
  std::string category;
  for (const FlagInfo& flag : ListFlags()) {
    if (flag.category != category) text += fmt::format("\n{}\n", category = flag.category);
    text += fmt::format("  --{}={}\n      {}\n", flag.name, flag.default_text, flag.description);
  }
  return text;
}

}  // namespace

void RegisterFlag(FlagEntry entry) {
  Registry& registry = GetRegistry();
  const std::string name = entry.name;
  std::vector<EarlyValue> values;
  {
    std::scoped_lock lock(registry.mutex);
    registry.flags.insert_or_assign(name, Record{std::move(entry), {}});
    auto& all = registry.early_values;
    const auto own = std::ranges::stable_partition(
        all, [&](const EarlyValue& value) { return value.name != name; });
    values.assign(std::move_iterator(own.begin()), std::move_iterator(own.end()));
    all.erase(own.begin(), own.end());
  }
  for (const EarlyValue& value : values) Change(name, value.text, value.source);
}

void UnregisterFlag(std::string_view name) {
  Registry& registry = GetRegistry();
  std::scoped_lock lock(registry.mutex);
  const auto found = registry.flags.find(name);
  if (found != registry.flags.end()) registry.flags.erase(found);
}

template <class T>
T Query(std::string_view name) {
  T value{};
  return Parse(GetText(name), value) ? value : T{};
}
template bool Query(std::string_view);
template int Query(std::string_view);
template std::string Query(std::string_view);

bool SetFlagByName(std::string_view name, std::string_view text) {
  return Change(name, text, Source::kProgram);
}

bool SetKeptValue(std::string_view name, std::string_view text) {
  return Change(name, text, Source::kFile);
}

void Init(const std::vector<std::string>& arguments) {
  for (size_t i = 1; i < arguments.size(); ++i) {
    std::string_view argument = arguments[i];
    if (argument == "--help" || argument == "-h" || argument == "--version") {
      host::ShowText(argument == "--version" ? fmt::format("Tavrin {}\n", kVersion)
                                             : GetHelp(arguments[0]));
      std::exit(0);
    }
    if (!argument.starts_with("--")) {
      LogWarning("core", "\"{}\" isn't a setting; --help lists them", argument);
      continue;
    }
    argument.remove_prefix(2);
    const size_t equals = argument.find('=');
    const bool has_value = equals != argument.npos;
    Change(argument.substr(0, equals), has_value ? argument.substr(equals + 1) : "true",
           Source::kCommandLine);
  }
}

void ApplyEnvironment() {
  constexpr std::string_view kPrefix = "TAVRIN_";
  for (const std::string_view text : host::GetEnvironment()) {
    const size_t equals = text.find('=');
    if (!text.starts_with(kPrefix) || equals == text.npos) continue;
    std::string name(text.substr(kPrefix.size(), equals - kPrefix.size()));
    for (char& c : name) c = static_cast<char>(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
    Change(name, text.substr(equals + 1), Source::kEnvironment);
  }
}

void ReportUnknownFlags() {
  Registry& registry = GetRegistry();
  std::scoped_lock lock(registry.mutex);
  for (const EarlyValue& value : registry.early_values) {
    if (value.source != Source::kFile)
      LogWarning("core", "There is no setting \"{}\"; --help lists them", value.name);
  }
}

void LoadConfig(const fs::path& path) {
  std::error_code error;
  const std::string text = ReadSavedFile(path, error);
  const auto refuse = [&](int line, std::string_view problem) {
    SetAside(path, fmt::format("{}, line {}: {}. The default settings hold", path.string(), line,
                               problem));
  };
  if (const int line = FindDeepLine(text)) return refuse(line, "too many dots");
  try {
    const toml::table all = toml::parse(text);
    Apply(all);
    for (const auto& [category, node] : all)
      if (const auto* const table = node.as_table()) Apply(*table);
  } catch (const toml::parse_error& problem) {
    refuse(static_cast<int>(problem.source().begin.line), problem.description());
  }
}

bool SaveConfig(const fs::path& path) {
  if (path.empty()) return false;
  std::string text;
  for (const auto& [name, value] : GetEarlyValuesOfFile())
    text += fmt::format("{} = {}\n", name, ToToml(value));
  std::string category;
  for (const FlagInfo& flag : ListFlags()) {
    if (flag.scope == Scope::kThisRun) continue;
    if (flag.category != category)
      text += fmt::format("{}[{}]\n", text.empty() ? "" : "\n", category = flag.category);
    text += fmt::format("# {} ({})\n{} = {}\n", flag.description, ToToml(flag.default_text),
                        flag.name, ToToml(flag.kept_text));
  }
  const std::error_code error = WriteSavedFile(path, text);
  if (error)
    LogWarning("core", "Can't save the settings to {}: {}", path.string(), error.message());
  return !error;
}

std::vector<FlagInfo> ListFlags() {
  Registry& registry = GetRegistry();
  std::vector<FlagInfo> list;
  {
    std::scoped_lock lock(registry.mutex);
    for (const auto& [name, record] : registry.flags) {
      const FlagEntry& entry = record.entry;
      const std::string text = entry.format();
      list.push_back({name, entry.category, entry.description, entry.default_text, text,
                      record.kept.value_or(text), entry.scope});
    }
  }
  std::ranges::stable_sort(list, {}, &FlagInfo::category);
  return list;
}

template <class T>
Flag<T>::Flag(std::string name, std::string category, std::string description, T value,
              FlagOptions<T> options)
    : name_(std::move(name)), value_(value) {
  RegisterFlag({name_, std::move(category), std::move(description), Format(value),
                [this, accepts = std::move(options.accepts)](std::string_view text) {
                  T parsed{};
                  if (!Parse(text, parsed) || (accepts && !accepts(parsed))) return false;
                  value_ = parsed;
                  return true;
                },
                [this] { return Format(T(value_)); }, std::move(options.changed), options.scope});
}

template <class T>
void Flag<T>::Set(const T& value) {
  SetFlagByName(name_, Format(value));
}

template class Flag<bool>;
template class Flag<int>;
template class Flag<std::string>;

}  // namespace kiv::cvar
