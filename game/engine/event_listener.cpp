#include "game/engine/event_listener.h"

#include "game/engine/active_user.h"

namespace tavrin {
namespace {

constexpr title::Global<Ptr<EventListener>> kListener{0x82702F80};
constexpr title::Global<Be<uint64_t>> kRememberedUser{0x82702F88};

uint64_t InputRememberActiveUserId() {
  *kRememberedUser = GetActiveUserXuid();
  return *kRememberedUser;
}

}  // namespace

void SetEventListener(EventListener* listener) { *kListener = listener; }

void PostToListener(NumberedMessage* message) {
  if (EventListener* const listener = *kListener) listener->Post(message);
}
void TakeFromListener(Vector<RefPtr<NumberedMessage>>* messages) {
  if (EventListener* const listener = *kListener) listener->Take(messages);
}

GUEST_ALIAS(0x821C5DC0, InputSetListener, SetEventListener);
GUEST_ALIAS(0x821C5DD0, InputNotifyListenerA, PostToListener);
GUEST_ALIAS(0x821C5E00, InputNotifyListenerB, TakeFromListener);
GUEST_FUNCTION(0x821C5E30, InputRememberActiveUserId);
GUEST_TABLE(EventListener, 0x82024628);

}  // namespace tavrin
