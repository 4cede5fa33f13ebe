#include "game/engine/stream.h"

namespace tavrin {
namespace {

uint32_t NoSize(Stream*) { return 0; }
StreamMode NoMode(Stream*) { return StreamMode::kRead; }
uint32_t ReadNothing(Stream*, void*, uint32_t) { return 0; }
uint32_t WriteNothing(Stream*, const void*, uint32_t) { return 0; }
int32_t NoSeek(Stream*, int32_t, SeekOrigin) { return -1; }

}  // namespace

GUEST_ALIAS(0x82218E10, StreamDestroy, guest::Destruct<Stream>);
GUEST_ALIAS(0x82218E20, StreamDelete, guest::Delete<Stream>);
GUEST_TABLE(Stream, 0x8202FE70, {kTell, Fn<NoSize>}, {kGetSize, Fn<NoSize>}, {kGetMode, Fn<NoMode>},
            {kRead, Fn<ReadNothing>}, {kWrite, Fn<WriteNothing>}, {kSeek, Fn<NoSeek>});

}  // namespace tavrin
