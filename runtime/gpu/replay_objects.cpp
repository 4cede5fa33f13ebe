/*
 * Makes, fills and deletes the OpenGL objects that programs, textures, samplers and targets stand
 * for. Programs, textures and targets keep the epoch in which their names were made; when it
 * differs from epoch_, the names mean nothing in this context, so they are made again and never
 * deleted. Programs take two steps: Prepare starts compiling and linking, and Finish asks for the
 * result and sets the uniforms. Much of this work binds things that draws bind too, so it sets the
 * changed flags, which tell the drawing code what to give OpenGL again.
 */
#include <epoxy/gl.h>

#include <algorithm>
#include <utility>

#include "runtime/gpu/replay.h"
#include "runtime/log.h"

// The OpenGL objects behind programs, textures and targets. Made when they are first needed.
namespace kiv::gpu {
namespace {

constexpr char kCategory[] = "gpu";

// Indexed by the value of a sampler's u or v, so the order has to follow that enum.
constexpr GLenum kWraps[] = {GL_REPEAT, GL_MIRRORED_REPEAT, GL_CLAMP_TO_EDGE, GL_CLAMP_TO_BORDER};

// OpenGL's messages about a shader or program, without the last line's end.
template <class GetLog>
std::string Messages(GetLog get_log, GLuint name) {
  // A longer log is cut to fit. The length that OpenGL returns leaves out the closing zero, so the
  // resize drops that too.
  std::string text(2000, 0);
  GLsizei length = 0;
  get_log(name, static_cast<GLsizei>(text.size()), &length, text.data());
  text.resize(static_cast<size_t>(length));
  while (text.ends_with('\n')) text.pop_back();
  return text;
}

// Doesn't ask whether the shader compiled, as that would wait for the compiler. A failure shows
// later, when Finish finds the program not linked.
void AddStage(GLuint program, GLenum stage, const std::string& text) {
  const GLuint shader = glCreateShader(stage);
  const char* const start = text.data();
  const auto length = static_cast<GLint>(text.size());
  glShaderSource(shader, 1, &start, &length);
  glCompileShader(shader);
  glAttachShader(program, shader);
  glDeleteShader(shader);  // goes with the program
}

// Has to run before the program is deleted: AddStage has already given up the shaders, and only
// their attachment keeps them and their logs alive.
void ReportRefused(const ProgramSource& source, GLuint program) {
  GLuint shaders[2];
  GLsizei count = 0;
  glGetAttachedShaders(program, 2, &count, shaders);
  for (GLsizei i = 0; i < count; ++i) {
    GLint stage = 0, compiled = 0;
    glGetShaderiv(shaders[i], GL_SHADER_TYPE, &stage);
    glGetShaderiv(shaders[i], GL_COMPILE_STATUS, &compiled);
    if (!compiled)
      LogError(kCategory, "{}: OpenGL refuses the {} shader: {}", source.name,
               stage == GL_VERTEX_SHADER ? "vertex" : "fragment",
               Messages(glGetShaderInfoLog, shaders[i]));
  }
  LogError(kCategory, "{}: OpenGL refuses the program: {}", source.name,
           Messages(glGetProgramInfoLog, program));
}

// Compressed formats store blocks of 4 by 4 texels, and a part of a block takes a whole one. A
// kDxt1 level of 10 by 6 has 3 by 2 blocks, so 48 bytes; with 4 bytes a texel it would be 240.
size_t LevelSize(TexelFormat format, int width, int height) {
  const auto blocks = [](int length) { return static_cast<size_t>(length + 3) / 4; };
  switch (format) {
    case TexelFormat::kDxt1:
      return blocks(width) * blocks(height) * 8;
    case TexelFormat::kDxt3:
    case TexelFormat::kDxt5:
      return blocks(width) * blocks(height) * 16;
    default:
      return size_t{4} * static_cast<size_t>(width) * static_cast<size_t>(height);
  }
}

GLenum CompressedFormat(TexelFormat format) {
  return format == TexelFormat::kDxt1   ? GL_COMPRESSED_RGBA_S3TC_DXT1_EXT
         : format == TexelFormat::kDxt3 ? GL_COMPRESSED_RGBA_S3TC_DXT3_EXT
                                        : GL_COMPRESSED_RGBA_S3TC_DXT5_EXT;
}

// Relies on OpenGL numbering red, green, blue and alpha in a row, as Channel does: kBlue is 2, and
// GL_RED + 2 is GL_BLUE.
GLint ChannelName(Channel channel) {
  return channel == Channel::kZero  ? GL_ZERO
         : channel == Channel::kOne ? GL_ONE
                                    : GL_RED + static_cast<int>(channel);
}

bool Uses(const Targets& targets, const Target& target) {
  return targets.depth == &target || std::ranges::count(targets.colours, &target);
}

}  // namespace

// Many drivers compile on threads of their own, until somebody asks for the result.
void Replay::Prepare(Program& program) {
  if (program.epoch == epoch_) return;
  program.epoch = epoch_;
  program.finished = false;
  program.name = glCreateProgram();
  AddStage(program.name, GL_VERTEX_SHADER, program.source.vertex);
  AddStage(program.name, GL_FRAGMENT_SHADER, program.source.fragment);
  glLinkProgram(program.name);
}

void Replay::Finish(Program& program) {
  Prepare(program);
  if (program.finished) return;
  // Set before the result is known, so that a refused program is reported once and then keeps the
  // name 0.
  program.finished = true;
  const ProgramSource& source = program.source;
  GLint linked = 0;
  glGetProgramiv(program.name, GL_LINK_STATUS, &linked);
  if (!linked) {
    ReportRefused(source, program.name);
    glDeleteProgram(program.name);
    program.name = 0;
    return;
  }

  const std::string* const blocks[] = {&source.vertex_constants, &source.fragment_constants};
  for (GLuint stage = 0; stage < 2; ++stage) {
    // Stays 0 when the stage has no constants or the linker dropped the block. Otherwise the block
    // reads from the binding point with the stage's number: 0 for vertex, 1 for fragment.
    program.constants_size[stage] = 0;
    if (blocks[stage]->empty()) continue;
    const GLuint block = glGetUniformBlockIndex(program.name, blocks[stage]->c_str());
    if (block == GL_INVALID_INDEX) continue;  // nothing in it is used
    glUniformBlockBinding(program.name, block, stage);
    GLint size = 0;
    glGetActiveUniformBlockiv(program.name, block, GL_UNIFORM_BLOCK_DATA_SIZE, &size);
    program.constants_size[stage] = static_cast<uint32_t>(size);
  }
  // glUniform calls set values in the program in use, so this one takes the place of the current
  // program, and program_changed_ is set below. Names that the linker dropped give location -1,
  // which OpenGL ignores.
  glUseProgram(program.name);
  for (size_t unit = 0; unit < source.samplers.size(); ++unit)
    glUniform1i(glGetUniformLocation(program.name, source.samplers[unit].c_str()),
                static_cast<GLint>(unit));
  glUniform1f(glGetUniformLocation(program.name, "pixel_size"), 1 / static_cast<float>(scale_));
  glUniform4f(glGetUniformLocation(program.name, "ones"), 1, 1, 1, 1);
  program.half_pixel = glGetUniformLocation(program.name, "half_pixel");
  program.moved_width = program.moved_height = 0;
  program_changed_ = true;
}

void Replay::Destroy(Program& program) {
  // The pointer is dropped whatever the epoch. Deleting a name of an earlier epoch could hit
  // another object of this context, while the 0 of a refused program is ignored.
  if (program_ == &program) program_ = nullptr;
  if (program.epoch == epoch_) glDeleteProgram(program.name);
}

// Textures

// Without an exact format for itself, Mesa's software renderer takes that of the texels. It copies
// them ten times as quickly then, and has a short way to draw them.
void Replay::FillLevel(int level, int width, int height, const std::byte* texels) const {
  glTexImage2D(GL_TEXTURE_2D, level, is_software_ ? GL_RGBA : GL_RGBA8, width, height, 0, GL_BGRA,
               GL_UNSIGNED_INT_8_8_8_8_REV, texels);
}

// A texture that has a name in this epoch keeps it, and only its levels are replaced. Texels, if
// given, must have the scaled size, level after level.
void Replay::MakeStorage(Texture& texture, int scale, const std::byte* texels) {
  const TextureDescription& description = texture.description;
  if (texture.epoch != epoch_) {
    texture.epoch = epoch_;
    texture.framebuffer = 0;
    // Storage of an earlier epoch must not be taken off texture_bytes_ below.
    texture.size = 0;
    glGenTextures(1, &texture.name);
    textures_changed_ = ~0u;  // units that have it read black so far
  }
  // Unit 0 serves as the place to work on textures, so the one that draws expect there must be
  // bound again.
  textures_changed_ |= 1;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture.name);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  const TexelFormat format = description.format;
  texture.scale = scale;
  texture_bytes_ -= texture.size;
  texture.size = 0;
  int width = description.width * scale, height = description.height * scale;
  for (int level = 0; level < description.levels; ++level) {
    const size_t size = LevelSize(format, width, height);
    if (format == TexelFormat::kColour)
      FillLevel(level, width, height, texels);
    else if (format == TexelFormat::kDepth)
      glTexImage2D(GL_TEXTURE_2D, level, GL_DEPTH24_STENCIL8, width, height, 0, GL_DEPTH_STENCIL,
                   GL_UNSIGNED_INT_24_8, nullptr);
    else
      glCompressedTexImage2D(GL_TEXTURE_2D, level, CompressedFormat(format), width, height, 0,
                             static_cast<GLsizei>(size), texels);
    // Null stays null, so that the further levels get room but no contents.
    if (texels) texels += size;
    texture.size += size;
    // Neither side goes below 1: 8 by 2 is followed by 4 by 1, 2 by 1 and 1 by 1.
    width = std::max(width / 2, 1);
    height = std::max(height / 2, 1);
  }
  texture_bytes_ += texture.size;
  // OpenGL otherwise expects levels down to 1 by 1, and a texture that lacks some is incomplete
  // when a sampler uses levels.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, description.levels - 1);
  SetChannels(texture);
}

// Works on the texture bound to the active unit, which must be the one passed in.
void Replay::SetChannels(const Texture& texture) {
  GLint channels[4];
  std::ranges::transform(texture.description.channels, channels, ChannelName);
  glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, channels);
}

uint32_t Replay::FramebufferOf(Texture& texture) {
  // Binds the framebuffer only when it makes it, so callers can't count on either binding. The
  // texture needs its name first.
  if (texture.framebuffer) return texture.framebuffer;
  glGenFramebuffers(1, &texture.framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, texture.framebuffer);
  if (texture.description.format != TexelFormat::kDepth) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0);
    return texture.framebuffer;
  }
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, texture.name,
                         0);
  // There is no colour image here, and a draw or read buffer that names one can make the
  // framebuffer incomplete.
  glDrawBuffer(GL_NONE);
  glReadBuffer(GL_NONE);
  return texture.framebuffer;
}

void Replay::Destroy(Texture& texture) {
  for (TextureCommand& unit : textures_) {
    if (unit.texture == &texture) unit.texture = nullptr;
  }
  if (picture_ == &texture) picture_ = nullptr;
  if (texture.epoch != epoch_) return;
  texture_bytes_ -= texture.size;
  glDeleteFramebuffers(1, &texture.framebuffer);
  glDeleteTextures(1, &texture.name);
}

uint32_t Replay::SamplerName(const Sampler& sampler) {
  // The player's setting isn't compared, so a sampler keeps the anisotropy it was made with for as
  // long as it is in this list.
  for (const SamplerObject& made : samplers_) {
    if (made.sampler == sampler) return made.name;
  }
  GLuint name;
  glGenSamplers(1, &name);
  const bool linear = sampler.minify > Filter::kPoint;
  const GLint minify = sampler.levels == Filter::kNone ? (linear ? GL_LINEAR : GL_NEAREST)
                       : sampler.levels == Filter::kPoint
                           ? (linear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST)
                           : (linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR);
  glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, minify);
  glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER,
                      sampler.magnify > Filter::kPoint ? GL_LINEAR : GL_NEAREST);
  glSamplerParameteri(name, GL_TEXTURE_WRAP_S, kWraps[static_cast<int>(sampler.u)]);
  glSamplerParameteri(name, GL_TEXTURE_WRAP_T, kWraps[static_cast<int>(sampler.v)]);
  glSamplerParameterf(name, GL_TEXTURE_LOD_BIAS, sampler.level_bias);
  // Alpha is in the top byte, then red, green and blue: 0x80FF0000 becomes 1, 0, 0 and about 0.5.
  const uint32_t border = sampler.border;
  const GLfloat colour[] = {
      static_cast<float>(border >> 16 & 255) / 255, static_cast<float>(border >> 8 & 255) / 255,
      static_cast<float>(border & 255) / 255, static_cast<float>(border >> 24) / 255};
  glSamplerParameterfv(name, GL_TEXTURE_BORDER_COLOR, colour);
  float anisotropy = sampler.minify == Filter::kAnisotropic ? sampler.anisotropy : 1;
  // A setting of -1 leaves the sampler's own value, 0 turns it off, and others are powers of two:
  // 3 gives 4, and 5 or more gives 16. Point filters are left out.
  if (linear && anisotropy_ >= 0)
    anisotropy = anisotropy_ ? static_cast<float>(1 << std::min(anisotropy_ - 1, 4)) : 1;
  if (max_anisotropy_ > 1)
    glSamplerParameterf(name, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        std::clamp(anisotropy, 1.0f, max_anisotropy_));
  samplers_.push_back({sampler, name});
  return name;
}

// Targets

void Replay::Attach(const Target& target, uint32_t place) {
  if (target.is_texture)
    glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, target.name, 0);
  else
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, target.name);
}

void Replay::ClearNew(bool depth) {
  // The scissor and the masks limit clears as well, and would leave parts of the new memory as
  // they were. It is the bound framebuffer that gets cleared.
  glDisable(GL_SCISSOR_TEST);
  if (depth) {
    glDepthMask(true);
    glStencilMask(~0u);
    glClearBufferfi(GL_DEPTH_STENCIL, 0, 1, 0);
  } else {
    constexpr GLfloat kBlack[4] = {};
    glColorMask(true, true, true, true);
    glClearBufferfv(GL_COLOR, 0, kBlack);
  }
  masks_changed_ = true;
}

void Replay::Prepare(Target& target) {
  if (target.epoch == epoch_) return;
  target.epoch = epoch_;
  const int samples = std::min(target.samples, max_samples_);
  const int width = target.width * scale_, height = target.height * scale_;
  // A texture has the format of those that it is copied into.
  target.is_texture = !target.depth && !samples;
  // Only colour targets without multisampling are textures, which is what lets SwapPictures trade
  // them. With max_samples_ at 0, every colour target is one.
  if (target.is_texture) {
    glGenTextures(1, &target.name);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, target.name);
    textures_changed_ |= 1;
    FillLevel(0, width, height, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  } else {
    glGenRenderbuffers(1, &target.name);
    glBindRenderbuffer(GL_RENDERBUFFER, target.name);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples,
                                     target.depth ? GL_DEPTH24_STENCIL8 : GL_RGBA8, width, height);
  }
  glGenFramebuffers(1, &target.framebuffer);
  // This takes the place of the framebuffer that draws go to, hence targets_changed_ at the end.
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer);
  Attach(target, target.depth ? GL_DEPTH_STENCIL_ATTACHMENT : GL_COLOR_ATTACHMENT0);
  if (target.depth) {
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  ClearNew(target.depth);
  targets_changed_ = true;
}

// Both need names of this epoch, and the target must be a texture. Each framebuffer has its
// texture attached by name, so the two move as a pair; the texture's must exist already, since the
// target takes it over.
void Replay::SwapPictures(Target& target, Texture& texture) {
  std::swap(target.name, texture.name);
  std::swap(target.framebuffer, texture.framebuffer);
  // The framebuffers shared by several targets still have the old name attached, which is now the
  // texture's.
  DropFramebuffers(target);
  textures_changed_ = ~0u;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture.name);
  // Channels belong to the OpenGL texture, and the one that came from the target hasn't got these
  // yet.
  SetChannels(texture);
  glBindFramebuffer(GL_FRAMEBUFFER, texture.framebuffer);
}

void Replay::DropFramebuffers(const Target& target) {
  std::erase_if(framebuffers_, [&](const Framebuffer& framebuffer) {
    const bool uses = Uses(framebuffer.targets, target);
    if (uses) glDeleteFramebuffers(1, &framebuffer.name);
    return uses;
  });
  targets_changed_ = true;
}

void Replay::Destroy(Target& target) {
  // Lets go of the targets while the pointer is still good. Framebuffers are found by pointer too,
  // so they are dropped even if the target was never made in this epoch.
  if (Uses(targets_, target)) Do(TargetsCommand{});
  DropFramebuffers(target);
  if (target.epoch != epoch_) return;
  glDeleteFramebuffers(1, &target.framebuffer);
  target.is_texture ? glDeleteTextures(1, &target.name) : glDeleteRenderbuffers(1, &target.name);
}

}  // namespace kiv::gpu
