#include "game/core/ref_counted_object.h"
#include "game/core/vector_routines.h"

namespace tavrin {

using Word = guest::Be<uint32_t>;

GUEST_ALIAS(0x822137C0, VectorInitEmpty, guest::Construct<Vector<Word>>);
GUEST_ALIAS(0x82102B58, VectorReserveExact, VectorRoutines<Word>::ReserveExact);
GUEST_ALIAS(0x82102BE8, VectorAssign, VectorRoutines<Word>::Assign);
GUEST_ALIAS(0x822188E0, VectorInsertCopies, VectorRoutines<Word>::InsertN);
GUEST_ALIAS(0x82218BB8, VectorInsertOne, VectorRoutines<Word>::Insert);
GUEST_ALIAS(0x8221BA10, PtrVectorPushBack, VectorRoutines<Word>::PushBack);
GUEST_ALIAS(0x82102950, VectorErase, VectorRoutines<Word>::EraseRange);
GUEST_ALIAS(0x82102A28, VectorClear, Vector<Word>::clear);
GUEST_ALIAS(0x82102908, VectorTidy, Vector<Word>::Free);
GUEST_ALIAS(0x821028B0, CopyRange4, VectorRoutines<Word>::CopyRange);

GUEST_ALIAS(0x82219CF8, ByteVectorInsert, VectorRoutines<uint8_t>::Insert);
GUEST_ALIAS(0x82219DD0, ByteVectorPushBack, VectorRoutines<uint8_t>::PushBack);

using Root = RefPtr<RefCountedObject>;

GUEST_ALIAS(0x820F11F0, RefPtrVectorCopy, VectorRoutines<Root>::Copy);
GUEST_ALIAS(0x820F1C70, RefPtrVectorAssign, VectorRoutines<Root>::Assign);
GUEST_ALIAS(0x8211D318, RefPtrVectorInsertN, VectorRoutines<Root>::InsertN);
GUEST_ALIAS(0x82120B70, RefPtrVectorInsert, VectorRoutines<Root>::Insert);
GUEST_ALIAS(0x82120C50, RefPtrVectorPushBack, VectorRoutines<Root>::PushBack);
GUEST_ALIAS(0x8221BB50, RefPtrVectorErase, VectorRoutines<Root>::Erase);
GUEST_ALIAS(0x821B9BF0, RefPtrVectorEraseRange, VectorRoutines<Root>::EraseRange);
GUEST_ALIAS(0x821CFE28, RefPtrVectorPopBack, Vector<Root>::pop_back);
GUEST_ALIAS(0x821DDDE8, RefPtrVectorResize, VectorRoutines<Root>::Resize);
GUEST_ALIAS(0x820F4B20, RefPtrVectorClear, Vector<Root>::clear);
GUEST_ALIAS(0x821E96F0, RefPtrVectorFree, Vector<Root>::Free);
GUEST_ALIAS(0x821F9D90, RefPtrVectorFreeThunk, Vector<Root>::Free);
GUEST_ALIAS(0x8219FFF8, CopyRefPtrRange, VectorRoutines<Root>::CopyRange);
GUEST_ALIAS(0x820F4A70, UninitializedCopyRefPtrRange, VectorRoutines<Root>::CopyNew);
GUEST_ALIAS(0x820F4A10, CopyRefPtrRangeBackward, VectorRoutines<Root>::CopyBackward);
GUEST_ALIAS(0x820F40D8, CopyRefPtrRangeBackwardRaw, VectorRoutines<Root>::CopyBackward);

}  // namespace tavrin
