#include "game/sound/wave_resource.h"

#include <cstring>
#include <mutex>
#include <span>

#include "console/memory.h"
#include "console/text.h"
#include "game/core/tracked_memory.h"
#include "game/engine/file_index.h"
#include "game/engine/resource_cache.h"
#include "game/sound/wave_file.h"
#include "guest/log.h"

namespace tavrin {
namespace {

using Storage = WaveResource::Storage;

// The chip reads compressed samples itself.
constexpr uint32_t kReadWrite = 4, kAnywhere = ~0u;

// The title names a wave as it makes one.
WaveResource* WaveResourceInit(void* storage, const char* path) {
  auto* const wave = guest::Construct<WaveResource>(storage);
  wave->storage = Storage::kPlain;
  if (path) wave->SetName(path);
  return wave;
}

void WaveResourceReleaseData(WaveResource* wave) {
  if (wave->storage == Storage::kPlain) TrackedDelete(wave->data);
  if (wave->storage == Storage::kCompressed) console::FreePhysicalMemory(wave->data);
  TrackedDelete(wave->xma_format);
  wave->data = nullptr;
  wave->xma_format = nullptr;
  wave->storage = Storage::kNone;
}

// What a file gives, before the resource has it.
struct Wave {
  Storage storage = Storage::kNone;
  uint32_t size = 0;
  void* data = nullptr;
  WaveFormat format{};
  XmaFormat* xma_format = nullptr;
};

void ReadSamples(WaveFileReader* file, Wave* wave) {
  if (wave->data)
    wave->size = file->ReadSamples(wave->data);
  else
    wave->storage = Storage::kNone;
}

// 16-bit samples get the console's order of bytes.
void TurnSamples(const Wave& wave) {
  auto* const samples = static_cast<Be<uint16_t>*>(wave.data);
  for (auto& sample : std::span(samples, wave.size / 2)) sample = __builtin_bswap16(sample);
}

Wave WaveResourceLoadPcm(const char* path) {
  Wave wave;
  WaveFileReader file;
  if (!file.Open(path, WaveFileReader::Kind::kPcm)) return wave;
  wave.format = file.ReadWaveFormat();
  wave.storage = Storage::kPlain;
  wave.data = TrackedNew(file.sample_size());
  ReadSamples(&file, &wave);
  if (wave.format.tag == WaveFormat::kPcm && wave.format.bits == 16) TurnSamples(wave);
  return wave;
}

Wave WaveResourceLoadXma(const char* path) {
  Wave wave;
  WaveFileReader file;
  if (!file.Open(path, WaveFileReader::Kind::kXma)) return wave;
  const XmaFormat format = file.ReadXmaFormat();
  if (format.tag != XmaFormat::kXma) {
    guest::LogError("%s has an unknown kind of compression", path);
    return wave;
  }
  wave.xma_format = static_cast<XmaFormat*>(TrackedNew(sizeof format));
  if (!wave.xma_format) return wave;
  *wave.xma_format = format;
  wave.storage = Storage::kCompressed;
  wave.data = console::AllocatePhysicalMemory(file.sample_size(), kAnywhere, 0, kReadWrite);
  ReadSamples(&file, &wave);
  return wave;
}

Wave ReadWave(const char* path) {
  if (!FileExists(path)) return {};
  const char* const extension = std::strrchr(path, '.');
  if (extension && !console::CompareNoCase(extension, ".wav")) return WaveResourceLoadPcm(path);
  if (extension && !console::CompareNoCase(extension, ".xma")) return WaveResourceLoadXma(path);
  guest::LogError("%s is neither a .wav nor a .xma file", path);
  return {};
}

// Also after the file was changed, while the main thread may play the wave.
void WaveResourceLoad(WaveResource* wave) {
  const Wave loaded = ReadWave(wave->name());
  std::scoped_lock guard(wave->lock);
  WaveResourceReleaseData(wave);
  wave->storage = loaded.storage;
  wave->size = loaded.size;
  wave->data = static_cast<uint8_t*>(loaded.data);
  wave->format = loaded.format;
  wave->xma_format = loaded.xma_format;
}

}  // namespace

WaveResource::~WaveResource() { WaveResourceReleaseData(this); }

GUEST_ALIAS(0x8210F150, GetOrCreateServiceType11, GetOrLoadResource<WaveResource>);
GUEST_FUNCTION(0x82195D10, WaveResourceInit);
GUEST_TABLE(WaveResource, 0, {kGetKind, Fn<GetKindOf<WaveResource>>},
            {kBeginLoad, Fn<WaveResourceLoad>});

}  // namespace tavrin
