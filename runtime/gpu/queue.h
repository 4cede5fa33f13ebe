#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "runtime/gpu/program.h"
#include "runtime/gpu/resources.h"

// The way from the threads that record to the one that has the context.
namespace kiv::gpu {

class Replay;

// The objects that the other headers declare. Their fields below the mark belong to the thread with
// the context. Names are OpenGL's, and only valid in the epoch that stands beside them.
struct Program {
  explicit Program(ProgramSource source) : source(std::move(source)) {}
  const ProgramSource source;
  // --
  uint32_t epoch = 0;
  bool finished = false;                       // since a draw has needed it
  uint32_t name = 0;                           // 0 when it was refused
  uint32_t constants_size[2] = {0, 0};         // by stage
  int32_t half_pixel = -1;                     // where the uniform is
  uint16_t moved_width = 0, moved_height = 0;  // the target for which it was set last; 0: not moved
};

struct Texture {
  explicit Texture(const TextureDescription& description) : description(description) {}
  const TextureDescription description;
  // --
  uint32_t epoch = 0;
  uint32_t name = 0, framebuffer = 0;
  int scale = 1;
  size_t size = 0;             // in bytes
  bool drawn_plainly = false;  // by a program that ProgramSource calls plain
};

struct Target {
  const int width, height;
  const bool depth;
  const int samples;
  // --
  uint32_t epoch = 0;
  uint32_t name = 0, framebuffer = 0;
  bool is_texture = false;  // or a renderbuffer
};

// Commands one after another, and the bytes that they refer to.
struct Block {
  static constexpr size_t kCommandsSize = 256 << 10, kDataSize = 1 << 20;

  Block(uint32_t number, size_t data_size)
      : number(number),
        data_size(data_size),
        commands(new std::byte[kCommandsSize]),
        data(new std::byte[data_size]) {}

  const uint32_t number;  // in the frame
  const size_t data_size;
  size_t commands_used = 0, data_used = 0;
  const std::unique_ptr<std::byte[]> commands, data;
  std::vector<std::unique_ptr<std::byte[]>> texels;
};

// Each command stands behind one of these.
struct CommandHeader {
  void (*run)(Replay& replay, const void* command);
  size_t size;  // of both
};

// Counts the starts of the back end. Once it's counted, the back end takes new frames.
uint32_t CurrentEpoch();
// The drawing thread's side. False for a block that is lost, because the back end didn't run when
// its frame began, or has stopped since.
bool Publish(const Block* block);
// Waits until the frame is shown or the back end stops.
void WaitForFrame(uint32_t frame);

}  // namespace kiv::gpu
