#pragma once

#include "game/core/cubic_path.h"
#include "game/data/theme_record.h"
#include "game/engine/tuning_value.h"
#include "game/render/context_names.h"

namespace tavrin {

struct Camera;
struct ChipPiles;
struct RenderContext;
struct ResourceNode;
struct ScreenBase;
struct ScreenPicture;
struct SoundGroup;

// What all screens with a board show around it.

// For the tables of these screens.
inline bool KeepsBoard(ScreenBase*) { return true; }
// Whether another one still fades out: its end would hide what is shown now.
bool IsSceneInUse(const ScreenBase* screen);

// These make the passes in which the scene is drawn, or find them: the theme's scenery, the curtain
// over all of it, cards and markers, results.
RefPtr<RenderContext> SetUpSceneContext(const RefPtr<Camera>& camera);
RefPtr<ScreenPicture> SetUpCurtain();
RefPtr<ScreenPicture> SetUpCurtain(const char* context, uint32_t priority);
RefPtr<RenderContext> SetUpBoardContexts();
RefPtr<RenderContext> SetUpResultsContext();

// The player's score, where the theme wants it.
RefPtr<ChipPiles> MakeScoreChips(RenderContext* markers, const ThemeRecord* theme);
void PlaceScoreChips(ChipPiles* chips, const ThemeRecord* theme);
// Hidden at first.
RefPtr<ResourceNode> MakeMarker(RenderContext* context, const char* model);

void SetCurtain(ScreenPicture* curtain, float opacity);
// The way out of the scene: the curtain closes, and opens again on what follows. Answers whether
// the scene is behind it already.
bool MoveCurtain(ScreenPicture* curtain, float progress);

// The music of a game that is left ends. When the game is paused, it waits for the player, too.
void EndMusicUnlessPaused(SoundGroup* music);

// The camera flies along two paths, of its own and of what it looks at, and comes to rest where the
// theme wants it.
void BuildCameraPath(CubicPath* path, const Vector<Vector3>& points);
void FlyCamera(Camera* camera, const CubicPath& eye, const CubicPath& target,
               const ThemeRecord* theme, float progress);
void RestCamera(Camera* camera, const ThemeRecord* theme);

// The second one goes around the scene.
void ApplyThemeLights(const ThemeRecord* theme);

}  // namespace tavrin
