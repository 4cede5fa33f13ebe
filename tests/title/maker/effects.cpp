#include <algorithm>
#include <cstdio>
#include <deque>
#include <sstream>

#include "tests/title/maker/file.h"

namespace tests {
namespace {

// The effects of the game: what is seen and heard when it spawns one of these definitions.
constexpr struct {
  const char* name;
  const char* children;
} kEffects[] = {
    {"cursor_move", "emitters/cursor"},
    {"swap", "emitters/swap"},
    {"land", "emitters/land particles/dust"},
    {"item_land", "emitters/land"},
    {"junk_row", "emitters/log shake/log rumble/short"},
    {"crush_glow", "emitters/crush"},
    {"crush_end", "emitters/crush_end particles/dust"},
    {"card", "particles/sparks"},
    {"hand_three", "emitters/three particles/chips"},
    {"hand_four", "emitters/four particles/chips popup/hand_four_of_a_kind"},
    {"hand_full_house", "emitters/full_house particles/chips popup/hand_full_house"},
    {"hand_flush", "emitters/flush particles/chips popup/hand_flush"},
    {"hand_flush_6", "emitters/flush particles/chips popup/hand_flush"},
    {"hand_flush_7", "emitters/flush particles/chips popup/hand_flush"},
    {"hand_flush_8", "emitters/flush particles/chips popup/hand_flush"},
    {"hand_flush_9", "emitters/flush particles/chips popup/hand_flush"},
    {"hand_straight", "emitters/straight particles/chips popup/hand_straight"},
    {"hand_straight_flush",
     "emitters/straight_flush particles/chips popup/hand_straight_flush particles/stars shake/hand "
     "rumble/short"},
    {"hand_five",
     "emitters/straight_flush particles/chips popup/hand_five_of_a_kind particles/stars shake/hand "
     "rumble/short"},
    {"hands_2", "emitters/level"},
    {"hands_3", "emitters/goal_met particles/stars"},
    {"hands_4", "emitters/goal_met particles/stars"},
    {"hands_5", "emitters/goal_met particles/stars"},
    {"hands_6", "emitters/goal_met particles/stars"},
    {"link", "emitters/level"},
    {"link_card", "particles/sparks"},
    {"chain_burst", "particles/sparks"},
    {"deal_reveal", "emitters/swap"},
    {"crush_empty", "emitters/refused"},
    {"goal_start", "emitters/goal_start"},
    {"goal_hand", "particles/stars popup/goal_reached"},
    {"goal_met_clock", "emitters/goal_met"},
    {"goal_missed_clock", "emitters/refused"},
    {"raise", "emitters/level"},
    {"stage_record", "banner/record"},
    {"stage_clear", "emitters/goal_met particles/stars popup/well_done"},
    {"clear", "emitters/level particles/glow particles/sparks"},
    {"intro", "emitters/start"},
    {"slow", "emitters/menu"},
    {"slow_a", "emitters/menu"},
    {"slow_b", "emitters/menu"},
    {"slow_end", "emitters/back"},
    {"step_on", "emitters/cursor"},
    {"step_back", "emitters/cursor"},
    {"step_first", "emitters/back"},
    {"own_turn", "emitters/goal_start"},
    {"seven_own", "emitters/straight particles/stars"},
    {"seven_other", "emitters/log"},
    {"lead_taken", "emitters/level"},
    {"value_low", "emitters/refused"},
    {"match_won", "emitters/straight_flush particles/stars popup/match_won"},
    {"match_lost", "emitters/game_over popup/game_over"},
    {"replay_mark", "popup/replay"},
    {"bought", "emitters/goal_met particles/bought popup/shop_bought"},
    {"too_poor", "emitters/refused popup/shop_too_poor"},
    {"menu", "emitters/menu"},
    {"change", "emitters/swap"},
    {"choose", "emitters/choose"},
    {"back", "emitters/back"},
};

// The game starts a hand's effects before the field. The name stands above the points, which start
// in the middle of the hand.
constexpr char kHandPlace[] = " offset = (0 0 -0.3)", kHandNamePlace[] = " offset = (0 0.115 -0.3)";

// In the middle of the goal's panel, whose cards have gone.
constexpr char kGoalWordPlace[] = " offset = (0.089 -0.002 -0.1)";

// Of the shop.
constexpr char kBelowShelf[] = " offset = (0 -0.3 0)";

// The notes of a chain go on where those of its hand end.
constexpr char kAfterHand[] = " delay = 0.18";

std::string MakeEffect(const char* names) {
  std::string text = "children = {\n";
  std::istringstream children(names);
  int index = 0;
  for (std::string child; children >> child; ++index)
    text += "  " + std::to_string(index) + " = { definition = \"data/" + child + ".def\"" +
            (child.starts_with("popup/hand_")      ? kHandNamePlace
             : child.starts_with("popup/goal")     ? kGoalWordPlace
             : child == "particles/chips"          ? kHandPlace
             : child.starts_with("popup/shop")     ? kBelowShelf
             : child.starts_with("emitters/chain") ? kAfterHand
                                                   : "") +
            " }\n";
  return text + "}\n";
}

// Names of hands and chains are drawn with the cursor, so that nothing on the field covers them.
constexpr char kNameFields[] =
    "lifetime = 1.2\ncontexts = { 0 = \"CursorMarks\" }\npopup_font = \"data/fonts/popup.fnt\"\n"
    "start_colour = (0.97 0.94 0.88 4)\nfinal_colour = (0.97 0.94 0.88 0)\n";  // fades late

// The higher the chain, the larger its name.
std::string MakeChainName(int level) {
  const double size = std::min(1.3, 0.8 + 0.08 * (level - 2));
  char text[100];
  std::snprintf(text, sizeof text,
                "popup_text = \"chain_%d\"\nstart_size = %.2f\nend_size = %.2f\n", level, size,
                size * 1.1);
  return kNameFields + std::string(text);
}

// Names for the rarer hands, so that a player knows what has paid. Three of a rank need none.
constexpr const char* kNamedHands[] = {"four_of_a_kind", "five_of_a_kind", "full_house",
                                       "flush",          "straight",       "straight_flush"};

std::string MakeHandName(const std::string& hand) {
  return kNameFields + ("popup_text = \"" + hand + "\"\nstart_size = 0.64\nend_size = 0.64\n");
}

TITLE_FILE("data/popup/goal_reached.def",
           kNameFields + std::string("popup_text = \"goal_reached\"\nvertical_align = 1\n"
                                     "start_size = 1.1\nend_size = 1.2\n"));

// A card that goes leaves its rank behind, which rises as light.
constexpr struct {
  const char *name, *text;
} kRanks[] = {{"ten", "10"}, {"jack", "J"}, {"queen", "Q"}, {"king", "K"}, {"ace", "A"}};

std::string MakeCardEffect(const std::string& rank) {
  return "children = {\n  0 = { definition = \"data/popup/rank_" + rank +
         ".def\" cone_axis = (0 1 0) speed_min = 0.09 speed_max = 0.09 }\n"
         "  1 = { definition = \"data/particles/glow.def\" }\n"
         "  2 = { definition = \"data/particles/sparks.def\" }\n}\n";
}
std::string MakeRankOfLight(const std::string& text) {
  return "lifetime = 0.5\npopup_font = \"data/fonts/title.fnt\"\npopup_text = \"" + text +
         "\"\nstart_size = 1\nend_size = 1.05\nhorizontal_align = 2\nvertical_align = 1\n"
         "start_colour = (1 0.99 0.94 1)\nfinal_colour = (1 0.99 0.94 0)\n";
}

// When a recording begins, in the middle of the picture.
TITLE_FILE("data/popup/replay.def", R"(lifetime = 3
unit_scale = yes
popup_font = "data/fonts/popup.fnt"
popup_text = "replay"
start_size = 1.4
end_size = 1.5
vertical_align = 1
start_colour = (0.97 0.94 0.88 4)
final_colour = (0.97 0.94 0.88 0)
)");

std::string MakeOutcome(const std::string& text) {
  return "lifetime = 3\npopup_font = \"data/fonts/popup.fnt\"\npopup_text = \"" + text +
         "\"\nstart_size = 1.3\nend_size = 1.45\nhorizontal_align = 2\nvertical_align = 1\n"
         "start_colour = (0.97 0.94 0.88 1)\nfinal_colour = (0.97 0.94 0.88 0.6)\n";
}

// Over the field, once its cards are gone.
TITLE_FILE("data/objects/game_over.def",
           "lifetime = 4\nchildren = {\n  0 = { definition = \"data/emitters/game_over.def\" }\n"
           "  1 = { definition = \"data/popup/game_over.def\" delay = 0.8 }\n}\n");
TITLE_FILE("data/popup/game_over.def", MakeOutcome("game_over"));
// When the others are out of a match.
TITLE_FILE("data/popup/match_won.def", MakeOutcome("winner"));

// When a puzzle is solved.
TITLE_FILE("data/popup/well_done.def",
           "lifetime = 2\npopup_font = \"data/fonts/popup.fnt\"\npopup_text = \"well_done\"\n"
           "start_size = 1.2\nend_size = 1.3\nhorizontal_align = 2\nvertical_align = 1\n"
           "start_colour = (0.97 0.94 0.88 4)\nfinal_colour = (0.97 0.94 0.88 0)\n");

// Two players have their boards side by side, so each has a place of their own.
TITLE_FILE("data/popup/chain.def",
           kNameFields + std::string("popup_text = \"chain\"\nstart_size = 1\nend_size = 1\n"));
std::string MakeChainCue(const std::string& x) {
  return "children = { 0 = { definition = \"data/popup/chain.def\" offset = (" + x +
         " 0.25 0.1) } }\n";
}
TITLE_FILE("data/objects/chain_cue_a.def", MakeChainCue("-0.525"));
TITLE_FILE("data/objects/chain_cue_b.def", MakeChainCue("0.525"));

// In the shop, below the shelf.
std::string MakeShopWord(const std::string& text) {
  return "lifetime = 1.8\ncontexts = { 0 = \"FrontEndTop\" }\n"
         "popup_font = \"data/fonts/popup.fnt\"\npopup_text = \"" +
         text +
         "\"\nstart_size = 1.2\nend_size = 1.2\nhorizontal_align = 2\nvertical_align = 1\n"
         "start_colour = (0.97 0.94 0.88 4)\nfinal_colour = (0.97 0.94 0.88 0)\n";
}
TITLE_FILE("data/popup/shop_bought.def", MakeShopWord("bought"));
TITLE_FILE("data/popup/shop_too_poor.def", MakeShopWord("too_poor"));

const std::deque<TitleFile> kFiles = [] {
  std::deque<TitleFile> files;
  for (const auto& effect : kEffects)
    files.emplace_back(std::string("data/objects/") + effect.name + ".def",
                       [&effect] { return MakeEffect(effect.children); });
  for (const auto& rank : kRanks) {
    const std::string name = rank.name;
    files.emplace_back("data/objects/card_" + name + ".def",
                       [name] { return MakeCardEffect(name); });
    files.emplace_back("data/popup/rank_" + name + ".def",
                       [&rank] { return MakeRankOfLight(rank.text); });
  }
  for (const std::string hand : kNamedHands)
    files.emplace_back("data/popup/hand_" + hand + ".def", [hand] { return MakeHandName(hand); });
  for (int level = 2; level <= 21; ++level) {
    const std::string name = (level < 10 ? "chain_0" : "chain_") + std::to_string(level);
    // Themes say where the name stands. Fireflies rise from the hands of long chains.
    files.emplace_back("data/objects/chain_name_" + name.substr(6) + ".def",
                       [name] { return MakeEffect(("popup/" + name).c_str()); });
    files.emplace_back("data/objects/" + name + ".def", [level] {
      const std::string sound = "emitters/chain_" + std::to_string(std::min(level, 6));
      return MakeEffect((sound + (level >= 4 ? " particles/stars" : "")).c_str());
    });
    files.emplace_back("data/popup/" + name + ".def", [level] { return MakeChainName(level); });
  }
  return files;
}();

}  // namespace
}  // namespace tests
