#include "runtime/gpu/gpu.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>

#include "guest/scalar.h"
#include "runtime/gpu/replay.h"

namespace kiv::gpu {
namespace {

using guest::Atomic;

// An object that somebody released while this frame was recorded. Commands of the frame may still
// use it.
struct Released {
  void (*destroy)(Replay& replay, void* object);
  void* object;
  uint32_t frame;
};

struct Queue {
  std::mutex mutex;                  // for the lists
  std::vector<const Block*> blocks;  // published, from `taken` on still to be done
  size_t taken = 0;
  bool takes_frame = false;        // the one that is being recorded
  std::vector<Program*> programs;  // still to be compiled
  std::vector<Released> released;

  Atomic<bool> running;
  Atomic<uint32_t> epoch;
  Atomic<uint32_t> shown;       // the last frame that the window has shown
  Atomic<uint32_t> work_count;  // changes when there is something to do
  // A frame was shown or the back end stopped. Waiting for it holds up the game's time.
  std::condition_variable progress;

  Replay replay;
};
Queue& GetQueue() {
  static auto* const queue = new Queue;  // outlives every thread
  return *queue;
}

void SignalWork(Queue& queue) {
  ++queue.work_count;
  queue.work_count.Wake();
}

void SignalProgress(Queue& queue) {
  { std::scoped_lock lock(queue.mutex); }  // so that nobody is about to wait
  queue.progress.notify_all();
}

template <class T>
void Release(T* object) {
  if (!object) return;
  const auto destroy = [](Replay& replay, void* object) {
    auto* const doomed = static_cast<T*>(object);
    replay.Destroy(*doomed);
    delete doomed;
  };
  Queue& queue = GetQueue();
  std::scoped_lock lock(queue.mutex);
  queue.released.push_back({destroy, object, FrameNumber()});
}

void DestroyReleased(Queue& queue, uint32_t last_frame) {
  std::vector<Released> doomed;
  {
    std::scoped_lock lock(queue.mutex);
    const auto later = [&](const Released& released) { return released.frame > last_frame; };
    const auto first = std::ranges::partition(queue.released, later).begin();
    doomed.assign(first, queue.released.end());
    queue.released.erase(first, queue.released.end());
  }
  for (const Released& released : doomed) released.destroy(queue.replay, released.object);
}

// Does the next piece of work, and returns whether there was one. The frame comes first, as it
// compiles the programs that it needs by itself.
bool DoWork(Queue& queue) {
  Program* program = nullptr;
  const Block* block = nullptr;
  {
    std::scoped_lock lock(queue.mutex);
    if (queue.taken < queue.blocks.size()) {
      block = queue.blocks[queue.taken++];
    } else {
      queue.blocks.clear();
      queue.taken = 0;
      if (!queue.programs.empty()) {
        program = queue.programs.back();
        queue.programs.pop_back();
      }
    }
  }
  if (program) queue.replay.Prepare(*program);
  if (block) queue.replay.Run(*block);
  return program || block;
}

}  // namespace

bool Start() {
  Queue& queue = GetQueue();
  if (!queue.replay.Start(queue.epoch + 1)) return false;
  queue.running = true;
  ++queue.epoch;
  return true;
}

void Stop() {
  Queue& queue = GetQueue();
  if (!queue.running) return;
  {
    std::scoped_lock lock(queue.mutex);
    queue.running = queue.takes_frame = false;
    queue.blocks.clear();
    queue.taken = 0;
  }
  DestroyReleased(queue, ~0u);
  queue.replay.Stop();
  queue.shown = queue.replay.last_frame();
  SignalProgress(queue);
}

bool Execute(int milliseconds) {
  using std::chrono::steady_clock;
  Queue& queue = GetQueue();
  if (!queue.running) return false;
  queue.replay.ForgetState();
  const auto end = steady_clock::now() + std::chrono::milliseconds(milliseconds);
  while (queue.replay.last_frame() == queue.shown) {
    const uint32_t seen = queue.work_count;
    const bool worked = DoWork(queue);
    const auto left = end - steady_clock::now();
    if (left <= left.zero()) break;
    if (!worked)
      queue.work_count.Wait(
          seen, static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(left).count()));
  }
  return queue.replay.last_frame() != queue.shown;
}

void SetDrawing(bool draws) { GetQueue().replay.SetDrawing(draws); }

void DrawPicture(int width, int height, bool letterbox) {
  GetQueue().replay.DrawPicture(width, height, letterbox);
}

void PictureShown() {
  Queue& queue = GetQueue();
  const uint32_t frame = queue.replay.last_frame();
  if (frame == queue.shown) return;
  DestroyReleased(queue, frame);
  queue.shown = frame;
  SignalProgress(queue);
}

Statistics GetStatistics() { return GetQueue().replay.statistics(); }

uint32_t CurrentEpoch() { return GetQueue().epoch; }

bool Publish(const Block* block) {
  Queue& queue = GetQueue();
  {
    std::scoped_lock lock(queue.mutex);
    if (block->number == 0) queue.takes_frame = queue.running;
    if (!queue.takes_frame) return false;
    queue.blocks.push_back(block);
  }
  SignalWork(queue);
  return true;
}

void WaitForFrame(uint32_t frame) {
  Queue& queue = GetQueue();
  std::unique_lock lock(queue.mutex);
  queue.progress.wait(lock, [&] { return queue.shown >= frame || !queue.running; });
}

Program* CreateProgram(ProgramSource source) {
  auto* const program = new Program(std::move(source));
  Queue& queue = GetQueue();
  {
    std::scoped_lock lock(queue.mutex);
    queue.programs.push_back(program);
  }
  SignalWork(queue);
  return program;
}

void ReleaseProgram(Program* program) {
  {
    Queue& queue = GetQueue();
    std::scoped_lock lock(queue.mutex);
    std::erase(queue.programs, program);
  }
  Release(program);
}

Texture* CreateTexture(const TextureDescription& description) { return new Texture(description); }
void ReleaseTexture(Texture* texture) { Release(texture); }

Target* CreateTarget(int width, int height, bool depth, int samples) {
  return new Target{width, height, depth, samples};
}
void ReleaseTarget(Target* target) { Release(target); }

}  // namespace kiv::gpu
