#pragma once

#include "game/core/cubic_path.h"
#include "game/data/theme_record.h"
#include "game/engine/tuning_value.h"
#include "game/render/context_names.h"

namespace tavrin {

struct Camera;
struct ChipPiles;
struct CurrentPlayState;
struct ItemList;
struct PlayBoard;
struct RenderContext;
struct ResourceNode;
struct ScreenBase;
struct ScreenPicture;
struct SoundGroup;

// What all screens with a board have in common around it.

// The context of the scenery, and the scene behind the results.
inline constexpr title::Text kPlayScene{0x82005B28}, kResultsList{0x82005FE8};

// For the virtual tables of these screens.
inline bool KeepsBoard(ScreenBase*) { return true; }
// Whether another such screen is still fading out. When it ends, it hides the scene that both
// share.
bool IsSceneInUse(const ScreenBase* screen);

// Find or create the contexts in which the scene is drawn: the theme's scenery, the curtain over
// everything, cards and markers, and results.
RefPtr<RenderContext> SetUpSceneContext(const RefPtr<Camera>& camera);
RefPtr<ScreenPicture> SetUpCurtain();
RefPtr<ScreenPicture> SetUpCurtain(const char* context, uint32_t priority);
RefPtr<RenderContext> SetUpBoardContexts();
RefPtr<RenderContext> SetUpResultsContext();

// Returns the scenery of a theme, and loads its music. Neither may be ready yet.
RefPtr<ItemList> LoadTheme(ThemeRecord* theme);

// Lets the cards of a board burst away while its game closes. Returns whether all have.
bool ClearBoard(PlayBoard* board, const CurrentPlayState& closing);

// The player's score as chips, where the theme places them.
RefPtr<ChipPiles> MakeScoreChips(RenderContext* markers, const ThemeRecord* theme);
void PlaceScoreChips(ChipPiles* chips, const ThemeRecord* theme);
// Hidden at first.
RefPtr<ResourceNode> MakeMarker(RenderContext* context, const char* model);

void SetCurtain(ScreenPicture* curtain, float opacity);
// Leaves the scene, as `progress` goes from 0 to 1: the curtain closes, and opens again on what
// follows. Returns whether the scene is already hidden.
bool MoveCurtain(ScreenPicture* curtain, float progress);

// Ends the music of a game that the player leaves. If the game is paused, its music stays paused
// too.
void EndMusicUnlessPaused(SoundGroup* music);

// The camera flies along two paths, one for itself and one for what it looks at, and comes to rest
// where the theme places it.
void BuildCameraPath(CubicPath* path, const Vector<Vector3>& points);
void FlyCamera(Camera* camera, const CubicPath& eye, const CubicPath& target,
               const ThemeRecord* theme, float progress);
void RestCamera(Camera* camera, const ThemeRecord* theme);

// The second light circles the scene.
void ApplyThemeLights(const ThemeRecord* theme);

}  // namespace tavrin
