// The title's own routines for vectors of records, for the function table.
#include "game/core/vector_routines.h"
#include "game/data/settings_object.h"
#include "game/data/theme_record.h"

namespace tavrin {

GUEST_ALIAS(0x820ED528, CopyOver12ByteRecords, VectorRoutines<Vector3>::CopyRange);
GUEST_ALIAS(0x820EE420, Vector12Clear, Vector<Vector3>::clear);
GUEST_ALIAS(0x820EF168, Vector12CopyConstruct, VectorRoutines<Vector3>::Copy);
GUEST_ALIAS(0x820EF400, Vector12Assign, VectorRoutines<Vector3>::Assign);

GUEST_ALIAS(0x820EC2C0, VectorCount76, Vector<LightRecord>::size);
GUEST_ALIAS(0x820ED5E0, CopyOver76ByteRecords, VectorRoutines<LightRecord>::CopyRange);
GUEST_ALIAS(0x820EDDB0, FillN76ByteRecords, VectorRoutines<LightRecord>::FillN);
GUEST_ALIAS(0x820EE4D0, Vector76Clear, Vector<LightRecord>::clear);
GUEST_ALIAS(0x820EE640, Vector76InsertN, VectorRoutines<LightRecord>::InsertN);
GUEST_ALIAS(0x820EED78, Vector76ReserveExact, VectorRoutines<LightRecord>::ReserveExact);
GUEST_ALIAS(0x820EF328, Vector76CopyConstruct, VectorRoutines<LightRecord>::Copy);
GUEST_ALIAS(0x820EF788, Vector76Assign, VectorRoutines<LightRecord>::Assign);
GUEST_ALIAS(0x820EF950, Vector76Insert, VectorRoutines<LightRecord>::Insert);
GUEST_ALIAS(0x820EFC08, Vector76PushBack, VectorRoutines<LightRecord>::PushBack);

GUEST_ALIAS(0x820EC5C0, Allocate260ByteRecords, VectorRoutines<PathBuffer>::Allocate);
GUEST_ALIAS(0x820EC900, Copy260ByteRecords, VectorRoutines<PathBuffer>::CopyNew);
GUEST_ALIAS(0x820ED580, CopyOver260ByteRecords, VectorRoutines<PathBuffer>::CopyRange);
GUEST_ALIAS(0x820EDA38, CopyBackward260ByteRecords, VectorRoutines<PathBuffer>::CopyBackward);
GUEST_ALIAS(0x820EE088, FillN260ByteRecords, VectorRoutines<PathBuffer>::FillN);
GUEST_ALIAS(0x820EE478, Vector260Clear, Vector<PathBuffer>::clear);
GUEST_ALIAS(0x820EECE8, Vector260ReserveExact, VectorRoutines<PathBuffer>::ReserveExact);
GUEST_ALIAS(0x820EEE10, Vector260InsertN, VectorRoutines<PathBuffer>::InsertN);
GUEST_ALIAS(0x820EF248, Vector260CopyConstruct, VectorRoutines<PathBuffer>::Copy);
GUEST_ALIAS(0x820EF5C0, Vector260Assign, VectorRoutines<PathBuffer>::Assign);
GUEST_ALIAS(0x820EFB20, Vector260Insert, VectorRoutines<PathBuffer>::Insert);
GUEST_ALIAS(0x820EFDB8, Vector260PushBack, VectorRoutines<PathBuffer>::PushBack);

GUEST_ALIAS(0x821974E0, VectorCount268, Vector<FontSettings>::size);
GUEST_ALIAS(0x82199DA8, Vector268InsertN, VectorRoutines<FontSettings>::InsertN);
GUEST_ALIAS(0x8219AA58, Vector268PushBack, VectorRoutines<FontSettings>::PushBack);

GUEST_ALIAS(0x82197508, VectorCount520, Vector<NameSubstitute>::size);
GUEST_ALIAS(0x8219A100, Vector520InsertN, VectorRoutines<NameSubstitute>::InsertN);
GUEST_ALIAS(0x8219AB30, Vector520PushBack, VectorRoutines<NameSubstitute>::PushBack);

GUEST_ALIAS(0x820EC6A0, Allocate528ByteRecords, VectorRoutines<PuzzleRecord>::Allocate);
GUEST_ALIAS(0x820EC9A8, Copy528ByteRecords, VectorRoutines<PuzzleRecord>::CopyNew);
GUEST_ALIAS(0x820ED838, CopyOver528ByteRecords, VectorRoutines<PuzzleRecord>::CopyRange);
GUEST_ALIAS(0x820EE1F8, FillN528ByteRecords, VectorRoutines<PuzzleRecord>::FillN);
GUEST_ALIAS(0x820EE998, Vector528InsertN, VectorRoutines<PuzzleRecord>::InsertN);
GUEST_ALIAS(0x820EFA38, Vector528Insert, VectorRoutines<PuzzleRecord>::Insert);
GUEST_ALIAS(0x820EFCE0, Vector528PushBack, VectorRoutines<PuzzleRecord>::PushBack);

GUEST_ALIAS(0x821975D8, VectorCount540, Vector<IntroPictures>::size);
GUEST_ALIAS(0x82199A50, Vector540InsertN, VectorRoutines<IntroPictures>::InsertN);
GUEST_ALIAS(0x8219A980, Vector540PushBack, VectorRoutines<IntroPictures>::PushBack);

GUEST_ALIAS(0x820EC630, Allocate2604ByteRecords, VectorRoutines<ThemeRecord>::Allocate);

}  // namespace tavrin
