#include "runtime/audio/sound.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <cstring>
#include <numeric>
#include <utility>

#include "runtime/audio/xma.h"
#include "runtime/host/host.h"
#include "runtime/log.h"

namespace kiv::audio {
namespace {

// libavcodec brings a hundred other libraries along, which would slow down every start. So it's
// loaded with the first sound, by the thread that decodes it.
struct Codecs {
#define FUNCTION(name) decltype(&::name) const name = Find<decltype(&::name)>(#name)
  FUNCTION(av_packet_alloc);
  FUNCTION(av_packet_free);
  FUNCTION(avcodec_alloc_context3);
  FUNCTION(avcodec_find_decoder);
  FUNCTION(avcodec_free_context);
  FUNCTION(avcodec_open2);
  FUNCTION(avcodec_receive_frame);
  FUNCTION(avcodec_send_packet);
#undef FUNCTION

  static const Codecs& Get() {
    static const Codecs codecs;
    return codecs;
  }

 private:
  template <class Function>
  static Function Find(const char* name) {
    static void* const library =
        host::LoadLibraryA("avcodec-" AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR));
    return library ? reinterpret_cast<Function>(host::GetProcAddress(library, name)) : nullptr;
  }
};

// Frees the objects of these libraries, which want a pointer to the pointer.
struct Free {
  void operator()(AVCodecContext* codec) const { Codecs::Get().avcodec_free_context(&codec); }
  void operator()(AVPacket* packet) const { Codecs::Get().av_packet_free(&packet); }
  void operator()(AVFrame* frame) const { av_frame_free(&frame); }
  void operator()(SwrContext* converter) const { swr_free(&converter); }
};

uint32_t CountChannels(const SoundFormat& format) {
  uint32_t count = 0;
  for (const auto& stream : format.streams) count += std::min(stream.channels, 1000u);
  return count;
}

}  // namespace

bool IsPlayable(const SoundFormat& format) {
  constexpr uint32_t kMostChannels = 8, kLeastRate = 4'000, kMostRate = 192'000;
  const uint32_t channels = CountChannels(format);
  return channels && channels <= kMostChannels && format.streams[0].rate >= kLeastRate &&
         format.streams[0].rate <= kMostRate;
}

// Turns the data into samples of the mixer's rate.
class Sound::Decoder {
 public:
  Decoder(const SoundFormat& format, std::span<const uint8_t> data, int channels)
      : format_(format),
        channels_(channels),
        size_(data.size()),
        data_(new uint8_t[data.size() + AV_INPUT_BUFFER_PADDING_SIZE]) {
    std::ranges::copy(data, data_.get());
    std::fill_n(data_.get() + size_, AV_INPUT_BUFFER_PADDING_SIZE, 0);
  }

  // The samples that come next; none at the end.
  std::span<const int16_t> Next() {
    samples_.clear();
    if (!codec_ && !Open()) {
      LogWarning("core", "There is no decoder for a sound of {} bytes", size_);
      return {};
    }
    const Codecs& codecs = Codecs::Get();
    while (samples_.empty() && !flushed_) {
      if (const int error = codecs.avcodec_receive_frame(codec_.get(), frame_.get()); error == 0)
        Convert(const_cast<const uint8_t**>(frame_->extended_data), frame_->nb_samples);
      else if (error == AVERROR(EAGAIN))
        SendPacket();
      else if (error == AVERROR_EOF)
        Convert(nullptr, 0);
      else
        damaged_ = true;  // the codec leaves such a packet out
    }
    if (flushed_ && damaged_) LogWarning("core", "A sound of {} bytes is damaged in places", size_);
    return samples_;
  }

 private:
  bool Open() {
    constexpr AVCodecID kCodecs[] = {AV_CODEC_ID_PCM_S16BE, AV_CODEC_ID_PCM_U8, AV_CODEC_ID_XMA1};
    const Codecs& codecs = Codecs::Get();
    if (!IsPlayable(format_) || !codecs.avcodec_open2) return false;
    av_log_set_level(AV_LOG_QUIET);
    packet_.reset(codecs.av_packet_alloc());
    const uint32_t channels = CountChannels(format_);
    const AVCodec* const codec = codecs.avcodec_find_decoder(kCodecs[format_.codec]);
    codec_.reset(codecs.avcodec_alloc_context3(codec));
    av_channel_layout_default(&codec_->ch_layout, static_cast<int>(channels));
    codec_->sample_rate = static_cast<int>(format_.streams[0].rate);
    if (format_.codec == SoundFormat::kXma) {
      packet_size_ = kXmaPacket;
      codec_->block_align = kXmaPacket;
      DescribeStreams();
    } else {
      const size_t frame_size = channels * (format_.codec == SoundFormat::kPcm16 ? 2 : 1);
      packet_size_ = 2048 * frame_size;
      size_ -= size_ % frame_size;
    }
    return codecs.avcodec_open2(codec_.get(), codec, nullptr) == 0 && OpenConverter();
  }

  bool OpenConverter() {
    AVChannelLayout layout;
    av_channel_layout_default(&layout, channels_);
    SwrContext* converter = nullptr;
    swr_alloc_set_opts2(&converter, &layout, AV_SAMPLE_FMT_S16, kRate, &codec_->ch_layout,
                        codec_->sample_fmt, codec_->sample_rate, 0, nullptr);
    converter_.reset(converter);
    return converter && swr_init(converter) == 0;
  }

  // The codec wants the head of a wave file of this kind, from its third field on.
  void DescribeStreams() {
    constexpr size_t kHead = 8, kStream = 20, kStreamCount = 4, kChannelCount = 17;
    const size_t size = kHead + kStream * format_.streams.size();
    auto* const head = static_cast<uint8_t*>(av_mallocz(size + AV_INPUT_BUFFER_PADDING_SIZE));
    head[kStreamCount] = static_cast<uint8_t>(format_.streams.size());
    for (size_t i = 0; i < format_.streams.size(); ++i)
      head[kHead + kStream * i + kChannelCount] = static_cast<uint8_t>(format_.streams[i].channels);
    codec_->extradata = head;
    codec_->extradata_size = static_cast<int>(size);
  }

  void SendPacket() {
    const size_t size = std::min(packet_size_, size_ - position_);
    packet_->data = size ? &data_[position_] : nullptr;  // nothing ends the stream
    packet_->size = static_cast<int>(size);
    position_ += size;
    if (Codecs::Get().avcodec_send_packet(codec_.get(), packet_.get())) damaged_ = true;
  }

  // Fills samples_. Without an origin the converter gives what it has kept back.
  void Convert(const uint8_t** from, int count) {
    flushed_ = !from;
    const int room = swr_get_out_samples(converter_.get(), count);
    samples_.resize(static_cast<size_t>(room) * channels_);
    auto* to = reinterpret_cast<uint8_t*>(samples_.data());
    const int made = swr_convert(converter_.get(), &to, room, from, count);
    samples_.resize(static_cast<size_t>(std::max(made, 0)) * channels_);
  }

  const SoundFormat format_;
  const int channels_;
  size_t size_, position_ = 0, packet_size_ = 0;
  const std::unique_ptr<uint8_t[]> data_;
  std::unique_ptr<AVCodecContext, Free> codec_;
  std::unique_ptr<AVPacket, Free> packet_;
  std::unique_ptr<AVFrame, Free> frame_{av_frame_alloc()};
  std::unique_ptr<SwrContext, Free> converter_;
  std::vector<int16_t> samples_;
  bool flushed_ = false, damaged_ = false;
};

Sound::Sound(const SoundFormat& format, std::span<const uint8_t> data, const XmaLoop& loop)
    : channels_(CountChannels(format) == 1 ? 1 : 2),
      decoder_(std::make_unique<Decoder>(format, data, channels_)) {
  if (IsPlayable(format) && format.codec == SoundFormat::kXma && loop.last_bit) {
    const auto place = [&](uint32_t bit, int quarter) {
      const size_t frame = CountXmaFrames(data, bit) * 4 + quarter;
      return frame * (kXmaFrameSize / 4) * kRate / format.streams[0].rate;
    };
    loop_begin_ = place(loop.first_bit, loop.first_quarter);
    loop_end_ = place(loop.last_bit, loop.last_quarter);
  }
}

Sound::~Sound() {
  // One after the other: long sounds have too many blocks for the stack.
  for (auto block = std::move(first_.next); block;) block = std::move(block->next);
}

bool Sound::Decode() {
  if (!decoder_) return false;
  const size_t enough = ready() + kBlockFrames;
  while (ready() < enough) {
    const auto samples = decoder_->Next();
    if (samples.empty()) {
      size_.store(ready(), std::memory_order_release);
      decoder_.reset();
      return false;
    }
    Append(samples);
  }
  return true;
}

void Sound::Append(std::span<const int16_t> samples) {
  size_t ready = this->ready();
  while (!samples.empty()) {
    const size_t used = ready % kBlockFrames;
    if (ready && !used) {
      last_->next = std::make_unique<Block>(channels_);
      last_ = last_->next.get();
    }
    const size_t frames = std::min(samples.size() / channels_, kBlockFrames - used);
    std::memcpy(&last_->samples[used * channels_], samples.data(), frames * channels_ * 2);
    samples = samples.subspan(frames * channels_);
    ready += frames;
    ready_.store(ready, std::memory_order_release);
  }
}

}  // namespace kiv::audio
