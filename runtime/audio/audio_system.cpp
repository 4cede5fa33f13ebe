#include "runtime/audio/audio_system.h"

#include <SDL2/SDL.h>

#include "runtime/log.h"

namespace kiv::audio {

AudioSystem::AudioSystem() { current_ = this; }

AudioSystem::~AudioSystem() {
  current_ = nullptr;
  if (!device_) return;
  SDL_CloseAudioDevice(device_);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void AudioSystem::OpenDevice() {
  if (!TryDevice()) {
    LogWarning("core", "No sound: {}", SDL_GetError());
    // A device that plays nothing, but takes as long as a real one.
    SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
    if (!TryDevice()) current_ = nullptr;  // no voice would ever end
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
  }
  decoder_ = std::jthread([this](std::stop_token stop) { DecodeSounds(stop); });
}

bool AudioSystem::TryDevice() {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO)) return false;
  SDL_AudioSpec format{};
  format.freq = kRate;
  format.format = AUDIO_F32SYS;
  format.channels = 2;
  format.samples = 512;
  format.userdata = &mixer_;
  format.callback = [](void* mixer, uint8_t* out, int size) {
    static_cast<Mixer*>(mixer)->Mix({reinterpret_cast<Frame*>(out), size / sizeof(Frame)});
  };
  device_ = SDL_OpenAudioDevice(nullptr, false, &format, nullptr, 0);
  if (device_)
    SDL_PauseAudioDevice(device_, false);
  else
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
  return device_;
}

std::shared_ptr<const Sound> AudioSystem::MakeSound(const SoundFormat& format,
                                                    std::span<const uint8_t> data,
                                                    const XmaLoop& loop) {
  const auto sound = std::make_shared<Sound>(format, data, loop);
  if (decoder_.joinable()) {
    std::scoped_lock lock(mutex_);
    sounds_.push_back(sound);
    more_sounds_.notify_one();
  } else {
    while (sound->Decode()) {
    }
  }
  return sound;
}

// Takes turns, so that a short sound doesn't wait for a piece of music.
void AudioSystem::DecodeSounds(std::stop_token stop) {
  std::unique_lock lock(mutex_);
  while (more_sounds_.wait(lock, stop, [this] { return !sounds_.empty(); }) &&
         !stop.stop_requested()) {
    const auto sound = sounds_.front().lock();
    sounds_.pop_front();
    lock.unlock();
    const bool more = sound && sound->Decode();
    lock.lock();
    if (more) sounds_.push_back(sound);
  }
}

}  // namespace kiv::audio
