#include "game/core/vector_routines.h"
#include "game/data/key_value_fields.h"
#include "game/engine/resource_cache.h"
#include "game/scene/definition.h"
#include "game/scene/game_object.h"
#include "game/screens/play/tutorial_screen.h"
#include "game/ui/display_panel.h"

// Reads the files of lessons: lesson = { 0 = { prompt_list = ... } 1 = ... }.
namespace tavrin {
namespace {

constexpr title::Text kLesson{0x82016628};

constexpr KeyField<TutorialStep> kFields[] = {
    {0x82015DC0, Field<&TutorialStep::prompt_list>},
    {0x82015DA8, Field<&TutorialStep::voice_definition>},
    {0x82015D98, Field<&TutorialStep::marker_cell>},
    {0x82015D84, Field<&TutorialStep::left_stick>},
    {0x82015D70, Field<&TutorialStep::right_stick>},
    {0x82015D5C, Field<&TutorialStep::button_a>},
    {0x82015D4C, Field<&TutorialStep::slow_motion>},
    {0x82015D38, Field<&TutorialStep::raise_rows>},
    {0x82015D24, Field<&TutorialStep::direction_pad>},
    {0x82015D10, Field<&TutorialStep::side_buttons>},
    {0x82015D00, Field<&TutorialStep::condition>},
    {0x82015CEC, Field<&TutorialStep::stack_height>},
    {0x82015CE0, Field<&TutorialStep::board>},
};

// If a file has several lessons, the last one counts.
void ParseTutorialLessonFile(KeyValueFile* file, TutorialLesson* lesson) {
  while (!file->at_end && ReadValue(file, kLesson, lesson)) {
  }
  ReportRest(file);
}

// For the function table.
TutorialStep* TutorialStepCopy(void* storage, const TutorialStep* from) {
  return ::new (storage) TutorialStep(*from);
}
void TutorialStepAssign(TutorialStep* to, const TutorialStep* from) { *to = *from; }

}  // namespace

bool TutorialStep::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kFields);
}

void LoadTutorialLesson(TutorialLesson* lesson, const char* path) {
  KeyValueFile file(path);
  ParseTutorialLessonFile(&file, lesson);
  for (TutorialStep& step : *lesson) {
    step.panel = GetOrLoadResource<DisplayPanel>(step.prompt_list.c_str());
    step.voice = FindDefinition(step.voice_definition.c_str());
  }
}

GUEST_FUNCTION(0x8216B1A8, LoadTutorialLesson);
GUEST_FUNCTION(0x8216AF28, ParseTutorialLessonFile);
GUEST_ALIAS(0x8216AB90, ReadTutorialLessonBlock, ReadValue<TutorialLesson>);
GUEST_ALIAS(0x821665D0, ReadTutorialStep, ReadValue<TutorialStep>);
GUEST_ALIAS(0x82166388, ReadTutorialStepFields, TutorialStep::ReadFields);
GUEST_ALIAS(0x82166A00, TutorialStepInit, guest::Construct<TutorialStep>);
GUEST_ALIAS(0x82166710, TutorialStepDestroy, guest::Destruct<TutorialStep>);
GUEST_FUNCTION(0x821667D0, TutorialStepCopy);
GUEST_FUNCTION(0x82166918, TutorialStepAssign);
GUEST_ALIAS(0x82165770, TutorialLessonStepCount, TutorialLesson::size);
GUEST_ALIAS(0x8216A3B0, TutorialLessonClear, TutorialLesson::clear);
GUEST_ALIAS(0x8216AAB0, TutorialLessonAppend, VectorRoutines<TutorialStep>::PushBack);
GUEST_ALIAS(0x82166250, ReadBoardSnapshotBlock, ReadValue<BoardSnapshot>);

}  // namespace tavrin
