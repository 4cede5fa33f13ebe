/*
 * Translates Direct3D effect texts to GLSL programs with a table of parameters. Compile reads the
 * text into an EffectText, and Compiler goes through its passes. WriteProgram makes the bodies of
 * a pass's two stages and gathers which globals, functions and helpers they reach. PlaceParameters
 * then lays out one uniform block for what the programs use, and AddPass writes the finished text
 * around the bodies. That order matters: the block must be whole before program text is written,
 * and the states in samplers_ go from one pass to the next.
 */
#include "runtime/gpu/effect_compiler.h"

#include <algorithm>
#include <bit>
#include <map>
#include <regex>
#include <set>
#include <thread>

#include "runtime/gpu/effect_reader.h"

namespace kiv::gpu::hlsl {
namespace {

using Parameter = CompiledEffect::Parameter;

constexpr int kMostColours = 4;
constexpr size_t kMostConstants = 16 << 10;  // bytes; every OpenGL allows that many

const std::string kPosition = "POSITION";
const std::string kColour = "COLOR0";  // that of vertices and pixels

// Gives TEXCOORD1 for TEXCOORD and 1. The stages find each other's values by this text, and it is
// part of names such as to_TEXCOORD1.
std::string ToText(const Semantic& semantic) {
  return semantic.name + std::to_string(semantic.index);
}

int AttributeLocation(const Semantic& semantic) {
  static constexpr struct {
    std::string_view name;
    VertexUsage usage;
  } kUsages[] = {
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
  // A name that isn't in the table gives -1, and WriteStage then puts zeros in place of the input.
  for (const auto& [name, usage] : kUsages)
    if (semantic.name == name) return gpu::AttributeLocation(usage, semantic.index);
  return -1;
}

// A vector that goes into a shader or comes out of it, by the code of its numbers.
struct Port {
  Semantic semantic;
  Base base;
  std::vector<std::string> numbers;
};

// Lists the vectors of a value. Those of arrays and matrices count on from its semantic.
void ListPorts(const Type& type, const std::string& code, Semantic& next, bool by_rows,
               std::vector<Port>& ports) {
  if (!type.sizes.empty()) {
    // Arrays of several dimensions are walked as one list. Two float4 from TEXCOORD3 on take
    // TEXCOORD3 and TEXCOORD4, since next moves on with each vector.
    Type element = type;
    element.sizes.clear();
    const int size = type.Count() / element.Count();
    for (int i = 0; i < size; ++i)
      ListPorts(element, code + "[" + std::to_string(i) + "]", next, by_rows, ports);
  } else if (type.structure) {
    for (const Variable& member : type.structure->members) {
      // A copy: a member with its own semantic counts from there, and one without goes on where
      // the structure has got to.
      Semantic own = member.semantic;
      ListPorts(member.type, code + "." + member.code, own.name.empty() ? next : own,
                member.by_rows, ports);
    }
  } else if (type.IsMatrix()) {
    // The first index is the row in both cases. With 4 rows and 3 columns from TEXCOORD1, by
    // columns, there are three vectors, and the first holds [0][0], [1][0], [2][0] and [3][0].
    const int outer = by_rows ? type.rows : type.columns,
              inner = by_rows ? type.columns : type.rows;
    for (int i = 0; i < outer; ++i, ++next.index) {
      Port& port = ports.emplace_back(Port{next, type.base, {}});
      for (int j = 0; j < inner; ++j)
        port.numbers.push_back(code + "[" + std::to_string(by_rows ? i : j) + "][" +
                               std::to_string(by_rows ? j : i) + "]");
    }
  } else if (!next.name.empty()) {
    // Without a semantic nothing is listed: an input keeps WriteMain's zeros and an output is
    // dropped. A single number has no .x in GLSL 3.30, so its code stands alone.
    Port& port = ports.emplace_back(Port{next, type.base, {}});
    for (int i = 0; i < type.columns; ++i)
      port.numbers.push_back(type.columns == 1 ? code : code + "." + "xyzw"[i]);
    ++next.index;
  }
}

// One of a pass's two programs.
struct Stage {
  bool is_pixel = false;
  bool is_plain = false;           // for pixels, see IsPlain
  std::string body;                // of main
  Uses uses;                       // of main, too
  std::vector<Variable*> globals;  // that it needs in the end, each after those that it needs
  std::vector<Function*> functions;
  std::vector<std::string> helpers;
  std::string temporaries;
  std::map<const Variable*, int> dimensions;  // of what samplers read
  std::map<std::string, Semantic> inputs;
  std::set<std::string> outputs;
};

// Walks what the uses lead to, depth first, and lists a thing after those that it needs, because
// GLSL wants declarations before use. Errors that were stored with a variable or function come up
// here, so a faulty function that no pass reaches costs a warning and not the whole effect.
void AddNeeds(const Uses& uses, Stage& stage) {
  stage.temporaries += uses.temporaries;
  for (const std::string& helper : uses.helpers) AddOnce(stage.helpers, helper);
  stage.dimensions.insert(uses.samplers.begin(), uses.samplers.end());
  for (Variable* const variable : uses.globals) {
    if (std::ranges::count(stage.globals, variable)) continue;
    if (variable->error) throw *variable->error;
    // Just static ones have start values that the shader works out; the others get theirs through
    // the block.
    if (variable->is_static) AddNeeds(variable->uses, stage);
    stage.globals.push_back(variable);
  }
  for (Function* const function : uses.functions) {
    if (std::ranges::count(stage.functions, function)) continue;
    if (function->error) throw *function->error;
    if (!function->is_complete) throw std::runtime_error(Quoted(function->name) + " has no body");
    if (function->is_open) throw std::runtime_error(Quoted(function->name) + " calls itself");
    // Marks the function while its own needs are followed. If f calls g and g calls f, the walk
    // meets f still open and fails, as GLSL knows no recursion.
    function->is_open = true;
    AddNeeds(function->uses, stage);
    function->is_open = false;
    stage.functions.push_back(function);
  }
}

// Finds a place for each word of a value in a block of constants (std140), and lists what they are.
void PlaceWords(const Type& type, size_t& offset, std::vector<uint16_t>& places,
                std::vector<Base>& bases) {
  // The offset counts bytes and places count words. A float, a float3 and a float get offsets 0,
  // 16 and 28, so words 0, then 4 to 6, then 7.
  const auto align = [&](size_t size) { offset = (offset + size - 1) / size * size; };
  if (!type.sizes.empty()) {
    Type element = type;
    element.sizes.clear();
    // An element starts on 16 bytes and the end is rounded too: two floats take words 0 and 4, and
    // what follows starts at word 8.
    for (int i = type.Count() / element.Count(); i > 0; --i) {
      align(16);
      PlaceWords(element, offset, places, bases);
    }
    align(16);
  } else if (type.structure) {
    align(16);
    for (const Variable& member : type.structure->members)
      PlaceWords(member.type, offset, places, bases);
    align(16);
  } else {
    for (int row = 0; row < type.rows; ++row) {
      align(type.rows > 1 || type.columns > 2 ? 16 : type.columns * 4u);
      // Within the limit of kMostConstants, 16384 bytes, words stay under 4096 and fit 16 bits.
      for (int column = 0; column < type.columns; ++column, offset += 4)
        places.push_back(static_cast<uint16_t>(offset / 4));
    }
    if (type.rows > 1) align(16);
    bases.resize(places.size(), type.base);
  }
}

uint32_t ToBits(double value, Base base) {
  if (base == Base::kFloat) return std::bit_cast<uint32_t>(static_cast<float>(value));
  // By way of a signed number, as a negative double can't be turned into an unsigned one: -1 gives
  // 0xFFFFFFFF, and 2.9 gives 2.
  return static_cast<uint32_t>(static_cast<int32_t>(value));
}

class Compiler {
 public:
  Compiler(const std::string& name, EffectText& text)
      : name_(name), text_(text), make_(text.expressions) {
    // The states that Direct3D 9 starts with, for both stages. They hold until a pass or a sampler
    // changes them.
    for (auto& stage : samplers_)
      std::ranges::fill(
          stage,
          Sampler{.minify = Filter::kPoint, .magnify = Filter::kPoint, .levels = Filter::kNone});
  }

  CompiledEffect Compile() {
    if (text_.techniques.empty())
      throw EffectError(text_.tokens.tokens[0].place, "there is no technique");
    effect_.techniques = text_.techniques;
    std::vector<Program> programs;
    for (const EffectText::Pass& pass : text_.passes) {
      // An EffectError already names its place; other errors get that of the pass.
      try {
        programs.push_back(WriteProgram(pass));
      } catch (const EffectError&) {
        throw;
      } catch (const std::runtime_error& error) {
        throw EffectError(pass.place, error.what());
      }
    }
    PlaceParameters(programs);
    for (const Program& program : programs) AddPass(program);
    for (const Function& function : text_.functions)
      if (function.error) text_.warnings.push_back(*function.error);  // nobody calls it
    return std::move(effect_);
  }

 private:
  struct Program {
    const EffectText::Pass& pass;
    Stage vertex, pixel;
  };

  Program WriteProgram(const EffectText::Pass& pass) {
    Program program{pass, {}, {}};
    Stage &vertex = program.vertex, &pixel = program.pixel;
    pixel.is_pixel = true;
    // The pixel stage comes first because PassOn copies the inputs that it has gathered.
    if (pass.pixel.function)
      WriteMain(pass.pixel, pixel);
    else
      WriteFixedPixel(pass, pixel);
    AddOpacityTest(pass, pixel);
    if (pass.vertex.function)
      WriteMain(pass.vertex, vertex);
    else
      PassOn(pixel, vertex);
    if (!vertex.outputs.contains(kPosition + "0"))
      throw std::runtime_error("the vertex shader gives no POSITION");
    // From Direct3D's clip space to OpenGL's: depth 0 to w becomes -w to w, so with w 2 a depth of
    // 1 becomes 0. The shift is multiplied by w because the division by w comes later, and it is
    // added after y is turned over.
    vertex.body +=
        "gl_Position.z = 2.0 * gl_Position.z - gl_Position.w;\n"
        "gl_Position.y = -gl_Position.y;\n"
        "gl_Position.xy += half_pixel * gl_Position.w;\n";
    AddOnce(vertex.uses.helpers, std::string("uniform vec2 half_pixel;\n"));
    // Last, as the steps above still add to the uses.
    for (Stage* stage : {&vertex, &pixel}) AddNeeds(stage->uses, *stage);
    return program;
  }

  void AddPass(const Program& program) {
    const auto& [pass, vertex, pixel] = program;
    for (size_t i = 0; i < kTextureUnits; ++i)
      for (const SamplerChange& change : pass.samplers[i].changes) change.Apply(samplers_[1][i]);
    CompiledEffect::Pass& result = effect_.passes.emplace_back();
    result.states = pass.states;
    result.program.name = name_;
    if (!block_.empty()) result.program.vertex_constants = "Constants";
    // The highest colour counts: COLOR0 and COLOR2 give 3 targets, and the one between is declared
    // without being written.
    for (int colour = 1; colour < kMostColours; ++colour)
      if (pixel.outputs.contains("COLOR" + std::to_string(colour)))
        result.program.targets = colour + 1;
    // Pixel samplers go first, so one that both stages read gets its unit and states here.
    AddSamplers(pass, pixel, result);
    AddSamplers(pass, vertex, result);
    result.program.vertex = WriteStage(vertex, pixel, pass.place, result.program.targets);
    result.program.fragment = WriteStage(pixel, vertex, pass.place, result.program.targets);
    result.program.is_plain = pixel.is_plain;
    if (result.units.size() > kTextureUnits)
      throw EffectError(pass.place, "there are too many samplers");
  }

  // An input that comes from the hardware, from the stage before, or from the vertices.
  static std::string InputCode(const Semantic& semantic, Stage& stage) {
    // With a pixel_size of 0.5, a gl_FragCoord.x of 21.5 gives 10.75, and VPOS rounds it down to
    // 10.
    if (stage.is_pixel && (semantic.name == "VPOS" || semantic.name == kPosition)) {
      // Pixels of the console's size; VPOS is the corner of one, and not its middle.
      AddOnce(stage.uses.helpers, std::string("uniform float pixel_size;\n"));
      const std::string place = "gl_FragCoord.xy * pixel_size";
      return "vec4(" + (semantic.name == "VPOS" ? "floor(" + place + ")" : place) +
             ", gl_FragCoord.zw)";
    }
    if (stage.is_pixel && semantic.name == "VFACE")  // pictures are upside down to OpenGL
      return "vec4(gl_FrontFacing ? -1.0 : 1.0)";
    stage.inputs[ToText(semantic)] = semantic;
    return (stage.is_pixel ? "to_" : "in_") + ToText(semantic);
  }

  void ReadPorts(const std::vector<Port>& ports, Stage& stage) {
    for (const auto& [semantic, base, numbers] : ports) {
      const std::string input = InputCode(semantic, stage);
      // The whole vector is fetched once, and its numbers are then converted one by one to the
      // parameter's base, since the stages exchange floats.
      const std::string name = make_.NewName("input");
      stage.body += "vec4 " + name + " = " + input + ";\n";
      for (size_t i = 0; i < numbers.size(); ++i)
        stage.body += numbers[i] + " = " + Type{.base = base}.GlslName() + "(" + name + "." +
                      "xyzw"[i] + ");\n";
    }
  }

  void WritePorts(const std::vector<Port>& ports, Stage& stage) {
    for (const auto& [semantic, base, numbers] : ports) {
      // Missing numbers become 0, and w becomes 1, so a float2 goes out as x, y, 0, 1. Values are
      // made vec4 whatever their type, which is how the next stage declares them.
      std::string value = "vec4(";
      for (size_t i = 0; i < 4; ++i)
        value += (i ? ", " : "") + (i < numbers.size() ? "float(" + numbers[i] + ")"
                                                       : std::string(i == 3 ? "1.0" : "0.0"));
      value += ")";
      const std::string name = ToText(semantic);
      stage.outputs.insert(name);
      if (stage.is_pixel && semantic.name == "DEPTH")
        stage.body += "gl_FragDepth = " + value + ".x;\n";
      else if (stage.is_pixel && (semantic.name != "COLOR" || semantic.index >= kMostColours))
        throw std::runtime_error("pixels have no " + name);
      else if (!stage.is_pixel && name == kPosition + "0")
        stage.body += "gl_Position = " + value + ";\n";
      else if (!stage.is_pixel && semantic.name == "PSIZE")
        stage.body += "gl_PointSize = " + value + ".x;\n";
      else
        stage.body += (stage.is_pixel ? "out_" : "to_") + name + " = " + value + ";\n";
      // Otherwise Mesa merges equal channels into one, which its fast path for pixels doesn't
      // expect.
      if (!stage.is_pixel && name == kColour) {
        AddOnce(stage.uses.helpers, std::string("uniform vec4 ones;\n"));
        stage.body += "to_COLOR0 *= ones;\n";
      }
    }
  }

  // A pixel without a shader has the colour of its vertices and of the pass's texture.
  void WriteFixedPixel(const EffectText::Pass& pass, Stage& pixel) {
    pixel.inputs = {{"COLOR0", {"COLOR"}}};
    pixel.outputs = {"COLOR0"};
    pixel.body = "out_COLOR0 = to_COLOR0";
    if (!pass.samplers[0].texture.empty()) {
      Variable& picture = text_.variables.emplace_back();
      picture.code = make_.NewName("picture");
      picture.type.base = Base::kSampler;
      picture.is_global = true;
      // One sampler that names no texture, so AddSamplers takes the one of the pass.
      text_.samplers[&picture].resize(1);
      pixel.uses.globals = {&picture};
      pixel.inputs["TEXCOORD0"] = {"TEXCOORD"};
      pixel.body += " * texture(" + picture.code + ", to_TEXCOORD0.xy)";
    }
    pixel.body += ";\n";
  }

  // Whether a pixel is nothing but a texel, or one times a colour that comes in before its place.
  static bool IsPlain(const Function& function, const std::vector<Port>& ports) {
    // Matches bodies such as { return texture(s, v.uv); } and { return (texture(s, v.uv) *
    // v.colour); }, where the first group is the place and the third the colour.
    static const std::regex form(
        R"(\s*\{\s*return \(?texture\(\w+, (\w+\.\w+)\)( \* (\w+\.\w+)\))?;\s*\}\s*)");
    constexpr size_t kMost = 1000;  // characters, as matching goes deeper with each
    std::smatch match;
    if (function.body.size() > kMost || !std::regex_match(function.body, match, form)) return false;
    // Finds the vector for a member by the end of its code: v.uv looks for a first number that
    // ends in .uv.x.
    const auto port = [&](const std::string& member) {
      return std::ranges::find_if(ports, [&](const Port& p) {
        return p.numbers[0].ends_with(member.substr(member.find('.')) + ".x");
      });
    };
    if (!match[3].matched) return true;
    const auto place = port(match[1]), colour = port(match[3]);
    // Text order decides, because stage.inputs is a map and its inputs are declared in that order:
    // TEXCOORD0 comes after COLOR0, BINORMAL0 before.
    return place != ports.end() && colour != ports.end() && colour->numbers.size() == 4 &&
           ToText(colour->semantic) == kColour && ToText(place->semantic) > kColour;
  }

  // Calls the function with what the stage before gives it, and passes on what comes out.
  void WriteMain(const Shader& shader, Stage& stage) {
    Function& function = *shader.function;
    if (function.error) throw *function.error;
    // Set before code is made, as Call has to note the function there for AddNeeds to find it.
    make_.uses = &stage.uses;
    make_.place = shader.place;
    stage.uses = shader.uses;

    std::vector<Value> arguments;
    std::vector<Port> inputs, outputs;
    // Counts the parameters that take values from the pass, in order. With uniform parameters a
    // and b = 3 and one value, a gets the value and b gets 3; a third value fails below.
    size_t given = 0;
    for (Variable& parameter : function.parameters) {
      const bool has_ports = !parameter.semantic.name.empty() || parameter.type.structure;
      if (parameter.is_uniform || !has_ports || parameter.type.base >= Base::kSampler) {
        if (given < shader.arguments.size())
          arguments.push_back(shader.arguments[given]);
        else
          arguments.push_back(parameter.start ? *parameter.start
                                              : Expressions::Zero(parameter.type));
        ++given;
        continue;
      }
      Value& value = arguments.emplace_back();
      value.type = parameter.type;
      value.code = make_.NewName("value");
      value.can_change = value.is_short = true;
      // Starts as zeros, as members without a semantic and outputs that the function doesn't write
      // would hold nothing defined.
      stage.body += parameter.type.GlslName() + " " + value.code + " = " +
                    Expressions::Zero(parameter.type).code + ";\n";
      std::vector<Port> ports;
      Semantic next = parameter.semantic;
      ListPorts(parameter.type, value.code, next, parameter.by_rows, ports);
      // An inout parameter does both: it is read before the call and written after it.
      if (parameter.takes) ReadPorts(ports, stage);
      if (parameter.takes) inputs.insert(inputs.end(), ports.begin(), ports.end());
      if (parameter.gives) outputs.insert(outputs.end(), ports.begin(), ports.end());
    }
    if (given < shader.arguments.size())
      make_.Fail(Quoted(function.name) + " has " + std::to_string(given) +
                 " uniform parameters, but " + std::to_string(shader.arguments.size()) + " values");

    const Value result = make_.Call(function, std::move(arguments));
    if (function.result.base != Base::kVoid) {
      stage.body += function.result.GlslName() + " result = ";
      Semantic next = function.semantic;
      ListPorts(function.result, "result", next, false, outputs);
    }
    stage.body += result.code + ";\n";
    WritePorts(outputs, stage);
    // Mesa's software renderer has a fast path for pixels that only multiply. It mixes up channels
    // unless they are plain, so this keeps other pixels off that path.
    stage.is_plain = stage.is_pixel && IsPlain(function, inputs);
    if (stage.is_pixel && stage.outputs.contains("COLOR0") && !stage.is_plain)
      stage.body += "out_COLOR0 = max(out_COLOR0, -65504.0);\n";
  }

  // Without a vertex shader, pixels get what the vertices have.
  static void PassOn(const Stage& pixel, Stage& vertex) {
    // The vertex stage takes what the pixels read, plus a position, and copies it: to_TEXCOORD0 =
    // in_TEXCOORD0.
    vertex.inputs = pixel.inputs;
    vertex.inputs[kPosition + "0"] = {kPosition};
    for (const auto& [name, semantic] : vertex.inputs) {
      vertex.outputs.insert(name);
      vertex.body +=
          (name == kPosition + "0" ? "gl_Position" : "to_" + name) + " = in_" + name + ";\n";
    }
  }

  // OpenGL has no such test of its own.
  static void AddOpacityTest(const EffectText::Pass& pass, Stage& pixel) {
    // By Compare. kNever and kAlways are comparisons that can only end one way.
    static constexpr const char* kSigns[] = {
        "> 255 +", "<", "==", "<=", ">", "!=", ">=", ">= -1 *"};
    // Opacity is compared as a whole number from 0 to 255. With kGreater and 128, an alpha of 0.4
    // becomes 102, 102 > 128 is false, and the pixel is discarded. The order of the signs must
    // follow Compare.
    if (!pass.tests_opacity) return;
    pixel.body += "if (!(int(round(clamp(out_COLOR0.a, 0.0, 1.0) * 255.0)) " +
                  std::string(kSigns[static_cast<int>(pass.opacity_function)]) + " " +
                  std::to_string(pass.opacity) + ")) discard;\n";
  }

  // Parameters

  int TextureParameter(const std::string& name) {
    // Names from a sampler that no texture declares get a parameter here too. Parameters are
    // appended and not removed, so an index stays good.
    auto& all = effect_.parameters;
    const auto found = std::ranges::find(all, name, &Parameter::name);
    if (found != all.end()) return static_cast<int>(found - all.begin());
    all.push_back({.name = name, .is_texture = true, .places = {}});
    return static_cast<int>(all.size() - 1);
  }

  // All programs have one block, which holds what any of them reads.
  void PlaceParameters(const std::vector<Program>& programs) {
    std::set<const Variable*> used;
    for (const Program& program : programs)
      for (const Stage* stage : {&program.vertex, &program.pixel})
        used.insert(stage->globals.begin(), stage->globals.end());
    size_t size = 0;
    for (const Variable& variable : text_.variables) {
      const Type& type = variable.type;
      if (!variable.is_global || variable.is_static || type.base == Base::kShader) continue;
      if (type.base == Base::kTexture) TextureParameter(variable.name);
      if (type.base >= Base::kSampler) continue;
      // A variable that no stage uses is still listed, with no places, and takes no room in the
      // block.
      Parameter parameter{.name = variable.name, .places = {}};
      if (type.IsMatrix()) {
        parameter.rows = static_cast<uint8_t>(type.rows);
        parameter.columns = static_cast<uint8_t>(type.columns);
      }
      if (used.contains(&variable)) {
        std::vector<Base> bases;
        PlaceWords(type, size, parameter.places, bases);
        // Uniforms can't be written. One that the shaders change goes into the block as
        // speed_start, say, and WriteGlobal declares the variable that starts with it.
        block_ +=
            type.GlslName() + " " + variable.code + (variable.changes ? "_start" : "") + ";\n";
        if (size > kMostConstants)
          throw EffectError(variable.place, "the values take " + std::to_string(size) + " bytes");
        // Whole vectors of four words: 20 bytes round up to 32, which is 8 words. New words are 0,
        // so a variable without a start value begins with zeros.
        effect_.constants.resize((size + 15) / 16 * 4);
        // PlaceWords lists words in the order of the start value's numbers, so both go by the same
        // index.
        if (variable.start)
          for (size_t i = 0; i < parameter.places.size(); ++i)
            effect_.constants[parameter.places[i]] = ToBits(variable.start->known[i], bases[i]);
      }
      effect_.parameters.push_back(std::move(parameter));
    }
    if (!block_.empty()) block_ = "layout(std140) uniform Constants {\n" + block_ + "};\n";
  }

  // A sampler's states come from its own block first, then from this pass, then from those before.
  void AddSamplers(const EffectText::Pass& pass, const Stage& stage, CompiledEffect::Pass& result) {
    std::vector<const Variable*> variables;
    // In the order of the text and not of use, so units don't depend on which function was reached
    // first.
    for (const Variable& variable : text_.variables)
      if (variable.type.base == Base::kSampler && std::ranges::count(stage.globals, &variable))
        variables.push_back(&variable);
    const auto has_register = [](const Variable* v) { return v->sampler_register >= 0; };
    // Fixed registers are given out first, and the others fill the gaps: with a free sampler a
    // before b on register 0, b gets 0 and a gets 1.
    std::ranges::stable_partition(variables, has_register);

    std::set<size_t> taken;  // registers; the file leaves most to the compiler
    for (const Variable* const variable : variables) {
      const auto& samplers = text_.samplers.at(variable);
      for (size_t i = 0; i < samplers.size(); ++i) {
        size_t place = has_register(variable) ? variable->sampler_register + i : 0;
        while (!has_register(variable) && taken.contains(place)) ++place;
        if (place >= kTextureUnits) throw EffectError(pass.place, "there are too many samplers");
        taken.insert(place);

        const std::string element =
            variable->type.sizes.empty() ? "" : "[" + std::to_string(i) + "]";
        // The pixel stage may have given it a unit already. Samplers and units grow together, so
        // the index of one is that of the other.
        if (std::ranges::count(result.program.samplers, variable->code + element)) continue;
        result.program.samplers.push_back(variable->code + element);
        // A reference, so changes stay for the passes that follow. The sampler's own come after
        // those that AddPass applied and win over them.
        Sampler& sampler = samplers_[stage.is_pixel][place];
        for (const SamplerChange& change : samplers[i].changes) change.Apply(sampler);
        // One for which no texture is named is set by its own name.
        std::string texture = samplers[i].texture;
        if (texture.empty() && stage.is_pixel) texture = pass.samplers[place].texture;
        if (texture.empty()) texture = variable->name + element;
        result.units.push_back({TextureParameter(texture), sampler});
      }
    }
  }

  // Text

  std::string WriteStage(const Stage& stage, const Stage& other, const Place& place, int targets) {
    // What goes into begin are assignments that must run at the start of main.
    std::string glsl = "#version 330 core\n", begin;
    if (std::ranges::any_of(stage.globals, [](const Variable* v) {
          return v->type.base == Base::kSampler && !v->type.sizes.empty();
        }))
      glsl += "#extension GL_ARB_gpu_shader5 : enable\n";  // any index into samplers
    for (const Struct& structure : text_.structs) {
      glsl += "struct " + structure.code + " {\n";
      for (const Variable& member : structure.members)
        glsl += member.type.GlslName() + " " + member.code + ";\n";
      glsl += "};\n";
    }
    glsl += block_;
    if (stage.is_pixel) {
      for (const auto& [name, semantic] : stage.inputs) {
        // GLSL wants a source for what pixels read, so an input that the vertex stage lacks
        // becomes a constant. COLOR0 becomes white without a warning.
        const bool is_given = other.outputs.contains(name), is_colour = name == "COLOR0";
        glsl += is_given
                    ? "in vec4 to_" + name + ";\n"
                    : "const vec4 to_" + name + " = vec4(" + (is_colour ? "1.0" : "0.0") + ");\n";
        if (!is_given && !is_colour)
          text_.warnings.emplace_back(place, "the vertex shader gives no " + name + "; 0 is used");
      }
      for (int colour = 0; colour < targets; ++colour) {
        const std::string number = std::to_string(colour);
        glsl += "layout(location = " + number + ") out vec4 out_COLOR" + number + ";\n";
      }
    } else {
      for (const auto& [name, semantic] : stage.inputs) {
        const int location = AttributeLocation(semantic);
        if (location < 0)
          text_.warnings.emplace_back(place, "vertices have no " + name + "; 0 is used");
        glsl += location < 0 ? "const vec4 in_" + name + " = vec4(0.0);\n"
                             : "layout(location = " + std::to_string(location) + ") in vec4 in_" +
                                   name + ";\n";
      }
      for (const std::string& name : stage.outputs)
        if (name != kPosition + "0") glsl += "out vec4 to_" + name + ";\n";
    }
    // From here on the order is that of need: helpers, temporaries, globals, functions, main.
    for (const std::string& helper : stage.helpers) glsl += helper;
    glsl += stage.temporaries;
    for (const Variable* const variable : stage.globals) WriteGlobal(*variable, stage, glsl, begin);
    for (const Function* const function : stage.functions) WriteFunction(*function, glsl);
    return glsl + "void main() {\n" + begin + stage.body + "}\n";
  }

  // What isn't a constant gets its start value in `begin`.
  void WriteGlobal(const Variable& variable, const Stage& stage, std::string& glsl,
                   std::string& begin) {
    const Type& type = variable.type;
    const std::string declaration = type.GlslName() + " " + variable.code;
    if (type.base == Base::kSampler) {
      // A sampler for which no dimensions were noted counts as 2D.
      const auto found = stage.dimensions.find(&variable);
      glsl.append("uniform ")
          .append(SamplerType(found == stage.dimensions.end() ? 2 : found->second));
      glsl += " " + variable.code + SizeOf(type) + ";\n";
    } else if (!variable.is_static) {
      // A uniform that stays as it is needs nothing here, as the block declares it.
      if (!variable.changes) return;
      glsl += declaration + ";\n";
      begin += variable.code + " = " + variable.code + "_start;\n";
    } else if (variable.start && variable.start->is_constant && !variable.changes &&
               !variable.start->known.empty()) {
      std::vector<Value> numbers;
      for (const double number : variable.start->known)
        numbers.push_back(Expressions::Number(number, type.structure ? Base::kFloat : type.base));
      glsl +=
          "const " + declaration + " = " + make_.Construct(type, std::move(numbers)).code + ";\n";
    } else {
      // Assigned in main, in the order of stage.globals, so a start value that reads another
      // static finds it set.
      glsl += declaration + ";\n";
      begin += variable.code + " = " +
               (variable.start ? variable.start->code : Expressions::Zero(type).code) + ";\n";
    }
  }

  static std::string SizeOf(const Type& type) {
    return type.sizes.empty() ? "" : "[" + std::to_string(type.Count()) + "]";
  }
  static std::string SamplerType(int dimensions) {
    return dimensions == 3 ? "sampler3D" : dimensions == 6 ? "samplerCube" : "sampler2D";
  }

  static void WriteFunction(const Function& function, std::string& glsl) {
    glsl += function.result.GlslName() + " " + function.code + "(";
    const char* comma = "";
    for (const Variable& parameter : function.parameters) {
      if (parameter.type.base == Base::kTexture) continue;  // only samplers are read
      // What a function doesn't write stays as it was.
      glsl.append(comma).append(parameter.gives ? "inout " : "");
      glsl +=
          parameter.type.base == Base::kSampler
              ? SamplerType(parameter.dimensions) + " " + parameter.code + SizeOf(parameter.type)
              : parameter.type.GlslName() + " " + parameter.code;
      comma = ", ";
    }
    glsl += ") " + function.body;
  }

  // This and text_ refer to the caller's objects, which must outlive the Compiler.
  const std::string& name_;
  EffectText& text_;
  Expressions& make_;
  CompiledEffect effect_;
  // Empty until PlaceParameters has run, and after it when no program reads a parameter.
  std::string block_;
  Sampler samplers_[2][kTextureUnits];  // of the vertex and the pixel shader, as the passes go on
};

std::shared_ptr<const CompiledEffect> Compile(const std::string& name, std::string_view text,
                                              std::string& messages, const Includer& include) {
  // Outside the try, so the warnings gathered before a failure are still reported, ahead of the
  // error.
  EffectText effect;
  std::shared_ptr<const CompiledEffect> compiled;
  std::string error;
  try {
    effect.tokens = ReadEffectText(name, text, include);
    ReadEffect(effect);
    compiled = std::make_shared<const CompiledEffect>(Compiler(name, effect).Compile());
  } catch (const std::exception& caught) {
    error = caught.what();
    error += "\n";
  }
  for (const EffectError& warning : effect.warnings) messages.append(warning.what()).append("\n");
  messages += error;
  return compiled;
}

}  // namespace
}  // namespace kiv::gpu::hlsl

namespace kiv::gpu {

// Long expressions go deeper than the stacks of the title's threads.
std::shared_ptr<const CompiledEffect> CompileEffect(const std::string& name, std::string_view text,
                                                    std::string& messages,
                                                    const hlsl::Includer& include) {
  std::shared_ptr<const CompiledEffect> result;
  // Joined at once, so the references stay good. An exception that left the thread would end the
  // program; Compile turns standard ones into messages and gives null.
  std::thread([&] { result = hlsl::Compile(name, text, messages, include); }).join();
  return result;
}

}  // namespace kiv::gpu
