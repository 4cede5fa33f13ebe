#include <algorithm>

#include "game/engine/name_registry.h"
#include "game/frontend/screen_manager.h"
#include "game/frontend/screen_steps.h"

// The screens that are open on top of another one. The player goes back and forward among them.
namespace tavrin {
namespace {

constexpr int kDeepest = 8;

bool HasOpen(const ScreenBase* in, const ScreenBase* screen, int depth = 0) {
  return in == screen ||
         (depth < kDeepest && std::ranges::any_of(in->children, [&](const auto& child) {
            return child && HasOpen(child.get(), screen, depth + 1);
          }));
}

void Activate(ScreenBase* child, ScreenBase* parent) {
  // Before the parent was shown by itself, it may have been open on top of the child, which then
  // still has it there.
  if (HasOpen(child, parent)) {
    child->current_child = -1;
    LeaveScreens(child, std::exchange(child->children, {}));
  }
  child->parent = parent;
  child->OnEnter();
  SetScreenActive(child, true);
  RegisterAndAttachObject(child, 0);
}

}  // namespace

bool IsScreenOpen(const ScreenBase* screen) {
  return std::ranges::any_of(GetShownScreens(),
                             [&](const auto& shown) { return HasOpen(shown.get(), screen); });
}

bool IsRepeatedChild(const ScreenBase* screen, uint32_t index) {
  const auto& children = screen->children;
  return std::find(children.begin(), children.begin() + index, children[index]) !=
         children.begin() + index;
}

void LeaveScreens(ScreenBase* parent, Vector<RefPtr<ScreenBase>> screens) {
  for (uint32_t i = 0; i < screens.size(); ++i) {
    const RefPtr<ScreenBase>& screen = screens[i];
    if (!screen || std::find(screens.begin(), screens.begin() + i, screen) != screens.begin() + i)
      continue;
    if (HasOpen(parent, screen.get())) continue;
    if (screen->parent == parent) screen->parent = nullptr;
    if (IsScreenOpen(screen.get())) continue;
    SetScreenActive(screen.get(), false);
    screen->fade = 0;
    screen->OnLeave();
    DetachFromFrameWorkers(screen);
  }
}

void PushChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child) {
  if (!child) return;
  for (const ScreenBase* above = parent; above; above = above->parent) {
    if (above != child.get()) continue;
    guest::LogError("%s can't be opened on top of itself", child->name());
    return;
  }
  if (parent->current_child == -1) parent->OnCovered();
  const RefPtr<ScreenBase> before = parent->CurrentChild();
  if (before == child) return SetScreenActive(child.get(), true);
  if (before) SetScreenActive(before.get(), false);
  auto& children = parent->children;
  Vector<RefPtr<ScreenBase>> closed;
  for (uint32_t i = parent->current_child + 1; i < children.size(); ++i)
    closed.push_back(children[i]);
  children.resize(children.size() - closed.size());
  children.push_back(child);
  LeaveScreens(parent, std::move(closed));
  Activate(child.get(), parent);
  parent->current_child = static_cast<int32_t>(children.size()) - 1;
  SwitchScreenTuningValues(child.get(), before.get());
}

void ScreenBase::PopChild() {
  if (current_child == -1) return;
  const RefPtr<ScreenBase> popped = CurrentChild();
  if (popped) SetScreenActive(popped.get(), false);
  --current_child;
  if (const RefPtr<ScreenBase> child = CurrentChild()) {
    SetScreenActive(child.get(), true);
    SwitchScreenTuningValues(child.get(), popped.get());
  } else {
    OnUncovered();
    SwitchScreenTuningValues(this, popped.get());
  }
}

void ScreenBase::ForwardChild() {
  const int32_t current = current_child;
  if (current < 0 || current + 1 >= static_cast<int32_t>(children.size())) return;
  const RefPtr<ScreenBase> before = children[current];
  SetScreenActive(before.get(), false);
  current_child = current + 1;
  const RefPtr<ScreenBase> child = children[current + 1];
  SetScreenActive(child.get(), true);
  SwitchScreenTuningValues(child.get(), before.get());
}

void ScreenBase::CloseChildren() {
  const RefPtr<ScreenBase> closed = CurrentChild();
  if (closed) SetScreenActive(closed.get(), false);
  current_child = -1;
  SwitchScreenTuningValues(this, closed.get());
  OnUncovered();
}

void ReplaceCurrentChildScreen(ScreenBase* parent, RefPtr<ScreenBase> child) {
  const RefPtr<ScreenBase> before = parent->CurrentChild();
  if (!before || !child || before == child) return;
  parent->children[parent->current_child] = child;
  Vector<RefPtr<ScreenBase>> replaced;
  replaced.push_back(before);
  LeaveScreens(parent, std::move(replaced));
  Activate(child.get(), parent);
}

GUEST_FUNCTION(0x821A3168, PushChildScreen);
GUEST_ALIAS(0x821A0A10, PopChildScreen, ScreenBase::PopChild);
GUEST_ALIAS(0x821A0C38, ForwardChildScreen, ScreenBase::ForwardChild);
GUEST_ALIAS(0x821A0E10, CloseChildScreens, ScreenBase::CloseChildren);
GUEST_FUNCTION(0x821A11B0, ReplaceCurrentChildScreen);

}  // namespace tavrin
