#pragma once

#include <string>

#include "game/profile/stat_table.h"

namespace tests {

// All statistics that aren't 0, by their names.
std::string Describe(const tavrin::StatTable& statistics);

// Compares how a game went with its row in tests/data/known_games.txt, and prints the new row when
// it went another way.
void ExpectKnownGame(const std::string& name, const std::string& course);

}  // namespace tests
