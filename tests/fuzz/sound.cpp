#include "runtime/audio/sound.h"

// Samples: the first bytes choose how they are coded and which part repeats.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using kiv::audio::SoundFormat;
  if (size < 8) return 0;
  SoundFormat format{static_cast<SoundFormat::Codec>(data[0] % 3), {}};
  for (int i = 0; i <= data[0] >> 6; ++i) format.streams.push_back({data[1] * 375u, data[2] % 4u});
  if (!IsPlayable(format)) return 0;
  const kiv::audio::XmaLoop loop{data[3] * 64u, data[4] * 256u, data[5] % 4, data[6] % 4};
  kiv::audio::Sound sound(format, {data + 8, size - 8}, loop);
  for (int block = 0; block < 20 && sound.Decode();) ++block;
  return 0;
}
