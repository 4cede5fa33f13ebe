#pragma once

#include "game/engine/numbered_message.h"

namespace tavrin {

// Takes the messages of a board to the other players, and hands out theirs. While a match runs, its
// session does this.
struct EventListener : TrackedObject {
  static constexpr int kDeleteSlot = 0;
  static constexpr Slot<kDeleteSlot, void*(uint32_t)> kDelete{};
  static constexpr Slot<1, void(NumberedMessage*)> kPost{};
  static constexpr Slot<2, void(Vector<RefPtr<NumberedMessage>>*)> kTake{};

  Be<guest::Address> listener_table;

  EventListener() { SetTable(guest::virtual_table<EventListener>.address()); }
  EventListener(const EventListener&) = delete;
  EventListener& operator=(const EventListener&) = delete;
  void SetTable(guest::Address address) { listener_table = address; }

  void Post(NumberedMessage* message) { guest::CallSlot(listener_table, kPost, this, message); }
  void Take(Vector<RefPtr<NumberedMessage>>* messages) {
    guest::CallSlot(listener_table, kTake, this, messages);
  }
};
GUEST_SIZE(EventListener, 4);

// There is one at most. It isn't owned. Main thread only.
void SetEventListener(EventListener* listener);
// These do nothing without one.
void PostToListener(NumberedMessage* message);
void TakeFromListener(Vector<RefPtr<NumberedMessage>>* messages);

}  // namespace tavrin
