#include "game/screens/sound_test_screen.h"

#include <algorithm>
#include <cstring>

#include "game/data/settings_object.h"
#include "game/engine/active_user.h"
#include "game/engine/display_size.h"
#include "game/engine/file_index.h"
#include "game/engine/hot_reload.h"
#include "game/engine/path_buffer.h"
#include "game/engine/resource_cache.h"
#include "game/engine/screen_registry.h"
#include "game/engine/timer_table.h"
#include "game/frontend/developer_keys.h"
#include "game/frontend/screen_manager.h"
#include "game/input/pad_state.h"
#include "game/render/context_names.h"
#include "game/render/font.h"
#include "game/render/render_context.h"
#include "game/scene/text_element.h"
#include "game/sound/sound_group.h"
#include "game/sound/sound_object.h"
#include "game/sound/sound_system.h"
#include "game/sound/wave_resource.h"

namespace tavrin {
namespace {

using Screen = SoundTestScreen;

constexpr title::Text kGroupFolder{0x820298C0}, kWaveFolder{0x820298A0};
constexpr int32_t kFolderDepth = 5;

constexpr title::Float kRowX{0x8202989C}, kRowStep{0x82029898};
constexpr title::Float kSelectedSize{0x8201148C}, kRowSize{0x8200C930};  // in pixels
constexpr title::Float kSelectedTint{0x82008B30};

// Resources are named by their path without the device.
const char* WithoutDevice(const char* path) {
  const char* const colon = std::strchr(path, ':');
  return colon && colon[1] ? colon + 2 : path;
}

template <class T>
void LoadAll(Vector<PathBuffer>* files, Vector<RefPtr<T>>* list) {
  SortPaths(files);
  list->clear();
  for (const PathBuffer& file : *files)
    list->push_back(GetOrLoadResource<T>(WithoutDevice(file.c_str())));
}

void MakeRows(Screen* screen) {
  const auto context = FindResource<RenderContext>(kFlatContext);
  const auto font = FindResource<Font>(GetSettings()->default_font.c_str());
  for (uint32_t i = 0; i < Screen::kRows; ++i) {
    screen->rows[i] = new TextElement;
    TextElement* const row = screen->rows[i].get();
    if (!row) continue;
    row->SetPosition({kRowX, 1 - static_cast<float>(i + 1) * kRowStep, 0});
    row->SetFont(font.get());
    row->align = TextAlign::kCentre;
    row->vertical_align = TextVerticalAlign::kMiddle;
    row->size = screen->row_size;
    if (context) context->AddDrawable(row);
  }
}

void SoundTestScreenEnter(Screen* screen) {
  SoundStopAllGroups();
  OnScreenEntered(screen);
  Vector<PathBuffer> files;
  ListFilesInDirectory(kGroupFolder, &files, true);
  LoadAll(&files, &screen->groups);
  files.clear();
  ListFilesRecursive(kWaveFolder, &files, kFolderDepth);
  LoadAll(&files, &screen->waves);
  MakeRows(screen);
  PollResourceFiles();
}

void StopSound(Screen* screen) {
  if (screen->sound) screen->sound->Stop();
  screen->sound.Reset();
}

// The next page is already playing its own music, which may be the very group that was chosen here.
void StopGroup(Screen* screen) {
  const RefPtr<ScreenBase> shown = GetShownScreen();
  if (screen->group && !(shown && shown->sound_group == screen->group)) screen->group->Stop(0);
  screen->group.Reset();
}

void SoundTestScreenLeave(Screen* screen) {
  ScreenBaseOnLeave(screen);
  StopSound(screen);
  StopGroup(screen);
  for (auto& row : screen->rows) row.Reset();
  screen->groups.clear();
  screen->waves.clear();
}

uint32_t CountRows(const Screen* screen) {
  return screen->shows_waves ? screen->waves.size() : screen->groups.size();
}

void SoundTestPlaySelected(Screen* screen) {
  if (screen->selected >= CountRows(screen)) return;
  if (screen->shows_waves) {
    const auto& wave = screen->waves[screen->selected];
    if (!wave) return;
    StopSound(screen);
    screen->sound = SoundPlay(wave, 0);
  } else {
    if (screen->group) screen->group->Stop(0);
    screen->group = screen->groups[screen->selected];
    if (screen->group) screen->group->Start();
  }
}

// Up and down move along the list, left and right switch to the other one.
void Move(Screen* screen, const PadState& pad) {
  const double now = TimerGetTime(), last = screen->move_time;
  if (last != Screen::kNever && (now - last) / TimerGetScale() <= GetSettings()->repeat_delay)
    return;
  const auto [x, y] = pad.GetPush();
  const uint32_t count = CountRows(screen);
  if (Pushed(y)) {
    const uint32_t selected = screen->selected;
    if (y > 0)
      screen->selected = selected ? selected - 1 : std::max(count, 1u) - 1;
    else
      screen->selected = selected + 1 < count ? selected + 1 : 0;
    screen->move_time = now;
  }
  if (Pushed(x)) {
    screen->shows_waves = !screen->shows_waves;
    screen->selected = screen->first_row = 0u;
    screen->move_time = now;
  }
}

void SoundTestHandleInput(Screen* screen) {
  for (uint32_t user = 0; user < kUserCount; ++user) {
    const PadState& pad = *GetPadState(user);
    Move(screen, pad);
    if (pad.Pressed(kPadY)) ShowScreenByName(kStartScreen);
    if (pad.Accepts()) SoundTestPlaySelected(screen);
    if (pad.Refuses()) {
      StopSound(screen);
      SoundStopAllGroups();
    }
    if (pad.Pressed(kPadX)) PollResourceFiles();
    // Scrolls so that the chosen row stays in sight.
    const uint32_t selected = screen->selected, last = Screen::kRows - 1;
    screen->first_row =
        std::clamp<uint32_t>(screen->first_row, selected - std::min(selected, last), selected);
  }
}

template <class T>
void ShowRows(Screen* screen, const Vector<RefPtr<T>>& list) {
  for (uint32_t i = 0; i < Screen::kRows; ++i) {
    TextElement* const row = screen->rows[i].get();
    if (!row) continue;
    const uint32_t index = screen->first_row + i;
    const bool is_selected = index == screen->selected;
    row->SetText(index < list.size() && list[index] ? list[index]->name() : "");
    row->colour = is_selected ? Colour{kSelectedTint, 1, kSelectedTint, 1} : kWhite;
    row->size = is_selected ? screen->selected_size : screen->row_size;
    row->visible = screen->active;  // the next page is there before this one has faded out
  }
}
void SoundTestShowGroupRows(Screen* screen) { ShowRows(screen, screen->groups); }
void SoundTestShowWaveRows(Screen* screen) { ShowRows(screen, screen->waves); }

void SoundTestScreenUpdate(Screen* screen, uint32_t frame) {
  ScreenBaseUpdate(screen, frame);
  if (screen->IsActive()) SoundTestHandleInput(screen);
  screen->shows_waves ? SoundTestShowWaveRows(screen) : SoundTestShowGroupRows(screen);
}

void SoundTestScreenOnKey(Screen*, uint32_t key, uint32_t flags) { DebugKeyHandler(key, flags); }

}  // namespace

SoundTestScreen::SoundTestScreen()
    : selected_size(kSelectedSize / static_cast<float>(GetScreenHeight())),
      row_size(kRowSize / static_cast<float>(GetScreenHeight())) {}
SoundTestScreen::~SoundTestScreen() = default;

GUEST_ALIAS(0x821DDF60, SoundTestScreenCreate, Create<SoundTestScreen>);
GUEST_ALIAS(0x821DD900, SoundTestScreenConstruct, guest::Construct<SoundTestScreen>);
GUEST_ALIAS(0x821DDB10, SoundTestScreenDestruct, guest::Destruct<SoundTestScreen>);
GUEST_ALIAS(0x821DDFF8, SoundTestScreenDelete, guest::Delete<SoundTestScreen>);
GUEST_ALIAS(0x821DDB00, SoundTestScreenDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821DE050, SoundBrowserScreenEnter, SoundTestScreenEnter);
GUEST_FUNCTION(0x821DDC90, SoundTestScreenLeave);
GUEST_FUNCTION(0x821DD628, SoundTestScreenUpdate);
GUEST_FUNCTION(0x821DD340, SoundTestHandleInput);
GUEST_FUNCTION(0x821DD178, SoundTestPlaySelected);
GUEST_FUNCTION(0x821DCE40, SoundTestShowGroupRows);
GUEST_FUNCTION(0x821DCFD8, SoundTestShowWaveRows);
GUEST_ALIAS(0x821DD6A0, DebugKeyHandler, SoundTestScreenOnKey);
GUEST_TABLE(SoundTestScreen, 0x820296C0, {kUpdate, Fn<SoundTestScreenUpdate>},
            {kOnEnter, Fn<SoundTestScreenEnter>}, {kOnLeave, Fn<SoundTestScreenLeave>},
            {kOnKey, Fn<SoundTestScreenOnKey>});

}  // namespace tavrin
