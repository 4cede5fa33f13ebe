#include "game/core/vector_routines.h"
#include "guest/function.h"

namespace tavrin {

using Word = guest::Be<uint32_t>;

GUEST_ALIAS(0x822188E0, VectorInsertCopies, VectorRoutines<Word>::InsertN);
GUEST_ALIAS(0x82218BB8, VectorInsertOne, VectorRoutines<Word>::Insert);
GUEST_ALIAS(0x8221BA10, PtrVectorPushBack, VectorRoutines<Word>::PushBack);
GUEST_ALIAS(0x82219CF8, ByteVectorInsert, VectorRoutines<uint8_t>::Insert);
GUEST_ALIAS(0x82219DD0, ByteVectorPushBack, VectorRoutines<uint8_t>::PushBack);
GUEST_ALIAS(0x82102908, VectorTidy, Vector<Word>::Free);

}  // namespace tavrin
