#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <chrono>
#include <ctime>

#include "tests/gpu/d3d_scene.h"

// A frame of 1,000 textured quads of 48 x 64 pixels with three textures and two blend modes, by way
// of the console's Direct3D and by plain calls of OpenGL. The first may take 1.3 times as long.
namespace {

constexpr int kWidth = 1280, kHeight = 720, kQuads = 1000, kTextures = 3, kTextureSide = 256;

struct Quad {
  float left, top, right, bottom;
  int texture;
  bool adds;  // else blends by opacity
};
Quad QuadAt(int i) {
  const int x = i * 97 % (kWidth - 48), y = i * 61 % (kHeight - 64);
  const auto across = [](int x) { return 2.0f * static_cast<float>(x) / kWidth - 1; };
  const auto up = [](int y) { return 1 - 2.0f * static_cast<float>(y) / kHeight; };
  return {across(x), up(y), across(x + 48), up(y + 64), i / 10 % kTextures, i / 100 % 2 == 1};
}

std::vector<uint32_t> Texels(int texture) {
  std::vector<uint32_t> texels(kTextureSide * kTextureSide);
  for (uint32_t i = 0; i < texels.size(); ++i) texels[i] = i * 2654435761u >> texture;
  return texels;
}

// The processor time of all threads for a frame, which is steadier than the time on a busy machine.
class ProcessTime {
 public:
  void Report(benchmark::State& state) const {
    state.counters["process_ms"] =
        (Now() - start_) * 1000 / static_cast<double>(state.iterations());
  }

 private:
  static double Now() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
  }
  const double start_ = Now();
};

void ConsoleQuads(benchmark::State& state) {
  tests::D3dScene scene(kWidth, kHeight, false);
  std::vector<std::unique_ptr<tests::TestTexture>> textures;
  std::vector<std::unique_ptr<tests::TestBuffer>> buffers;
  for (int i = 0; i < kTextures; ++i) {
    textures.emplace_back(new tests::TestTexture(kTextureSide, kTextureSide))->Write(Texels(i));
  }
  for (int i = 0; i < kQuads; ++i) {
    const Quad q = QuadAt(i);
    const tests::TestVertex corners[] = {{q.left, q.bottom, 0, 0, 1},
                                         {q.right, q.bottom, 0, 1, 1},
                                         {q.left, q.top, 0, 0, 0},
                                         {q.right, q.top, 0, 1, 0}};
    buffers.emplace_back(new tests::TestBuffer(corners));
  }
  console::SetRenderState(scene.device, console::kBlendState, 1);
  std::chrono::duration<double> recording{};
  const auto draw = [&] {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kQuads; ++i) {
      const Quad q = QuadAt(i);
      console::SetRenderState(scene.device, console::kSourceFactorState, q.adds ? 1 : 6);
      console::SetRenderState(scene.device, console::kDestinationFactorState, q.adds ? 1 : 7);
      scene.Use(&textures[q.texture]->header, {1, 1, 1, 0.5f + 0.0001f * static_cast<float>(i)});
      scene.Bind(*buffers[i]);
      console::DrawVertexRange(scene.device, 6, 0, 4);
    }
    recording += std::chrono::steady_clock::now() - start;
    scene.Present();
  };
  draw();  // compiles the program
  recording = {};
  const ProcessTime time;
  for (auto _ : state) draw();
  time.Report(state);
  state.counters["record_draw_ns"] =
      recording.count() * 1e9 / kQuads / static_cast<double>(state.iterations());
}
BENCHMARK(ConsoleQuads)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(2);

GLuint MakeProgram() {
  constexpr const char* kSources[] = {R"(#version 330 core
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 coordinate;
out vec2 uv;
void main() { uv = coordinate; gl_Position = vec4(position, 0.0, 1.0); })",
                                      R"(#version 330 core
in vec2 uv;
uniform vec4 colour;
uniform sampler2D picture;
out vec4 result;
void main() { result = texture(picture, uv) * colour; })"};
  const GLuint program = glCreateProgram();
  for (const GLenum stage : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, 1, &kSources[stage == GL_FRAGMENT_SHADER], nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);
  }
  glLinkProgram(program);
  return program;
}

void DrawPlainQuads(benchmark::State& state) {
  GLuint names[4], framebuffer, target, vertex_array;
  glGenTextures(kTextures, names);
  for (int i = 0; i < kTextures; ++i) {
    glBindTexture(GL_TEXTURE_2D, names[i]);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, kTextureSide, kTextureSide, 0, GL_BGRA,
                 GL_UNSIGNED_INT_8_8_8_8_REV, Texels(i).data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  }
  glGenRenderbuffers(1, &target);
  glBindRenderbuffer(GL_RENDERBUFFER, target);
  glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, kWidth, kHeight);
  glGenFramebuffers(1, &framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, target);
  std::vector<float> vertices;
  for (int i = 0; i < kQuads; ++i) {
    const Quad q = QuadAt(i);
    vertices.insert(vertices.end(), {q.left, q.bottom, 0, 1, q.right, q.bottom, 1, 1,  //
                                     q.left, q.top, 0, 0, q.right, q.top, 1, 0});
  }
  glGenVertexArrays(1, &vertex_array);
  glBindVertexArray(vertex_array);
  glGenBuffers(1, &names[3]);
  glBindBuffer(GL_ARRAY_BUFFER, names[3]);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(float)),
               vertices.data(), GL_STATIC_DRAW);
  for (GLuint i = 0; i < 2; ++i) {
    glVertexAttribPointer(i, 2, GL_FLOAT, false, 16,
                          reinterpret_cast<const void*>(uintptr_t{i * 8}));
    glEnableVertexAttribArray(i);
  }
  const GLuint program = MakeProgram();
  const GLint colour = glGetUniformLocation(program, "colour");
  glUseProgram(program);
  glActiveTexture(GL_TEXTURE0);
  glBindSampler(0, 0);
  glEnable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);

  const auto draw = [&] {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, kWidth, kHeight);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    for (int i = 0; i < kQuads; ++i) {
      const Quad q = QuadAt(i);
      glBindTexture(GL_TEXTURE_2D, names[q.texture]);
      q.adds ? glBlendFunc(GL_ONE, GL_ONE) : glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
      glUniform4f(colour, 1, 1, 1, 0.5f + 0.0001f * static_cast<float>(i));
      glDrawArrays(GL_TRIANGLE_STRIP, i * 4, 4);
    }
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, kWidth, kHeight, 0, 0, kWidth, kHeight, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    glFinish();
  };
  draw();
  const ProcessTime time;
  for (auto _ : state) draw();
  time.Report(state);
  glDeleteProgram(program);
  glDeleteVertexArrays(1, &vertex_array);
  glDeleteBuffers(1, &names[3]);
  glDeleteFramebuffers(1, &framebuffer);
  glDeleteRenderbuffers(1, &target);
  glDeleteTextures(kTextures, names);
}

void PlainQuads(benchmark::State& state) {
  tests::Offscreen offscreen(kWidth, kHeight, false);
  offscreen.WithContext([&] { DrawPlainQuads(state); });
}
BENCHMARK(PlainQuads)->Unit(benchmark::kMillisecond)->UseRealTime()->MinTime(2);

}  // namespace
