#define ENABLE_HLSL  // else the compiler's headers hide a part of it
#include "runtime/gpu/effect_compiler.h"

#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>
#include <glslang/build_info.h>
#include <pthread.h>
#include <spirv_cross/spirv_cross_c.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <spirv_cross/spirv_glsl.hpp>
#include <sstream>

#include "runtime/gpu/effect_reader.h"

namespace kiv::gpu {
namespace {

using Parameter = CompiledEffect::Parameter;

// Effects are kept in files. To be raised when a text is compiled to something else, or when
// CompiledEffect changes.
constexpr int kFormat = 2;
constexpr auto kSemantic = spv::DecorationUserSemantic;
constexpr int kMostColours = 4;
constexpr size_t kMostConstants = 16 << 10;  // bytes; every OpenGL takes so many

constinit std::atomic<int> compiled_count{0};

constexpr auto kMessages = EShMessages(EShMsgSpvRules | EShMsgVulkanRules | EShMsgReadHlsl |
                                       EShMsgHlslDX9Compatible | EShMsgSuppressWarnings);

// An effect's text, prepared for the compiler of one stage.
class Source {
 public:
  Source(EShLanguage stage, const std::string& name, const std::string& text)
      : shader(stage), name_(name.c_str()), text_(text.data()), size_(int(text.size())) {
    shader.setStringsWithLengthsAndNames(&text_, &size_, &name_, 1);
    shader.setEnvInput(glslang::EShSourceHlsl, stage, glslang::EShClientVulkan, 100);
    shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_0);
    shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_0);
    shader.setEnvTargetHlslFunctionality1();  // keeps the semantics
    shader.setAutoMapLocations(true);
    shader.setAutoMapBindings(true);
  }

  // The lines of the log that tell what is wrong where. What is only found when a program is made
  // of it has no line.
  std::string Errors(const char* program_log = "") {
    const std::string log = std::string(shader.getInfoLog()) + program_log;
    const std::string start = std::string("ERROR: ") + name_ + ":";
    std::istringstream lines(log);
    std::string errors;
    for (std::string line; std::getline(lines, line);)
      if (line.starts_with(start)) errors += line.substr(7) + "\n";
    return errors.empty() ? std::string(name_) + ": " + log : errors;
  }

  glslang::TShader shader;

 private:
  const char *const name_, *const text_;
  const int size_;
};

// Lines that are complete and are handed on as they are.
struct CompilerErrors : std::runtime_error {
  using runtime_error::runtime_error;
};

std::string ResolveMacros(const std::string& name, const std::string& text) {
  Source source(EShLangVertex, name, text);
  glslang::TShader::ForbidIncluder includer;
  std::string result;
  if (!source.shader.preprocess(GetDefaultResources(), 100, ENoProfile, false, false, kMessages,
                                &result, includer))
    throw CompilerErrors(source.Errors());
  return result;
}

std::vector<uint32_t> CompileStage(EShLanguage stage, const std::string& name,
                                   const std::string& text, const std::string& entry) {
  Source source(stage, name, text);
  source.shader.setEntryPoint(entry.c_str());
  source.shader.setSourceEntryPoint(entry.c_str());
  glslang::TProgram program;
  program.addShader(&source.shader);
  if (!source.shader.parse(GetDefaultResources(), 100, false, kMessages) ||
      !program.link(kMessages) || !program.mapIO())
    throw CompilerErrors(source.Errors(program.getInfoLog()));
  std::vector<uint32_t> code;
  glslang::SpvOptions options;
  options.disableOptimizer = false;  // what isn't read needn't be there
  glslang::GlslangToSpv(*program.getIntermediate(stage), code, &options);
  return code;
}

// COLOR and COLOR0 are the same.
struct Semantic {
  explicit Semantic(const std::string& text) {
    const size_t digits = text.find_last_not_of("0123456789") + 1;
    name = text.substr(0, digits);
    if (digits < text.size()) index = std::atoi(text.c_str() + digits);
  }
  std::string name;
  int index = 0;
};

int AttributeLocation(const Semantic& semantic) {
  static constexpr struct {
    const char* name;
    VertexUsage usage;
  } kUsages[] = {
      {"SV_POSITION", VertexUsage::kPosition},
      {"POSITION", VertexUsage::kPosition},
      {"NORMAL", VertexUsage::kNormal},
      {"TEXCOORD", VertexUsage::kTextureCoordinate},
      {"TANGENT", VertexUsage::kTangent},
      {"BINORMAL", VertexUsage::kBinormal},
      {"COLOR", VertexUsage::kColour},
      {"BLENDWEIGHT", VertexUsage::kBlendWeight},
      {"BLENDINDICES", VertexUsage::kBlendIndices},
      {"PSIZE", VertexUsage::kPointSize},
  };
  for (const auto& [name, usage] : kUsages)
    if (semantic.name == name) return gpu::AttributeLocation(usage, semantic.index);
  return -1;
}

// Turns the compiled code of one stage into GLSL.
class Stage : public spirv_cross::CompilerGLSL {
 public:
  Stage(std::vector<uint32_t> code, const std::string& entry)
      : CompilerGLSL(std::move(code)), entry_(entry) {
    Options options;
    options.version = 330;
    options.enable_420pack_extension = false;
    options.enable_row_major_load_workaround = false;
    options.vertex.fixup_clipspace = true;
    options.vertex.flip_vert_y = true;
    set_common_options(options);
    auto active = get_active_interface_variables();
    resources = get_shader_resources(active);
    set_enabled_interface_variables(std::move(active));
  }

  std::string SemanticOf(const spirv_cross::Resource& resource) const {
    const std::string& text = get_decoration_string(resource.id, kSemantic);
    const Semantic semantic(text);
    if (text.empty()) Fail("'" + resource.name + "' has no semantic");
    return semantic.name + std::to_string(semantic.index);
  }
  [[noreturn]] void Fail(const std::string& message) const {
    throw std::runtime_error("'" + entry_ + "': " + message);
  }

  // Where each word of a member lies in the uniform block, with the rows of a matrix one by one.
  void ListWords(const spirv_cross::SPIRType& block, uint32_t member, uint32_t offset,
                 std::vector<uint16_t>& places) const {
    const auto& type = get_type(block.member_types[member]);
    if (type.array.size() > 1) Fail("arrays of arrays can't be set");
    offset += type_struct_member_offset(block, member);
    const uint32_t count = type.array.empty() ? 1 : type.array[0];
    const uint32_t step = type.array.empty() ? 0 : type_struct_member_array_stride(block, member);
    // What is a row in HLSL is called a column here.
    const uint32_t line = type.columns > 1 ? type_struct_member_matrix_stride(block, member) : 0;
    const bool by_columns = has_member_decoration(block.self, member, spv::DecorationRowMajor);
    for (uint32_t i = 0; i < count; ++i, offset += step) {
      for (uint32_t m = 0; m < type.member_types.size(); ++m) ListWords(type, m, offset, places);
      if (!type.member_types.empty()) continue;
      for (uint32_t row = 0; row < type.columns; ++row) {
        for (uint32_t column = 0; column < type.vecsize; ++column)
          places.push_back(static_cast<uint16_t>(
              (offset + (by_columns ? column * line + row * 4 : row * line + column * 4)) / 4));
      }
    }
  }

  spirv_cross::ShaderResources resources;

 private:
  const std::string entry_;
};

// A stage may pass on more components of a value than the other one takes, or fewer; OpenGL wants
// the same of both. So the narrow side gets a wide variable and uses a part of it.
void Widen(std::string& glsl, const std::string& variable, uint32_t from, uint32_t to) {
  static constexpr const char* kTypes[] = {"", "float", "vec2", "vec3", "vec4"};
  const std::string declaration = std::string(kTypes[from]) + " " + variable + ";";
  const size_t place = glsl.find(declaration);
  if (place == std::string::npos) return;
  glsl.replace(place, declaration.size(),
               std::string(kTypes[to]) + " " + variable + ";\n#define " + variable + " " +
                   variable + "." + std::string("xyzw").substr(0, from));
}

// OpenGL has no such test of its own.
void AddOpacityTest(std::string& glsl, const EffectText::Pass& pass) {
  // By Compare. kNever and kAlways are comparisons that can only end one way.
  static constexpr const char* kSigns[] = {"> 255 +", "<", "==", "<=", ">", "!=", ">=", ">= -1 *"};
  constexpr std::string_view kMain = "void main()";
  const size_t place = glsl.find(kMain);
  if (!pass.tests_opacity || place == std::string::npos) return;
  glsl.replace(place, kMain.size(), "void shade_pixel()");
  glsl +=
      "void main() {\n  shade_pixel();\n  if (!(int(round(clamp(out_COLOR0.a, 0.0, 1.0) * "
      "255.0)) " +
      std::string(kSigns[static_cast<int>(pass.opacity_function)]) + " " +
      std::to_string(pass.opacity) + ")) discard;\n}\n";
}

uint32_t ToBits(double value, spirv_cross::SPIRType::BaseType type) {
  if (type == spirv_cross::SPIRType::Float) return std::bit_cast<uint32_t>(float(value));
  return static_cast<uint32_t>(static_cast<int64_t>(std::clamp(value, -2147483648., 4294967295.)));
}

class Compiler {
 public:
  Compiler(const std::string& name, const std::string& text)
      : name_(name), text_(ReadEffect(ResolveMacros(name, text))) {}

  const std::vector<EffectError>& warnings() const { return text_.warnings; }

  CompiledEffect Compile() {
    if (text_.techniques.empty()) throw EffectError(1, "there is no technique");
    effect_.techniques = text_.techniques;
    for (const std::string& texture : text_.textures) TextureParameter(texture);
    for (const auto& sampler : text_.samplers) TextureParameter(TextureOf(sampler));
    for (const auto& pass : text_.passes) {
      try {
        CompilePass(pass);
      } catch (const CompilerErrors&) {
        throw;
      } catch (const std::runtime_error& error) {
        throw EffectError(pass.line, error.what());
      }
    }
    return std::move(effect_);
  }

 private:
  // A sampler that names no texture is set by its own name.
  static const std::string& TextureOf(const EffectText::Sampler& sampler) {
    return sampler.texture.empty() ? sampler.name : sampler.texture;
  }
  int TextureParameter(const std::string& name) {
    auto& all = effect_.parameters;
    const auto found = std::ranges::find(all, name, &Parameter::name);
    if (found != all.end()) return int(found - all.begin());
    all.push_back({.name = name, .is_texture = true, .places = {}});
    return int(all.size() - 1);
  }

  void CompilePass(const EffectText::Pass& pass) {
    if (pass.vertex_entry.empty() || pass.pixel_entry.empty())
      throw std::runtime_error("the pass needs a vertex and a pixel shader");
    Stage vertex(CompileStage(EShLangVertex, name_, text_.shaders, pass.vertex_entry),
                 pass.vertex_entry);
    Stage pixel(CompileStage(EShLangFragment, name_, text_.shaders, pass.pixel_entry),
                pass.pixel_entry);

    CompiledEffect::Pass result;
    result.states = pass.states;
    NameInputs(vertex);
    result.program.targets = NameOutputs(pixel);
    NameConnections(vertex, pixel);
    ReadConstants(vertex);
    ReadConstants(pixel);
    AddSamplers(vertex, result);
    AddSamplers(pixel, result);

    ProgramSource& program = result.program;
    program.name = name_;
    program.vertex = vertex.compile();
    program.fragment = pixel.compile();
    AddOpacityTest(program.fragment, pass);
    WidenConnections(vertex, pixel, program);
    for (const Stage* stage : {&vertex, &pixel}) {
      for (const auto& block : stage->resources.uniform_buffers)
        program.vertex_constants = stage->get_remapped_declared_block_name(block.id);
    }
    effect_.passes.push_back(std::move(result));
  }

  void NameInputs(Stage& vertex) {
    for (const auto& input : vertex.resources.stage_inputs) {
      const std::string semantic = vertex.SemanticOf(input);
      const int location = AttributeLocation(Semantic(semantic));
      if (location < 0) vertex.Fail("vertices have no " + semantic);
      vertex.set_decoration(input.id, spv::DecorationLocation, uint32_t(location));
      vertex.set_name(input.id, "in_" + semantic);
    }
  }
  // Answers how many targets there must be.
  int NameOutputs(Stage& pixel) {
    int targets = 1;
    for (const auto& output : pixel.resources.stage_outputs) {
      const Semantic semantic(pixel.SemanticOf(output));
      if ((semantic.name != "COLOR" && semantic.name != "SV_TARGET") ||
          semantic.index >= kMostColours)
        pixel.Fail("pixels have no " + pixel.SemanticOf(output));
      pixel.set_decoration(output.id, spv::DecorationLocation, uint32_t(semantic.index));
      pixel.set_name(output.id, "out_COLOR" + std::to_string(semantic.index));
      targets = std::max(targets, semantic.index + 1);
    }
    return targets;
  }
  // What a pixel shader reads is found by its semantic.
  void NameConnections(Stage& vertex, Stage& pixel) {
    for (const auto& output : vertex.resources.stage_outputs)
      vertex.set_name(output.id, "to_" + vertex.SemanticOf(output));
    for (const auto& input : pixel.resources.stage_inputs) {
      const std::string semantic = pixel.SemanticOf(input);
      pixel.set_name(input.id, "to_" + semantic);
      if (!FindOutput(vertex, semantic)) pixel.Fail("the vertex shader gives no " + semantic);
    }
  }
  static const spirv_cross::Resource* FindOutput(const Stage& vertex, const std::string& semantic) {
    for (const auto& output : vertex.resources.stage_outputs)
      if (vertex.SemanticOf(output) == semantic) return &output;
    return nullptr;
  }
  static void WidenConnections(const Stage& vertex, const Stage& pixel, ProgramSource& program) {
    for (const auto& input : pixel.resources.stage_inputs) {
      const std::string semantic = pixel.SemanticOf(input);
      const uint32_t given = vertex.get_type(FindOutput(vertex, semantic)->type_id).vecsize;
      const uint32_t taken = pixel.get_type(input.type_id).vecsize;
      if (given < taken) Widen(program.vertex, "to_" + semantic, given, taken);
      if (taken < given) Widen(program.fragment, "to_" + semantic, taken, given);
    }
  }

  // Both stages see the same declarations, so there is one block for all.
  void ReadConstants(const Stage& stage) {
    if (stage.resources.uniform_buffers.empty() || !effect_.constants.empty()) return;
    const auto& block = stage.get_type(stage.resources.uniform_buffers[0].base_type_id);
    const size_t size = stage.get_declared_struct_size(block);
    if (size > kMostConstants) stage.Fail("the values take " + std::to_string(size) + " bytes");
    effect_.constants.resize((size + 15) / 16 * 4);
    for (uint32_t member = 0; member < block.member_types.size(); ++member) {
      const auto& type = stage.get_type(block.member_types[member]);
      Parameter parameter{.name = stage.get_member_name(block.self, member), .places = {}};
      if (type.columns > 1 && type.array.empty()) {
        parameter.rows = static_cast<uint8_t>(type.columns);
        parameter.columns = static_cast<uint8_t>(type.vecsize);
      }
      stage.ListWords(block, member, 0, parameter.places);
      SetStartValue(parameter, type.basetype);
      effect_.parameters.push_back(std::move(parameter));
    }
  }

  void SetStartValue(const Parameter& parameter, spirv_cross::SPIRType::BaseType type) {
    const auto found = text_.start_values.find(parameter.name);
    if (found == text_.start_values.end()) return;
    const std::vector<double>& values = found->second;
    for (size_t i = 0; i < parameter.places.size(); ++i) {
      const size_t from = values.size() == 1 ? 0 : i;  // a single one is for every component
      if (from < values.size()) effect_.constants[parameter.places[i]] = ToBits(values[from], type);
    }
  }

  void AddSamplers(Stage& stage, CompiledEffect::Pass& pass) {
    for (const auto& image : stage.resources.sampled_images) {
      const auto sampler =
          std::ranges::find(text_.samplers, image.name, &EffectText::Sampler::name);
      if (sampler == text_.samplers.end()) stage.Fail("'" + image.name + "' is no sampler");
      const std::string name = "sampler_" + image.name;  // the plain one may mean something in GLSL
      stage.set_name(image.id, name);
      if (std::ranges::count(pass.program.samplers, name)) continue;  // the other stage has it too
      pass.program.samplers.push_back(name);
      pass.units.push_back({TextureParameter(TextureOf(*sampler)), sampler->states});
    }
    if (pass.units.size() > kTextureUnits) stage.Fail("there are too many samplers");
  }

  const std::string& name_;
  const EffectText text_;
  CompiledEffect effect_;
};

std::shared_ptr<const CompiledEffect> Compile(const std::string& name, const std::string& text,
                                              std::string& messages) {
  const auto add = [&](const EffectError& error) {
    messages += name + ":" + std::to_string(error.line) + ": " + error.what() + "\n";
  };
  try {
    static const bool started = glslang::InitializeProcess();
    if (!started) throw EffectError(0, "the shader compiler doesn't start");
    Compiler compiler(name, text);
    std::ranges::for_each(compiler.warnings(), add);
    return std::make_shared<const CompiledEffect>(compiler.Compile());
  } catch (const EffectError& error) {
    add(error);
  } catch (const std::exception& error) {
    messages += error.what();
  }
  return nullptr;
}

}  // namespace

std::shared_ptr<const CompiledEffect> CompileEffect(const std::string& name, std::string_view text,
                                                    std::string& messages) {
  ++compiled_count;
  struct Job {
    const std::string& name;
    const std::string text;
    std::string& messages;
    std::shared_ptr<const CompiledEffect> result;
  } job{name, std::string(text), messages, nullptr};
  const auto run = [](void* argument) -> void* {
    Job& job = *static_cast<Job*>(argument);
    job.result = Compile(job.name, job.text, job.messages);
    return nullptr;
  };

  // The shader compiler goes deep into long expressions, deeper than the title's threads allow.
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, 64 << 20);
  pthread_t thread;
  if (pthread_create(&thread, &attributes, run, &job) == 0)
    pthread_join(thread, nullptr);
  else
    messages += name + ": there is no thread left to compile it\n";
  pthread_attr_destroy(&attributes);
  return job.result;
}

int CompiledEffectCount() { return compiled_count; }

std::string EffectCompilerVersion() {
  return std::to_string(kFormat) + "," + std::to_string(GLSLANG_VERSION_MAJOR) + "." +
         std::to_string(GLSLANG_VERSION_MINOR) + "." + std::to_string(GLSLANG_VERSION_PATCH) + "," +
         std::to_string(SPVC_C_API_VERSION_MAJOR) + "." + std::to_string(SPVC_C_API_VERSION_MINOR);
}

}  // namespace kiv::gpu
