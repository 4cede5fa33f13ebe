#include "game/engine/numbered_message.h"

#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

NumberedMessage* NumberedMessageInit(NumberedMessage* message, uint16_t class_number) {
  return ::new (message) NumberedMessage(class_number);
}
MatchMessage* MatchMessageConstruct(MatchMessage* message, uint16_t class_number) {
  return ::new (message) MatchMessage(class_number);
}
void MessageRefreshTypeNumber(NumberedMessage* message) { message->size = message->ComputeSize(); }

}  // namespace

void NumberedMessage::SerializeFields(Archive* archive) {
  tavrin::Serialize(archive, &class_number);
  tavrin::Serialize(archive, &size);
  tavrin::Serialize(archive, &player);
}

MatchMessage::MatchMessage() : frame(TimerGetFrameCount()) {}
MatchMessage::MatchMessage(uint16_t class_number)
    : Extends(class_number), frame(TimerGetFrameCount()) {
  size = ComputeSize();
}
void MatchMessage::SerializeFields(Archive* archive) {
  NumberedMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &frame);
}

GUEST_FUNCTION(0x82210AC0, NumberedMessageInit);
GUEST_ALIAS(0x82210B30, NumberedMessageInitDefault, guest::Construct<NumberedMessage>);
GUEST_ALIAS(0x822108D0, NumberedMessageSerialize, SerializeMessage<NumberedMessage>);
GUEST_ALIAS(0x82210938, NumberedMessageComputeSize, MeasureMessage<NumberedMessage>);
GUEST_ALIAS(0x820FD7E8, SerializeMessageHeader, SerializeMessageFields<NumberedMessage>);
GUEST_FUNCTION(0x821C6C68, MessageRefreshTypeNumber);
GUEST_FUNCTION(0x820FD7E0, MessageRefreshTypeNumber);
GUEST_ALIAS(0x821C6D80, TimerBoundObjectConstruct, MatchMessageConstruct);
GUEST_ALIAS(0x821C6E28, TimerBoundObjectDefaultCtor, guest::Construct<MatchMessage>);
GUEST_ALIAS(0x821C6CA8, TimerBoundObjectSerialize, SerializeMessage<MatchMessage>);
GUEST_ALIAS(0x821C6D20, TimerBoundObjectSerializedSize, MeasureMessage<MatchMessage>);
GUEST_TABLE(NumberedMessage, 0x8202F278, {kSerialize, Fn<SerializeMessage<NumberedMessage>>},
            {kComputeSize, Fn<MeasureMessage<NumberedMessage>>});
GUEST_TABLE(MatchMessage, 0x820259A0, {kSerialize, Fn<SerializeMessage<MatchMessage>>},
            {kComputeSize, Fn<MeasureMessage<MatchMessage>>});

}  // namespace tavrin
