#include "game/engine/class_number_registry.h"

#include "game/core/globals.h"
#include "game/core/map.h"
#include "game/engine/memory_stream.h"
#include "game/engine/string_pair_message.h"

namespace tavrin {
namespace {

constexpr title::Global<Map<Be<uint16_t>, FunctionPtr<MessageFactory>>> kFactories{0x8270A214};

struct PacketHead {
  guest::Packed<uint16_t> class_number, size;
};

RefPtr<NumberedMessage> CreateFromPacket(const void* packet) {
  return CreateByClassNumber(packet, static_cast<const PacketHead*>(packet)->size);
}

}  // namespace

void RegisterClassNumber(uint16_t number, FunctionPtr<MessageFactory> factory) {
  kFactories->insert(number, factory);
}

void RegisterStringPairMessages() {
  RegisterMessage<StringPairListMessage>();
  RegisterMessage<StringPairMessage>();
}

RefPtr<NumberedMessage> CreateByClassNumber(const void* packet, uint32_t size) {
  const auto* const head = static_cast<const PacketHead*>(packet);
  if (size < NumberedMessage::kHeadSize || head->size < NumberedMessage::kHeadSize ||
      head->size > size) {
    guest::LogError("a packet of %u bytes holds no whole message", size);
    return nullptr;
  }
  const auto entry = kFactories->find(+head->class_number);
  if (entry == kFactories->end() || !entry->value) return nullptr;
  const RefPtr<NumberedMessage> message = entry->value();
  if (!message) return nullptr;
  MemoryStream stream(packet, head->size);
  message->Serialize(&stream);
  return message;
}

RELEASE_AT_END(ResetGlobal(kFactories));
GUEST_FUNCTION(0x82210CF8, RegisterClassNumber);
GUEST_FUNCTION(0x82210D38, RegisterStringPairMessages);
GUEST_ALIAS(0x821C6C60, RegisterMessageTypes, RegisterStringPairMessages);
GUEST_ALIAS(0x82210DB8, CreateByClassNumber, CreateFromPacket);
GUEST_ALIAS(0x821C6EB0, CreateTimerBoundObject, CreateMessage<MatchMessage>);
GUEST_ALIAS(0x82211F98, StringPairMessageCreate, CreateMessage<StringPairMessage>);
GUEST_ALIAS(0x82211E28, StringPairListMessageCreate, CreateMessage<StringPairListMessage>);

}  // namespace tavrin
