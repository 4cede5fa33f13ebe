#pragma once

#include "game/engine/numbered_message.h"

namespace tavrin {

// Classes of messages by their number. Filled at start-up, only read afterwards.
using MessageFactory = RefPtr<NumberedMessage>();

// A number keeps the first factory that it gets.
void RegisterClassNumber(uint16_t number, FunctionPtr<MessageFactory> factory);
// Registers the messages that consist of texts.
void RegisterStringPairMessages();

// The message whose packet lies at the start of `size` received bytes. Null when its class is
// unknown or the packet isn't whole.
RefPtr<NumberedMessage> CreateByClassNumber(const void* packet, uint32_t size);

// The factory of a class that needs no more than `new`.
template <class T>
RefPtr<NumberedMessage> CreateMessage() {
  return new T;
}
template <class T>
void RegisterMessage() {
  RegisterClassNumber(T::kClassNumber, Fn<CreateMessage<T>>);
}

}  // namespace tavrin
