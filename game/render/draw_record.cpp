#include "game/render/draw_record.h"

#include <mutex>

#include "game/core/globals.h"
#include "game/engine/timer_table.h"
#include "guest/lock.h"

namespace tavrin {
namespace {

constexpr title::Global<Vector<Ptr<DrawRecord>>> kSpareRecords{0x8270A1A8};
constexpr title::Global<guest::CriticalSection> kSpareLock{0x8270A1B8};

DrawRecord* TakeSpareRecord() {
  std::scoped_lock guard(*kSpareLock);
  if (kSpareRecords->empty()) return nullptr;
  DrawRecord* const record = kSpareRecords->back();
  kSpareRecords->pop_back();
  return record;
}

}  // namespace

DrawRecord* AcquireDrawRecord() {
  DrawRecord* record = TakeSpareRecord();
  if (!record) record = new DrawRecord;
  if (record) record->frame = TimerGetFrameCount();
  return record;
}

void RecycleDrawRecords(Vector<Ptr<DrawRecord>>* records) {
  std::scoped_lock guard(*kSpareLock);
  for (DrawRecord* record : *records) {
    record->owner = nullptr;
    kSpareRecords->push_back(record);
  }
  records->clear();
}

void DeleteDrawRecords(Vector<Ptr<DrawRecord>>* records) {
  for (DrawRecord* record : *records) delete record;
  records->clear();
}

RELEASE_AT_END(DeleteDrawRecords(kSpareRecords); ResetGlobal(kSpareRecords));
GUEST_ALIAS(0x8220E3C8, DrawRecordInit, guest::Construct<DrawRecord>);
GUEST_FUNCTION(0x8220E568, AcquireDrawRecord);
GUEST_FUNCTION(0x8220E630, RecycleDrawRecords);

}  // namespace tavrin
