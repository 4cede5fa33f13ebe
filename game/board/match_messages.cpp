#include "game/board/match_messages.h"

#include <algorithm>

#include "game/engine/class_number_registry.h"
#include "game/engine/event_listener.h"

namespace tavrin {
namespace {

void SerializeStatistics(Archive* archive, StatTable* table) {
  const uint32_t count = SerializeCount(archive, StatTable::kCount, 4);
  if (count != 0 && count != StatTable::kCount)
    guest::LogError("a message has %u statistics instead of %u", count, StatTable::kCount);
  Be<uint32_t> left_out;
  for (uint32_t i = 0; i < count; ++i)
    Serialize(archive, i < StatTable::kCount ? &table->counters[i] : &left_out);
}

HandScoredMessage* HandScoredMessageConstructWithScore(HandScoredMessage* message, uint32_t,
                                                       int32_t points) {
  return ::new (message) HandScoredMessage(points);
}

uint32_t PlayerStatsShownCount(PlayerStatsRecord*) { return PlayerStatsRecord::kShownCount; }
uint32_t PlayerStatsCounterAt(PlayerStatsRecord* record, uint32_t i) {
  return record->statistics[i];
}
void PlayerStatsCopyCounters(PlayerStatsRecord* record, const StatTable* source) {
  record->statistics = *source;
}
bool ArchiveCounters56(Archive* archive, const char*, StatTable* table) {
  SerializeStatistics(archive, table);
  return true;
}
template <class T>
bool SerializeField(Archive* archive, const char*, Be<T>* field) {
  Serialize(archive, field);
  return true;
}
bool SerializeCards(Archive* archive, const char*, decltype(PlayerUpdate::cards)* cards) {
  SerializeList(archive, cards);
  return true;
}

}  // namespace

void PostPlayerOut() {
  if (const RefPtr<MatchMessage> message = new MatchMessage(kPlayerOutMessage))
    PostToListener(message.get());
}

RoundStartMessage::RoundStartMessage() : Extends(kClassNumber) { size = ComputeSize(); }
void RoundStartMessage::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &start_time);
}

HandScoredMessage::HandScoredMessage(int32_t points) : Extends(kClassNumber), points(points) {
  size = ComputeSize();
}
void HandScoredMessage::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &points);
  SerializeList(archive, &cards);
  tavrin::Serialize(archive, &chain_level);
  tavrin::Serialize(archive, &junk_rows);
}

PlayerUpdate::PlayerUpdate() : Extends(kClassNumber) { size = ComputeSize(); }
void PlayerUpdate::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &amount);
  tavrin::Serialize(archive, &pending_amount);
  SerializeList(archive, &cards);
  tavrin::Serialize(archive, &chain_level);
  tavrin::Serialize(archive, &subject);
  tavrin::Serialize(archive, &place);
  tavrin::Serialize(archive, &rank);
  tavrin::Serialize(archive, &junk_rows);
}

PlayerTurnMessage::PlayerTurnMessage() : Extends(kClassNumber) { size = ComputeSize(); }
void PlayerTurnMessage::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &match_state);
  tavrin::Serialize(archive, &player_index);
  tavrin::Serialize(archive, &round_value);
}

PlayerStatsRecord::PlayerStatsRecord() : Extends(kClassNumber) { size = ComputeSize(); }
void PlayerStatsRecord::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &subject);
  SerializeStatistics(archive, &statistics);
  tavrin::Serialize(archive, &place);
}

SessionStateMessage::SessionStateMessage() : Extends(kClassNumber) { size = ComputeSize(); }
void SessionStateMessage::SerializeFields(Archive* archive) {
  MatchMessage::SerializeFields(archive);
  tavrin::Serialize(archive, &state);
}

GUEST_ALIAS(0x820FD630, SerializeField16, SerializeField<uint16_t>);
GUEST_ALIAS(0x820FD6C0, SerializeField32, SerializeField<uint32_t>);
GUEST_ALIAS(0x820FD750, SerializeField64, SerializeField<uint64_t>);
GUEST_ALIAS(0x820FF8A0, SerializeCardPairVector, SerializeCards);

GUEST_ALIAS(0x820FDD08, RoundStartMessageConstruct, guest::Construct<RoundStartMessage>);
GUEST_ALIAS(0x820FDEE8, CreateRoundStartMessage, CreateMessage<RoundStartMessage>);
GUEST_ALIAS(0x820FDAA8, RoundStartMessageSerialize, SerializeMessage<RoundStartMessage>);
GUEST_ALIAS(0x820FDB38, RoundStartMessageGetSize, MeasureMessage<RoundStartMessage>);
GUEST_TABLE(RoundStartMessage, 0x820052C0, {kSerialize, Fn<SerializeMessage<RoundStartMessage>>},
            {kComputeSize, Fn<MeasureMessage<RoundStartMessage>>});

GUEST_ALIAS(0x820FF7C8, HandScoredMessageConstruct, guest::Construct<HandScoredMessage>);
GUEST_FUNCTION(0x820FF678, HandScoredMessageConstructWithScore);
GUEST_ALIAS(0x820FFBE8, CreateHandScoredMessage, CreateMessage<HandScoredMessage>);
GUEST_ALIAS(0x820FF738, HandScoredMessageDestroy, guest::Delete<HandScoredMessage>);
GUEST_ALIAS(0x820FFC80, HandScoredMessageSerialize, SerializeMessage<HandScoredMessage>);
GUEST_ALIAS(0x820FFB18, SerializeHandScoredFields, SerializeMessageFields<HandScoredMessage>);
GUEST_ALIAS(0x820FDC50, GetStaticRecordAddress, GetClassRecord<0x826A0308>);
GUEST_ALIAS(0x820FFCE8, HandScoredMessageGetSize, MeasureMessage<HandScoredMessage>);
GUEST_TABLE(HandScoredMessage, 0x820053C8, {kSerialize, Fn<SerializeMessage<HandScoredMessage>>},
            {kComputeSize, Fn<MeasureMessage<HandScoredMessage>>});

GUEST_ALIAS(0x8216CE18, MatchPlayerRecordConstruct, guest::Construct<PlayerUpdate>);
GUEST_ALIAS(0x8216D0D8, CreateMatchPlayerRecord, CreateMessage<PlayerUpdate>);
GUEST_ALIAS(0x8216CF00, MatchPlayerRecordDelete, guest::Delete<PlayerUpdate>);
GUEST_ALIAS(0x8216D170, MatchPlayerRecordSerialize, SerializeMessage<PlayerUpdate>);
GUEST_ALIAS(0x8216D1D8, MatchPlayerRecordSize, MeasureMessage<PlayerUpdate>);
GUEST_ALIAS(0x8216CF88, MatchPlayerRecordTransfer, SerializeMessageFields<PlayerUpdate>);
GUEST_TABLE(PlayerUpdate, 0x82016DD8, {kSerialize, Fn<SerializeMessage<PlayerUpdate>>},
            {kComputeSize, Fn<MeasureMessage<PlayerUpdate>>});

GUEST_ALIAS(0x820FDBB0, PlayerTurnMessageConstruct, guest::Construct<PlayerTurnMessage>);
GUEST_ALIAS(0x820FDDA8, CreatePlayerTurnMessage, CreateMessage<PlayerTurnMessage>);
GUEST_ALIAS(0x820FD908, PlayerTurnMessageSerialize, SerializeMessage<PlayerTurnMessage>);
GUEST_ALIAS(0x820FD970, PlayerTurnMessageGetSize, MeasureMessage<PlayerTurnMessage>);
GUEST_ALIAS(0x820FD860, SerializePlayerTurnFields, SerializeMessageFields<PlayerTurnMessage>);
GUEST_TABLE(PlayerTurnMessage, 0x82005224, {kSerialize, Fn<SerializeMessage<PlayerTurnMessage>>},
            {kComputeSize, Fn<MeasureMessage<PlayerTurnMessage>>});

GUEST_ALIAS(0x8216CCD0, PlayerStatsRecordConstruct, guest::Construct<PlayerStatsRecord>);
GUEST_ALIAS(0x8216D218, CreatePlayerStatsRecord, CreateMessage<PlayerStatsRecord>);
GUEST_ALIAS(0x8216CD70, PlayerStatsRecordSerialize, SerializeMessage<PlayerStatsRecord>);
GUEST_ALIAS(0x8216CDD8, PlayerStatsRecordSize, MeasureMessage<PlayerStatsRecord>);
GUEST_ALIAS(0x8216CC28, PlayerStatsRecordTransfer, SerializeMessageFields<PlayerStatsRecord>);
GUEST_FUNCTION(0x8216CA90, PlayerStatsShownCount);
GUEST_FUNCTION(0x8216CBC8, PlayerStatsCounterAt);
GUEST_FUNCTION(0x8216CC00, PlayerStatsCopyCounters);
GUEST_FUNCTION(0x8216CA98, ArchiveCounters56);
GUEST_TABLE(PlayerStatsRecord, 0x82016D88, {kSerialize, Fn<SerializeMessage<PlayerStatsRecord>>},
            {kComputeSize, Fn<MeasureMessage<PlayerStatsRecord>>});

GUEST_ALIAS(0x820FDC68, SessionStateMessageConstruct, guest::Construct<SessionStateMessage>);
GUEST_ALIAS(0x820FDE48, CreateSessionStateMessage, CreateMessage<SessionStateMessage>);
GUEST_ALIAS(0x820FD9A8, SessionStateMessageSerialize, SerializeMessage<SessionStateMessage>);
GUEST_ALIAS(0x820FDA38, SessionStateMessageGetSize, MeasureMessage<SessionStateMessage>);
GUEST_TABLE(SessionStateMessage, 0x82005270,
            {kSerialize, Fn<SerializeMessage<SessionStateMessage>>},
            {kComputeSize, Fn<MeasureMessage<SessionStateMessage>>});

}  // namespace tavrin
