#include "runtime/audio/mixer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace kiv::audio {
namespace {

// Changes of loudness take one of these, about 5 ms, so that nothing clicks.
constexpr size_t kPiece = 256;

// A loudness that moves evenly while frames are added.
struct Gain {
  float value, step;
};

template <int channels>
void AddSamples(const int16_t* from, std::span<Frame> to, Gain gain) {
  for (size_t i = 0; i < to.size(); ++i) {
    const float value = gain.value + gain.step * static_cast<float>(i);
    to[i].left += value * from[i * channels];
    to[i].right += value * from[i * channels + channels - 1];
  }
}

constexpr float kLoudest = 16, kFastest = 4;
float Limit(float factor, float most) { return factor > 0 ? std::min(factor, most) : 0; }

}  // namespace

class Mixer::Voice {
 public:
  explicit Voice(SoundFormat format) : format(std::move(format)) {}
  const SoundFormat format;

  // Any thread.
  void Start() { Change(kStopped, kPlaying); }
  void Stop() { Change(kPlaying, kStopped); }
  bool plays() const { return sound_ && state_ == kPlaying; }
  void Remove() { removed_ = true; }
  std::atomic<float> volume{1}, speed{1};

  // Before the mixer gets it.
  void SetSound(std::shared_ptr<const Sound> sound, uint32_t repeats) {
    sound_ = std::move(sound);
    place_ = Find(0, repeats);
  }
  bool has_sound() const { return sound_ != nullptr; }

  // The mixing thread. False when the voice was removed and is silent.
  bool Mix(std::span<Frame> out);

  Voice* next = nullptr;  // in the list that it's in

 private:
  enum State { kStopped, kPlaying, kEnded };
  struct Place {
    const Sound::Block* block;
    size_t in_block, in_sound;  // frames
    uint32_t repeats;           // that are left
  };

  // The two frames of the sound between which the next one lies, and how far it is from the first
  // to the second. Beyond kWhole, further frames have to be read first.
  struct Between {
    static constexpr uint32_t kWhole = 1 << 16;
    Frame first{}, second{};
    uint32_t part = 2 * kWhole;
  };

  void Change(State from, State to) { state_.compare_exchange_strong(from, to); }
  Place Find(size_t frame, uint32_t repeats) const;
  // Adds the frames that follow and moves the place. False at the end of the sound.
  bool Add(std::span<Frame> out, Gain gain, Place& place) const;
  // The same at another speed.
  bool AddStretched(std::span<Frame> out, Gain gain, Place& place, Between& between) const;

  std::atomic<State> state_{kStopped};
  std::atomic<bool> removed_{false};
  std::shared_ptr<const Sound> sound_;
  Place place_{};
  Between between_;
  bool stretched_ = false;  // from the first change of speed on
  float gain_ = -1;         // that of the last frame; none yet below 0
};

bool Mixer::Voice::Mix(std::span<Frame> out) {
  const bool removed = removed_;
  const bool plays = !removed && state_ == kPlaying;
  const float target = plays ? volume / 32768 : 0;
  if (gain_ < 0 && plays) gain_ = target;
  if (!plays && gain_ <= 0) return !removed;
  const Gain gain{gain_, (target - gain_) / static_cast<float>(out.size())};
  gain_ = target;
  // A voice that was stopped fades out and later goes on from where it stood.
  Place place = place_;
  Between between = between_;
  stretched_ |= speed != 1;
  const bool ended = stretched_ ? !AddStretched(out, gain, place, between) : !Add(out, gain, place);
  if (plays) place_ = place;
  if (plays) between_ = between;
  if (plays && ended) Change(kPlaying, kEnded);
  return true;
}

bool Mixer::Voice::Add(std::span<Frame> out, Gain gain, Place& place) const {
  const size_t size = sound_->size();  // first: once it's known, all is ready
  const size_t ready = sound_->ready();
  const size_t loop_end = std::min(size, sound_->loop_end());
  while (!out.empty()) {
    const bool repeats = place.repeats > 0 && sound_->loop_begin() < loop_end;
    if (repeats && place.in_sound == loop_end) {
      place = Find(sound_->loop_begin(), place.repeats - (place.repeats != kEndless));
      continue;
    }
    if (place.in_sound == size) return false;
    if (place.in_sound == ready) break;  // the decoder is late
    if (place.in_block == Sound::kBlockFrames) {
      place.block = place.block->next.get();
      place.in_block = 0;
    }
    const size_t until = std::min(ready, repeats ? loop_end : size);
    const size_t count =
        std::min({out.size(), until - place.in_sound, Sound::kBlockFrames - place.in_block});
    const int channels = sound_->channels();
    const int16_t* const from = &place.block->samples[place.in_block * channels];
    if (channels == 1)
      AddSamples<1>(from, out.first(count), gain);
    else
      AddSamples<2>(from, out.first(count), gain);
    gain.value += gain.step * static_cast<float>(count);
    place.in_block += count;
    place.in_sound += count;
    out = out.subspan(count);
  }
  return true;
}

bool Mixer::Voice::AddStretched(std::span<Frame> out, Gain gain, Place& place,
                                Between& between) const {
  constexpr uint32_t kWhole = Between::kWhole;
  const auto step = static_cast<uint32_t>(speed * kWhole);
  const size_t count = (between.part + step * (out.size() - 1)) / kWhole;
  std::array<Frame, static_cast<size_t>(kPiece * kFastest) + 2> frames{};
  const bool goes_on = Add(std::span(frames).first(count), {1, 0}, place);
  const Frame* next = frames.data();
  for (Frame& frame : out) {
    for (; between.part >= kWhole; between.part -= kWhole)
      between.first = std::exchange(between.second, *next++);
    const float part = static_cast<float>(between.part) / kWhole;
    frame.left += gain.value * std::lerp(between.first.left, between.second.left, part);
    frame.right += gain.value * std::lerp(between.first.right, between.second.right, part);
    gain.value += gain.step;
    between.part += step;
  }
  return goes_on;
}

auto Mixer::Voice::Find(size_t frame, uint32_t repeats) const -> Place {
  const Sound::Block* block = &sound_->first();
  for (size_t left = frame / Sound::kBlockFrames; left; --left) block = block->next.get();
  return {block, frame % Sound::kBlockFrames, frame, repeats};
}

void Mixer::Push(std::atomic<Voice*>& list, Voice* voice) {
  voice->next = list;
  while (!list.compare_exchange_weak(voice->next, voice)) {
  }
}

void Mixer::Free(Voice* list) {
  while (list) delete std::exchange(list, list->next);
}

Mixer::~Mixer() {
  for (const auto& [id, voice] : voices_) {
    if (!voice->has_sound()) delete voice;  // the others are in a list
  }
  for (Voice* const list : {added_.load(), playing_, removed_.load()}) Free(list);
}

template <class Use>
bool Mixer::With(VoiceId id, Use use) {
  std::scoped_lock lock(mutex_);
  const auto found = voices_.find(id);
  return found != voices_.end() && use(*found->second);
}

Mixer::VoiceId Mixer::AddVoice(SoundFormat format) {
  Free(removed_.exchange(nullptr));
  if (!IsPlayable(format)) return 0;
  std::scoped_lock lock(mutex_);
  while (!++last_id_ || voices_.contains(last_id_)) {
  }
  voices_[last_id_] = new Voice(std::move(format));
  return last_id_;
}

SoundFormat Mixer::GetFormat(VoiceId id) {
  SoundFormat format{};
  With(id, [&](const Voice& voice) { return format = voice.format, true; });
  return format;
}

bool Mixer::SetSound(VoiceId id, std::shared_ptr<const Sound> sound, uint32_t repeats) {
  return With(id, [&](Voice& voice) {
    if (voice.has_sound()) return false;
    voice.SetSound(std::move(sound), repeats);
    Push(added_, &voice);
    return true;
  });
}

bool Mixer::Start(VoiceId id) {
  return With(id, [](Voice& voice) { return voice.Start(), true; });
}

bool Mixer::Stop(VoiceId id) {
  return With(id, [](Voice& voice) { return voice.Stop(), true; });
}

bool Mixer::Plays(VoiceId id) {
  return With(id, [](Voice& voice) { return voice.plays(); });
}

bool Mixer::SetVolume(VoiceId id, float volume) {
  return With(id, [&](Voice& voice) { return voice.volume = Limit(volume, kLoudest), true; });
}

bool Mixer::SetSpeed(VoiceId id, float speed) {
  return With(id, [&](Voice& voice) { return voice.speed = Limit(speed, kFastest), true; });
}

bool Mixer::RemoveVoice(VoiceId id) {
  std::unique_lock lock(mutex_);
  const auto found = voices_.extract(id);
  lock.unlock();
  if (found) Remove(found.mapped());
  Free(removed_.exchange(nullptr));
  return !found.empty();
}

void Mixer::RemoveAllVoices() {
  std::scoped_lock lock(mutex_);
  for (const auto& [id, voice] : voices_) Remove(voice);
  voices_.clear();
}

void Mixer::Remove(Voice* voice) {
  if (voice->has_sound())
    voice->Remove();  // the mixing thread lets it fade out first
  else
    delete voice;
}

void Mixer::Mix(std::span<Frame> out) {
  std::ranges::fill(out, Frame{});
  for (Voice* voice = added_.exchange(nullptr); voice;) {
    Voice* const next = std::exchange(voice->next, playing_);
    playing_ = std::exchange(voice, next);
  }
  while (!out.empty()) {
    const auto piece = out.first(std::min(out.size(), kPiece));
    for (Voice** link = &playing_; Voice* const voice = *link;) {
      if (voice->Mix(piece)) {
        link = &voice->next;
      } else {
        *link = voice->next;
        Push(removed_, voice);
      }
    }
    for (Frame& frame : piece)
      frame = {std::clamp(frame.left, -1.f, 1.f), std::clamp(frame.right, -1.f, 1.f)};
    out = out.subspan(piece.size());
  }
}

}  // namespace kiv::audio
