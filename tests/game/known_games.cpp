#include "tests/game/known_games.h"

#include <gtest/gtest.h>

#include <sstream>

#include "tests/title/title.h"

namespace tests {

using namespace tavrin;

std::string Describe(const StatTable& statistics) {
  std::string text;
  for (uint32_t i = 0; i < StatTable::kCount; ++i) {
    if (statistics.counters[i] == 0u) continue;
    const std::string key = StatLabelKey(i);  // stat_score
    text += (text.empty() ? "" : ", ") + key.substr(key.find('_') + 1) + " " +
            std::to_string(statistics.counters[i]);
  }
  return text;
}

void ExpectKnownGame(const std::string& name, const std::string& course) {
  const std::string start = "game " + name + ": ", row = start + course;
  std::istringstream table(ReadData("known_games.txt"));
  std::string known;
  while (std::getline(table, known) && !known.starts_with(start)) {
  }
  EXPECT_EQ(known, row) << "its row in tests/data/known_games.txt, if that is as it should be:\n"
                        << row;
}

}  // namespace tests
