#pragma once

#include <filesystem>
#include <string>

// What the system knows about the person who uses the program. Empty where it knows nothing.
namespace kiv::host {

std::string GetLoginName();
std::string GetLocale();                // as in de_DE
std::filesystem::path GetDataFolder();  // where the user's programs keep their data
std::string GetMachineId();             // another one on each machine

}  // namespace kiv::host
