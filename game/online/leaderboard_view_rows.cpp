#include "game/online/leaderboard_view_rows.h"

#include <cmath>
#include <mutex>

#include "game/data/game_config.h"
#include "game/engine/active_user.h"
#include "game/engine/display_size.h"
#include "game/online/stats_reader.h"
#include "game/render/language_font.h"
#include "game/scene/text_element.h"
#include "game/ui/layout.h"

// What a leaderboard looks like: a layout with its title and the names of the filters, and ten rows
// with a rank, a name and a score.
namespace tavrin {
namespace {

using Filter = LeaderboardView::Filter;

constexpr title::Text kLayout{0x820071F8};
constexpr title::Text kNoFriends{0x820070E8}, kNoOwnRank{0x820070D8};
constexpr title::Float kScrollThreshold{0x82001954};
constexpr int32_t kCursorRow = 5;  // where the cursor stays once the rows scroll
constexpr int32_t kFirstTab = 1;   // group of the layout

float GetTextSize() {
  return GetGameConfig()->stats_text_size / static_cast<float>(GetScreenHeight());
}

RefPtr<TextElement> AddText(LeaderboardView* view, Font* font) {
  const RefPtr<TextElement> text = new TextElement;
  if (!text) return nullptr;
  text->SetFont(font);
  text->align = TextAlign::kCentre;
  text->vertical_align = TextVerticalAlign::kMiddle;
  text->colour = GetGameConfig()->leader_text_color;
  text->size = GetTextSize();
  view->root->children.push_back(text);
  return text;
}

struct Row {
  TextElement *rank, *name, *score;

  void SetColour(const Colour& colour) const {
    for (TextElement* const text : {rank, name, score})
      if (text) text->colour = colour;
  }
  void SetTexts(const char* rank_text, const char* name_text, const char* score_text) const {
    if (rank) rank->SetText(rank_text);
    if (name) name->SetText(name_text);
    if (score) score->SetText(score_text);
  }
  // `number` counts from the first row.
  void Place(float number) const {
    const GameConfig* const config = GetGameConfig();
    const Float3 down{0, config->leader_row_spacing * number, 0};
    const auto place = [&](TextElement* text, Float2 top) {
      if (text) text->SetPosition(Float3{top.x, top.y, 0} - down);
    };
    place(rank, config->leader_rank_pos);
    place(name, config->leader_name_pos);
    place(score, config->leader_score_pos);
  }
};
Row GetRow(const LeaderboardView* view, int32_t i) {
  return {view->ranks[i].get(), view->names[i].get(), view->scores[i].get()};
}

Colour GetRowColour(const LeaderboardView* view, const console::StatsRow& stats, int32_t rank) {
  const GameConfig* const config = GetGameConfig();
  if (view->cursor == rank - 1 && stats.player != GetActiveUserXuid()) return {1, 1, 0, 1};
  Colour colour = stats.player == GetActiveUserXuid() ? config->leader_own_row_color
                                                      : config->leader_text_color;
  colour.a = 1;
  return colour;
}

// Returns how many of the rows show a player.
int32_t ShowRows(LeaderboardView* view) {
  const float part = view->scroll < kScrollThreshold ? 0 : view->scroll - std::trunc(view->scroll);
  const int32_t above = std::max(view->cursor - kCursorRow, 0);
  int32_t shown = 0;
  for (int32_t i = 0; i < LeaderboardView::kRows; ++i) {
    const Row row = GetRow(view, i);
    const int32_t rank = above + 1 + i;
    if (const LeaderboardRow* const found = GetShownRow(view, rank)) {
      row.SetTexts(found->rank.c_str(), found->stats->name, found->score.c_str());
      row.SetColour(GetRowColour(view, *found->stats, rank));
      ++shown;
    } else {
      row.SetTexts("", "", "");
      row.SetColour(kWhite);
    }
    row.Place(static_cast<float>(i) - part);
  }
  return shown;
}

bool HasOwnRank(const LeaderboardView* view) {
  const StatsReader* const reader = view->readers[view->shown_reader].get();
  return reader && reader->GetOwnRank() != 0;
}

const char* GetNotice(const LeaderboardView* view, bool has_rows) {
  if (view->filter == Filter::kFriends && !has_rows) return kNoFriends;
  if (view->filter == Filter::kAroundPlayer && !HasOwnRank(view)) return kNoOwnRank;
  return "";
}

}  // namespace

const LeaderboardRow* GetShownRow(const LeaderboardView* view, int32_t rank) {
  StatsReader* const reader = view->readers[view->shown_reader].get();
  if (!reader || (view->filter == Filter::kAroundPlayer && !HasOwnRank(view))) return nullptr;
  const uint32_t row = static_cast<uint32_t>(rank) - reader->first_rank;
  if (row >= reader->CountRows()) return nullptr;
  const LeaderboardRow* const found = reader->GetRow(rank);
  return found->stats && found->stats->rank != StatsReader::kNoRank ? found : nullptr;
}

void LeaderboardViewBuildDisplay(LeaderboardView* view) {
  view->root = new SceneNode;
  if (!view->root) return;
  view->layout = LoadLayout(kLayout);
  view->root->children.push_back(view->layout);
  const RefPtr<Font> font = GetFontForLanguage(GetGameConfig()->stats_font.c_str());
  view->notice = AddText(view, font.get());
  for (int32_t i = 0; i < LeaderboardView::kRows; ++i) {
    view->names[i] = AddText(view, font.get());
    view->scores[i] = AddText(view, font.get());
    view->ranks[i] = AddText(view, font.get());
    GetRow(view, i).Place(static_cast<float>(i));
  }
}

void LeaderboardViewRefreshDisplay(LeaderboardView* view) {
  std::scoped_lock guard(view->lock);
  const bool has_rows = ShowRows(view) > 0;
  const auto active = static_cast<int32_t>(Filter{view->filter});
  if (view->layout)
    for (int32_t i = 0; i < 3; ++i)
      view->layout->SetPictureTint(
          kFirstTab + i, i == active ? GetGameConfig()->leader_carousel.active_tint : kWhite);
  if (view->notice) view->notice->SetTextByKey(GetNotice(view, has_rows));
}

GUEST_FUNCTION(0x8210CFE8, LeaderboardViewRefreshDisplay);
GUEST_FUNCTION(0x8210DF58, LeaderboardViewBuildDisplay);

}  // namespace tavrin
