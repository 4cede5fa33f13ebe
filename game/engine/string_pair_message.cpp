#include "game/engine/string_pair_message.h"

namespace tavrin {
namespace {

constexpr uint32_t kSmallestPair = 4;  // in a packet: two lengths

// The names of the fields are for formats that the game doesn't have.
bool SerializeString(Archive* archive, const char* /*name*/, Text<256>* text) {
  return Serialize(archive, text);
}

bool SerializeStringPairList(Archive* archive, const char* /*name*/,
                             Vector<StringPairRecord>* pairs) {
  const bool reading = archive->IsReading();
  Be<uint32_t> count = reading ? 0u : pairs->size();
  Serialize(archive, &count);
  if (reading) {
    if (count == 0u) return true;  // the list stays as it was
    if (count > archive->Rest() / kSmallestPair) {
      guest::LogError("a message claims to hold %u pairs of texts", +count);
      return true;
    }
    pairs->resize(count);
  }
  for (StringPairRecord& pair : *pairs) {
    Serialize(archive, &pair.first);
    Serialize(archive, &pair.second);
  }
  return true;
}

}  // namespace

StringPairMessage::StringPairMessage() : Extends(kClassNumber) { size = ComputeSize(); }
void StringPairMessage::SerializeFields(Archive* archive) {
  NumberedMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &first);
  tavrin::Serialize(archive, &second);
}

StringPairListMessage::StringPairListMessage() : Extends(kClassNumber) { size = ComputeSize(); }
void StringPairListMessage::SerializeFields(Archive* archive) {
  NumberedMessage::SerializeFields(archive);
  SerializeStringPairList(archive, nullptr, &pairs);
}

GUEST_ALIAS(0x822114D8, StringPairMessageInit, guest::Construct<StringPairMessage>);
GUEST_ALIAS(0x82211300, StringPairMessageSerialize, SerializeMessage<StringPairMessage>);
GUEST_ALIAS(0x82211390, StringPairMessageComputeSize, MeasureMessage<StringPairMessage>);
GUEST_ALIAS(0x82211A70, StringPairListMessageInit, guest::Construct<StringPairListMessage>);
GUEST_ALIAS(0x82211B40, StringPairListMessageDestroy, guest::Delete<StringPairListMessage>);
GUEST_ALIAS(0x82211EC0, StringPairListMessageSerialize, SerializeMessage<StringPairListMessage>);
GUEST_ALIAS(0x82211F38, StringPairListMessageComputeSize, MeasureMessage<StringPairListMessage>);
GUEST_FUNCTION(0x82210FB8, SerializeString);
GUEST_FUNCTION(0x82211BC0, SerializeStringPairList);
GUEST_ALIAS(0x822119F0, StringPairListResize, Vector<StringPairRecord>::resize);
GUEST_ALIAS(0x82211110, StringPairListCount, Vector<StringPairRecord>::size);
GUEST_TABLE(StringPairMessage, 0x8202F32C, {kSerialize, Fn<SerializeMessage<StringPairMessage>>},
            {kComputeSize, Fn<MeasureMessage<StringPairMessage>>});
GUEST_TABLE(StringPairListMessage, 0x8202F458,
            {kSerialize, Fn<SerializeMessage<StringPairListMessage>>},
            {kComputeSize, Fn<MeasureMessage<StringPairListMessage>>});

}  // namespace tavrin
