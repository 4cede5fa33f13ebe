#include "game/core/vector.h"

#include "guest/function.h"

namespace tavrin {
namespace {

using Words = Vector<guest::Be<uint32_t>>;
using Bytes = Vector<uint8_t>;

void VectorInsertCopies(Words* vector, guest::Be<uint32_t>* position, uint32_t count,
                        const guest::Be<uint32_t>* value) {
  vector->insert(position, count, *value);
}
guest::Be<uint32_t>* VectorInsertOne(Words* vector, guest::Be<uint32_t>* position,
                                     const guest::Be<uint32_t>* value) {
  return vector->insert(position, *value);
}
void PtrVectorPushBack(Words* vector, const guest::Be<uint32_t>* value) {
  vector->push_back(*value);
}
uint8_t* ByteVectorInsert(Bytes* vector, uint8_t* position, const uint8_t* byte) {
  return vector->insert(position, *byte);
}
void ByteVectorPushBack(Bytes* vector, const uint8_t* byte) { vector->push_back(*byte); }

}  // namespace

GUEST_FUNCTION(0x822188E0, VectorInsertCopies);
GUEST_FUNCTION(0x82218BB8, VectorInsertOne);
GUEST_FUNCTION(0x8221BA10, PtrVectorPushBack);
GUEST_FUNCTION(0x82219CF8, ByteVectorInsert);
GUEST_FUNCTION(0x82219DD0, ByteVectorPushBack);
GUEST_ALIAS(0x82102908, VectorTidy, Words::Free);

}  // namespace tavrin
