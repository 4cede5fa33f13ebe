#include "game/core/globals.h"

#include "game/core/ref_counted_object.h"

namespace tavrin {
namespace {

constinit const ReleaseStep* first_step = nullptr;

}  // namespace

ReleaseStep::ReleaseStep(void (*release)()) : release_(release), next_(first_step) {
  first_step = this;
}

void ReleaseGlobals() {
  for (const ReleaseStep* step = first_step; step; step = step->next_) step->release_();
  DestroyAllPendingObjects();
}

}  // namespace tavrin
