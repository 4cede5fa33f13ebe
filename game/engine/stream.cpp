#include "game/engine/stream.h"

namespace tavrin {
namespace {

uint32_t NoBytes(Stream*, void*, uint32_t) { return 0; }
uint32_t NoSize(Stream*) { return 0; }
void NoSeek(Stream*, int32_t, SeekOrigin) {}

}  // namespace

GUEST_ALIAS(0x82218E10, StreamDestroy, guest::Destruct<Stream>);
GUEST_ALIAS(0x82218E20, StreamDelete, guest::Delete<Stream>);
GUEST_TABLE(Stream, 0x8202FE70, {1, Fn<NoSize>}, {2, Fn<NoSize>}, {3, Fn<NoSize>}, {4, Fn<NoBytes>},
            {5, Fn<NoBytes>}, {6, Fn<NoSeek>});

}  // namespace tavrin
