/*
 * Turns recorded commands into OpenGL calls, on the thread that has the context. Run uploads a
 * block's data into a buffer and then calls the function of each of its commands. Commands for
 * programs, constants, textures, targets, states and vertices store what they bring and raise a
 * change flag; a draw brings OpenGL up to date with those flags through PrepareDraw, and is left
 * out when something it needs is missing. Clears and copies change OpenGL's state directly, so
 * they raise the flags of what they disturb. A present command names the finished picture, which
 * DrawPicture later puts into the window.
 */
#include "runtime/gpu/replay.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <string_view>

#include "runtime/host/process.h"
#include "runtime/log.h"
#include "runtime/settings.h"

namespace kiv::gpu {
namespace {

constexpr char kCategory[] = "gpu";

// OpenGL's names, in the order of the enums in the headers.
constexpr GLenum kCompares[] = {GL_NEVER,   GL_LESS,     GL_EQUAL,  GL_LEQUAL,
                                GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
// Indexed by the number of the enum, so the order and the gaps count: the entries with GL_ZERO
// between the others keep GL_SRC_ALPHA_SATURATE at 16.
constexpr GLenum kFactors[] = {GL_ZERO,
                               GL_ONE,
                               GL_ZERO,
                               GL_ZERO,
                               GL_SRC_COLOR,
                               GL_ONE_MINUS_SRC_COLOR,
                               GL_SRC_ALPHA,
                               GL_ONE_MINUS_SRC_ALPHA,
                               GL_DST_COLOR,
                               GL_ONE_MINUS_DST_COLOR,
                               GL_DST_ALPHA,
                               GL_ONE_MINUS_DST_ALPHA,
                               GL_ZERO,
                               GL_ZERO,
                               GL_ZERO,
                               GL_ZERO,
                               GL_SRC_ALPHA_SATURATE};
// For GL_MIN and GL_MAX OpenGL ignores the blend factors.
constexpr GLenum kBlendOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_MIN, GL_MAX,
                                       GL_FUNC_REVERSE_SUBTRACT};
constexpr GLenum kPrimitives[] = {GL_POINTS,    GL_POINTS,       GL_LINES,         GL_LINE_STRIP,
                                  GL_TRIANGLES, GL_TRIANGLE_FAN, GL_TRIANGLE_STRIP};
// How glVertexAttribPointer reads an element. With `fraction` an unsigned byte of 255 reaches the
// shader as 1.0, without it as 255.0. GL_BGRA stands in place of a count of components, and OpenGL
// takes it only with normalized data, so its `fraction` must stay true.
struct ElementForm {
  GLint components;
  GLenum type;
  bool fraction;
};
constexpr ElementForm kElementForms[] = {
    {1, GL_FLOAT, false},
    {2, GL_FLOAT, false},
    {3, GL_FLOAT, false},
    {4, GL_FLOAT, false},
    {GL_BGRA, GL_UNSIGNED_BYTE, true},
    {4, GL_UNSIGNED_BYTE, false},
    {4, GL_UNSIGNED_BYTE, true},
    {2, GL_SHORT, false},
    {4, GL_SHORT, false},
    {2, GL_SHORT, true},
    {4, GL_SHORT, true},
    {2, GL_HALF_FLOAT, false},
    {4, GL_HALF_FLOAT, false},
};

void Enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

}  // namespace

// Checks come before the first object is made, so a failed start leaves nothing to delete. The
// epoch marks which textures, targets and programs have names in this context; those with another
// epoch count as not made yet.
bool Replay::Start(uint32_t epoch) {
  const int version = epoxy_gl_version();
  if (!epoxy_is_desktop_gl() || version < 33) {
    LogError(kCategory, "OpenGL 3.3 is needed; this is {}.{}", version / 10, version % 10);
    return false;
  }
  if (!epoxy_has_gl_extension("GL_EXT_texture_compression_s3tc")) {
    LogError(kCategory, "this OpenGL can't read compressed textures");
    return false;
  }
  const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  LogInfo(kCategory, "{}, OpenGL {}", renderer,
          reinterpret_cast<const char*>(glGetString(GL_VERSION)));
  is_software_ = renderer.starts_with("llvmpipe");
  if (is_software_) host::KeepFreedMemory();
  epoch_ = epoch;
  // A setting of 0 gives 1, and one of 5 gives 3. Sizes and areas of targets are multiplied by
  // this wherever they reach OpenGL.
  scale_ = std::clamp<int>(settings::resolution_scale, 1, 3);
  // Without a graphics chip, smoother edges and surfaces seen from the side take five times as
  // long.
  if (!is_software_) glGetIntegerv(GL_MAX_SAMPLES, &max_samples_);
  if (!is_software_ && epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
    glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &max_anisotropy_);
  glGenVertexArrays(1, &vertex_array_);
  // Stands in for a texture that is missing or has no storage in this epoch, see ApplyTexture.
  glGenTextures(1, &black_);
  glBindTexture(GL_TEXTURE_2D, black_);
  constexpr uint8_t kBlack[] = {0, 0, 0, 255};
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, kBlack);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
  ForgetState();
  return true;
}

// The OpenGL objects of other threads' textures and programs go with the context.
void Replay::Stop() {
  for (const DataBuffer& buffer : buffers_) glDeleteBuffers(1, &buffer.name);
  for (const SamplerObject& sampler : samplers_) glDeleteSamplers(1, &sampler.name);
  for (const Framebuffer& framebuffer : framebuffers_) glDeleteFramebuffers(1, &framebuffer.name);
  glDeleteVertexArrays(1, &vertex_array_);
  glDeleteTextures(1, &black_);
  // The frame number must outlive the reset below: kiv::gpu::Stop copies it into the queue's
  // `shown` right afterwards, and WaitForFrame compares later frames with that.
  const uint32_t last_frame = last_frame_;
  *this = Replay();
  last_frame_ = last_frame;
}

// Only says that OpenGL may differ from the stored state; the stored state itself stays, and the
// next draw sends it again. Execute calls this first, because the window's code and DrawPicture
// change the context between its calls. Textures have one bit for each unit and constants one for
// each stage.
void Replay::ForgetState() {
  program_changed_ = states_changed_ = masks_changed_ = vertices_changed_ = indices_changed_ =
      targets_changed_ = true;
  constants_changed_ = textures_changed_ = ~0u;
}

void Replay::Run(const Block& block) {
  // Buffers are kept by the block's number in the frame, so each frame fills those of the frame
  // before again, and commands can name a buffer by that number.
  if (block.number >= buffers_.size()) buffers_.resize(block.number + 1);
  if (block.data_used) {
    DataBuffer& buffer = buffers_[block.number];
    if (!buffer.name) glGenBuffers(1, &buffer.name);
    buffer.size = block.data_used;
    glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
    // New storage each time: draws of an earlier frame that the driver still has to do keep the
    // old bytes. It must come before the commands, which read from this buffer.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(buffer.size), block.data.get(),
                 GL_STREAM_DRAW);
  }
  const std::byte* command = block.commands.get();
  const std::byte* const end = command + block.commands_used;
  // The sizes must add up to exactly `commands_used`, or the loop misses its end. With a header of
  // 16 bytes and a command of 24, `size` is 40: the function gets the address 16 bytes on, and the
  // next header is 40 bytes on.
  while (command != end) {
    const auto& header = *reinterpret_cast<const CommandHeader*>(command);
    header.run(*this, command + sizeof header);
    command += header.size;
  }
}

// Programs

void Replay::Do(const ProgramCommand& command) {
  if (program_ == command.program) return;
  program_ = command.program;
  // The masks depend on how many targets the program writes, so they go with it.
  program_changed_ = masks_changed_ = true;
}

void Replay::Do(const ConstantsCommand& command) {
  constants_[static_cast<int>(command.stage)] = command;
  constants_changed_ |= 1u << static_cast<int>(command.stage);
}

// Textures

void Replay::Do(const TexelsCommand& command) { MakeStorage(*command.texture, 1, command.texels); }

void Replay::Do(const TextureCommand& command) {
  TextureCommand& unit = textures_[command.unit];
  if (unit.texture == command.texture && unit.sampler == command.sampler) return;
  unit = command;
  textures_changed_ |= 1u << command.unit;
}

void Replay::ApplyTexture(int unit) {
  const auto& [texture, sampler, number] = textures_[unit];
  glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
  // A name from another epoch belongs to a context that is gone, and may by now mean some other
  // texture in this one.
  glBindTexture(GL_TEXTURE_2D, texture && texture->epoch == epoch_ ? texture->name : black_);
  glBindSampler(static_cast<GLuint>(unit), SamplerName(sampler));
}

// Targets

void Replay::Do(const TargetsCommand& command) {
  if (targets_ == command.targets) return;
  targets_ = command.targets;
  targets_changed_ = masks_changed_ = true;
}

// Binds a framebuffer with the current targets. A plain draw touches only the first colour, so the
// rest may be whatever is attached already, or nothing if a switch is due anyway. For example,
// after a change to colour A with depth D, a plain draw attaches only A; a following draw with a
// depth test needs D, finds a difference and switches.
void Replay::ApplyTargets(bool is_plain) {
  Targets needed = targets_;
  if (is_plain) needed.depth = targets_changed_ ? nullptr : attached_.depth;
  for (int i = 1; is_plain && i < kColourTargets; ++i)
    needed.colours[i] = targets_changed_ ? nullptr : attached_.colours[i];
  if (!targets_changed_ && needed == attached_) return;
  targets_changed_ = false;
  attached_ = needed;
  // One framebuffer is kept for each combination of targets, together with whether it is complete.
  // So a combination that doesn't fit is reported when it is first made, and later only skipped.
  const auto found = std::ranges::find(framebuffers_, needed, &Framebuffer::targets);
  if (found != framebuffers_.end()) {
    framebuffer_complete_ = found->complete;
    glBindFramebuffer(GL_FRAMEBUFFER, found->name);
  } else {
    for (Target* target : needed.colours)
      if (target) Prepare(*target);
    if (needed.depth) Prepare(*needed.depth);
    GLuint name;
    glGenFramebuffers(1, &name);
    glBindFramebuffer(GL_FRAMEBUFFER, name);
    // Output i of the fragment shader goes to entry i, so gaps must be kept: colours 0 and 2 give
    // attachment 0, none, attachment 2.
    GLenum buffers[kColourTargets];
    for (GLenum i = 0; i < kColourTargets; ++i) {
      const Target* const target = needed.colours[i];
      buffers[i] = target ? GL_COLOR_ATTACHMENT0 + i : GL_NONE;
      if (target) Attach(*target, buffers[i]);
    }
    if (needed.depth) Attach(*needed.depth, GL_DEPTH_STENCIL_ATTACHMENT);
    glDrawBuffers(kColourTargets, buffers);
    framebuffer_complete_ = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    if (!framebuffer_complete_)
      LogError(kCategory, "targets of {} x {} don't go together", targets_.width, targets_.height);
    framebuffers_.push_back({needed, name, framebuffer_complete_});
    // Lowered a second time, as preparing the targets may have raised it, and the right
    // framebuffer is bound by now.
    targets_changed_ = false;
  }
  glViewport(0, 0, targets_.width * scale_, targets_.height * scale_);
}

void Replay::Do(const ClearCommand& command) {
  if (!draws_ || targets_ == Targets{}) return;  // the first frame has none yet
  ApplyTargets();
  if (!framebuffer_complete_) return;
  const ClearValues& values = command.values;
  // Clears obey the masks and the scissor. So the masks are opened here and set again by the next
  // draw, while the scissor is on only within this function; draws count on it being off.
  masks_changed_ = true;
  const auto [left, top, right, bottom] = values.area;
  glEnable(GL_SCISSOR_TEST);
  // OpenGL refuses negative sizes, so an area with its right side left of its left side becomes
  // empty.
  glScissor(left * scale_, top * scale_, std::max(right - left, 0) * scale_,
            std::max(bottom - top, 0) * scale_);
  glColorMask(true, true, true, true);
  for (int i = 0; i < kColourTargets; ++i) {
    if (values.colours >> i & 1 && targets_.colours[i]) glClearBufferfv(GL_COLOR, i, values.colour);
  }
  if (targets_.depth) {
    glDepthMask(true);
    glStencilMask(~0u);
    if (values.clear_depth) glClearBufferfv(GL_DEPTH, 0, &values.depth);
    const GLint stencil = values.stencil;
    if (values.clear_stencil) glClearBufferiv(GL_STENCIL, 0, &stencil);
  }
  glDisable(GL_SCISSOR_TEST);
  targets_changed_ |= is_software_;  // the next draw may need fewer
}

void Replay::Do(const CopyCommand& command) {
  if (!draws_ || !command.source) return;
  Target& source = *command.source;
  Texture& texture = *command.texture;
  const TextureDescription& description = texture.description;
  if (description.format != (source.depth ? TexelFormat::kDepth : TexelFormat::kColour)) {
    LogError(kCategory, "a target can't be copied into a texture of another kind");
    return;
  }
  Prepare(source);
  // The bindings change from here on, also on the ways that return early.
  targets_changed_ = true;
  // New storage has undefined contents and the copy may cover only a part of it, so it is cleared
  // first.
  const bool blank = texture.epoch != epoch_ || texture.scale != scale_;
  if (blank) MakeStorage(texture, scale_, nullptr);
  const GLuint framebuffer = FramebufferOf(texture);
  glDisable(GL_SCISSOR_TEST);
  if (blank) {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    ClearNew(source.depth);
  }

  Area area = command.area;
  int x = command.x, y = command.y;
  // Cuts one axis to what lies inside both the source and the texture, moving both starts
  // together. With start -5, end 100, to 2, and sizes 80 and 64, five are cut off in front: start
  // 0, to 7, and the end is min(100, 80, 57) = 57, which fills the texture up to 64. Without an
  // overlap the end isn't behind the start.
  const auto clip = [](int& start, int& end, int& to, int from_size, int to_size) {
    const int before = std::max({0, -start, -to});
    start += before;
    to += before;
    end = std::min({end, from_size, start + to_size - to});
  };
  clip(area.left, area.right, x, source.width, description.width);
  clip(area.top, area.bottom, y, source.height, description.height);
  const int width = area.right - area.left, height = area.bottom - area.top;
  if (width <= 0 || height <= 0) return;
  const auto is_whole = [&](const auto& size) {
    return width == size.width && height == size.height;
  };
  // When the clipped width equals both widths, left and x must both be 0, and likewise for the
  // height. So the picture is the whole of both sides, and no blit is needed.
  if (command.is_last && source.is_texture && description.levels == 1 && is_whole(source) &&
      is_whole(description)) {
    SwapPictures(source, texture);
  } else {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, source.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    const int s = scale_;
    // Both rectangles have the same size, so nothing is stretched. For depth OpenGL allows no
    // filter but GL_NEAREST.
    glBlitFramebuffer(area.left * s, area.top * s, area.right * s, area.bottom * s, x * s, y * s,
                      (x + width) * s, (y + height) * s,
                      source.depth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT, GL_NEAREST);
  }
  if (is_software_ && texture.drawn_plainly && description.channels[3] == Channel::kOne)
    WriteOpacity(texture);
}

// Stores an opacity of 1 and lets shaders read the stored one, which gives them the same value as
// a channel fixed to one. The clear goes to the framebuffer bound for drawing, so that must be the
// texture's. Unit 0 is borrowed for the parameter and has to be bound again.
void Replay::WriteOpacity(const Texture& texture) {
  glColorMask(false, false, false, true);
  constexpr GLfloat kOpaque[4] = {0, 0, 0, 1};
  glClearBufferfv(GL_COLOR, 0, kOpaque);
  masks_changed_ = true;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture.name);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_ALPHA);
  textures_changed_ |= 1;
}

// Draws

void Replay::Do(const StatesCommand& command) {
  if (states_ == command.states) return;
  masks_changed_ |= states_.colour_mask != command.states.colour_mask ||
                    states_.depth_write != command.states.depth_write;
  states_ = command.states;
  states_changed_ = true;
}

void Replay::ApplyStates() {
  states_changed_ = false;
  Enable(GL_DEPTH_TEST, states_.depth_test);
  glDepthFunc(kCompares[static_cast<int>(states_.depth_function)]);
  Enable(GL_BLEND, states_.blend);
  glBlendFunc(kFactors[static_cast<int>(states_.source)],
              kFactors[static_cast<int>(states_.destination)]);
  glBlendEquation(kBlendOperations[static_cast<int>(states_.operation)]);
  Enable(GL_CULL_FACE, states_.cull != Cull::kNone);
  // Pictures are upside down to OpenGL, so it sees each triangle from the other side.
  glFrontFace(GL_CW);
  // Vertex shaders negate y, so a clockwise triangle reaches OpenGL counterclockwise. With GL_CW
  // as the front, that is its back.
  glCullFace(states_.cull == Cull::kClockwise ? GL_BACK : GL_FRONT);
  glPolygonMode(GL_FRONT_AND_BACK, states_.wireframe ? GL_LINE : GL_FILL);
}

// A little less than half: an edge that runs through the middles of pixels must still cover them.
void Replay::MoveByHalfPixel(Program& program) const {
  // The value belongs to the program, so it is remembered there and sent only when it differs.
  // Zero means not moved, which is also what a uniform holds after linking. glUniform2f acts on
  // the program in use, so glUseProgram must come first.
  const uint16_t width = states_.half_pixel ? 0 : targets_.width;
  const uint16_t height = states_.half_pixel ? 0 : targets_.height;
  if (program.half_pixel < 0 || (width == program.moved_width && height == program.moved_height))
    return;
  program.moved_width = width;
  program.moved_height = height;
  // Half a pixel is 1 / width in a picture 2 wide: for 1280 that is 0.00078125, and this gives
  // about 0.000775.
  constexpr float kPixel = 127.0f / 128;  // the picture is 2 wide
  glUniform2f(program.half_pixel, width ? kPixel / width : 0, height ? kPixel / height : 0);
}

void Replay::ApplyMasks() {
  masks_changed_ = false;
  glDepthMask(states_.depth_write);
  for (GLuint i = 0; i < kColourTargets; ++i) {
    // Targets that the program doesn't write are shut, as their values would be undefined. Bits 0
    // to 3 are red, green, blue and alpha, so a mask of 7 leaves the opacity alone.
    const int mask = static_cast<int>(i) < program_->source.targets ? states_.colour_mask : 0;
    glColorMaski(i, mask & 1, mask >> 1 & 1, mask >> 2 & 1, mask >> 3 & 1);
  }
}

void Replay::Do(const VerticesCommand& command) {
  vertices_ = command;
  vertices_changed_ = true;
}
void Replay::Do(const VertexPlaceCommand& command) {
  // A new offset in the same block needs no new pointers, because draws add it as a base vertex.
  vertices_changed_ |= vertices_.place.block != command.place.block;
  vertices_.place = command.place;
}
void Replay::Do(const IndicesCommand& command) {
  indices_changed_ |= indices_.block != command.place.block;
  indices_ = command.place;
}

void Replay::ApplyVertices() {
  vertices_changed_ = false;
  glBindVertexArray(vertex_array_);
  // glVertexAttribPointer notes the buffer that is bound when it is called, so this comes before
  // the loop.
  glBindBuffer(GL_ARRAY_BUFFER, buffers_[vertices_.place.block].name);
  uint32_t locations = 0;
  for (uint32_t i = 0; i < vertices_.format.count; ++i) {
    const VertexElement& element = vertices_.format.elements[i];
    const ElementForm& form = kElementForms[static_cast<int>(element.type)];
    glVertexAttribPointer(element.location, form.components, form.type, form.fraction,
                          static_cast<GLsizei>(vertices_.stride),
                          reinterpret_cast<const void*>(uintptr_t{element.offset}));
    locations |= 1u << element.location;
  }
  // Visits only locations that differ from those enabled before. From 0b0011 to 0b0101 the
  // difference is 0b0110: location 1 is switched off and 2 on. The enabled set lives in the vertex
  // array, so ForgetState needn't reset it.
  for (GLuint location = 0; location < 16; ++location) {
    if (!((locations ^ enabled_locations_) >> location & 1)) continue;
    if (locations >> location & 1)
      glEnableVertexAttribArray(location);
    else
      glDisableVertexAttribArray(location);
  }
  enabled_locations_ = locations;
}

bool Replay::PrepareDraw() {
  if (!program_ || !vertices_.stride) return false;
  // Must come before the name is read, since the program may not be compiled until now.
  Finish(*program_);
  const Program& program = *program_;
  if (!program.name) return false;
  if (program.source.is_plain && textures_[0].texture) textures_[0].texture->drawn_plainly = true;
  // Such a draw can't touch depth or the other colours: without the depth test OpenGL doesn't
  // write depth either, and ApplyMasks shuts the rest.
  ApplyTargets(is_software_ && program.source.targets == 1 && !states_.depth_test &&
               targets_.colours[0]);
  if (!framebuffer_complete_) return false;
  if (program_changed_) glUseProgram(program.name);
  program_changed_ = false;
  MoveByHalfPixel(*program_);
  if (states_changed_) ApplyStates();
  if (masks_changed_) ApplyMasks();
  // Takes the lowest set bit and then clears it: 0b1010 binds unit 1, then unit 3. Bits from 16
  // up, which ForgetState also sets, are no units and stay.
  for (; textures_changed_ & 0xFFFF; textures_changed_ &= textures_changed_ - 1)
    ApplyTexture(std::countr_zero(textures_changed_));
  for (GLuint stage = 0; stage < 2; ++stage) {
    const uint32_t size = program.constants_size[stage];
    if (!size) continue;
    const ConstantsCommand& constants = constants_[stage];
    // The uniform block would reach beyond the bound range, where its values are undefined.
    if (constants.size < size) {
      LogError(kCategory, "{}: {} bytes of constants, not {}", program.source.name, constants.size,
               size);
      return false;
    }
    // The stage is the binding point, which belongs to the context, so another program alone needs
    // no new binding. A stage without constants keeps its flag until a program uses it.
    if (!(constants_changed_ >> stage & 1)) continue;
    constants_changed_ &= ~(1u << stage);
    glBindBufferRange(GL_UNIFORM_BUFFER, stage, buffers_[constants.place.block].name,
                      constants.place.offset, constants.size);
  }
  if (vertices_changed_) ApplyVertices();
  return true;
}

void Replay::Do(const DrawCommand& command) {
  if (!draws_ || !PrepareDraw()) return;
  ++draw_calls_;
  const GLenum mode = kPrimitives[static_cast<int>(command.primitive)];
  // The offset must be a multiple of the stride: 960 with a stride of 32 starts at vertex 30.
  const auto base = static_cast<GLint>(vertices_.place.offset / vertices_.stride);
  const auto count = static_cast<GLsizei>(command.count);
  if (!command.indexed) {
    glDrawArrays(mode, base + static_cast<GLint>(command.first), count);
    return;
  }
  // This binding is part of the vertex array, which PrepareDraw has bound by now.
  if (indices_changed_) glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers_[indices_.block].name);
  indices_changed_ = false;
  // Indices have 4 bytes each: with an offset of 256, index 6 lies at 280.
  const uintptr_t offset = indices_.offset + uintptr_t{command.first} * 4;
  glDrawElementsBaseVertex(mode, count, GL_UNSIGNED_INT, reinterpret_cast<const void*>(offset),
                           base);
}

// Pictures

void Replay::Do(const PresentCommand& command) {
  picture_ = command.picture;
  // Ends the loop in Execute, which compares this with the last frame shown.
  last_frame_ = command.frame;
  size_t buffer_bytes = 0;
  for (const DataBuffer& buffer : buffers_) buffer_bytes += buffer.size;
  statistics_ = {command.frame, draw_calls_, texture_bytes_, buffer_bytes};
  draw_calls_ = 0;
  if (const int anisotropy = settings::anisotropic_override; anisotropy != anisotropy_) {
    anisotropy_ = anisotropy;
    // Bound samplers are unbound by this. Execute starts its next call with ForgetState, so all
    // units are bound anew.
    for (const SamplerObject& sampler : samplers_) glDeleteSamplers(1, &sampler.name);
    samplers_.clear();
  }
}

// Changes bindings and masks without raising flags, and relies on ForgetState before the next
// recorded work. Until there is a picture of this epoch, the window is black.
void Replay::DrawPicture(int width, int height, bool letterbox) {
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glDisable(GL_SCISSOR_TEST);
  glColorMask(true, true, true, true);
  glClearColor(0, 0, 0, 1);
  if (!picture_ || picture_->epoch != epoch_) return glClear(GL_COLOR_BUFFER_BIT);
  const int from_width = picture_->description.width * picture_->scale;
  const int from_height = picture_->description.height * picture_->scale;
  int to_width = width, to_height = height;
  if (letterbox) {
    // Compares the shapes without dividing, in 64 bits so that the products fit. A picture of 1280
    // x 720 in a window of 2000 x 1000 gives 1440000 > 1280000: it becomes 1777 wide, with a bar
    // of 111 at the left.
    if (int64_t{width} * from_height > int64_t{height} * from_width)
      to_width = static_cast<int>(int64_t{height} * from_width / from_height);
    else
      to_height = static_cast<int>(int64_t{width} * from_height / from_width);
  }
  if (to_width < width || to_height < height) glClear(GL_COLOR_BUFFER_BIT);
  const int x = (width - to_width) / 2, y = (height - to_height) / 2;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferOf(*picture_));
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  // The target's top and bottom are exchanged, because row 0 is the picture's top row but the
  // window's bottom one.
  glBlitFramebuffer(0, 0, from_width, from_height, x, y + to_height, x + to_width, y,
                    GL_COLOR_BUFFER_BIT,
                    to_width == from_width && to_height == from_height ? GL_NEAREST : GL_LINEAR);
  // The picture's opacity mustn't make the window transparent.
  glColorMask(false, false, false, true);
  glClear(GL_COLOR_BUFFER_BIT);
  glColorMask(true, true, true, true);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

}  // namespace kiv::gpu
