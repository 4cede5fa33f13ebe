#include "console/x_file.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string_view>

#include "guest/log.h"

namespace console {
namespace {

enum class TokenKind { kEnd, kName, kText, kNumber, kOpen, kClose };
struct Token {
  TokenKind kind = TokenKind::kEnd;
  std::string text{};
  double number = 0;
};

// Reads names, texts, numbers and braces from either form. Separators mean nothing: what follows is
// always known from what came before.
class Tokens {
 public:
  static constexpr size_t kHeaderSize = 16;

  // `number_size` is that of floats in the binary form.
  Tokens(std::string_view data, bool binary, int number_size)
      : rest_(data), binary_(binary), doubles_(number_size == 64) {
    Advance();
  }

  const Token& next() const { return next_; }
  bool failed() const { return failed_; }
  void Fail() {
    failed_ = true;
    next_ = {};
  }

  Token Take(TokenKind kind) {
    if (next_.kind != kind) Fail();
    Token token = std::move(next_);
    Advance();
    return token;
  }
  bool TakeIf(TokenKind kind) {
    if (next_.kind != kind) return false;
    Advance();
    return true;
  }
  float Float() { return static_cast<float>(Take(TokenKind::kNumber).number); }
  uint32_t Word() {
    const double number = Take(TokenKind::kNumber).number;
    return number >= 0 && number <= 4294967295.0 ? static_cast<uint32_t>(number) : (Fail(), 0);
  }
  // How many things follow; the rest of the file must be long enough for them. The first is read
  // already.
  uint32_t Count() {
    const uint32_t count = Word();
    if (count > rest_.size() + 1) Fail();
    return failed_ ? 0 : count;
  }

 private:
  void Advance() {
    next_ = {};
    if (failed_) return;
    binary_ ? AdvanceBinary() : AdvanceText();
  }

  void AdvanceText() {
    constexpr std::string_view kSpace = " \t\r\n;,";
    for (;;) {
      rest_.remove_prefix(std::min(rest_.find_first_not_of(kSpace), rest_.size()));
      const bool comment = rest_.starts_with("//") || rest_.starts_with('#');
      if (!comment && !rest_.starts_with('<')) break;
      rest_.remove_prefix(std::min(rest_.find(comment ? '\n' : '>'), rest_.size() - 1) + 1);
    }
    if (rest_.empty()) return;
    const char first = rest_.front();
    if (first == '{' || first == '}') {
      next_.kind = first == '{' ? TokenKind::kOpen : TokenKind::kClose;
      rest_.remove_prefix(1);
    } else if (first == '"') {
      const size_t end = rest_.find('"', 1);
      if (end == std::string_view::npos) return Fail();
      next_ = {TokenKind::kText, std::string(rest_.substr(1, end - 1))};
      rest_.remove_prefix(end + 1);
    } else {
      const std::string_view word = rest_.substr(0, rest_.find_first_of(" \t\r\n;,{}\"<"));
      double number;
      const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
      if (error == std::errc() && end == word.data() + word.size())
        next_ = {TokenKind::kNumber, {}, number};
      else
        next_ = {TokenKind::kName, std::string(word)};
      rest_.remove_prefix(word.size());
    }
  }

  template <class T>
  T Raw() {
    T value{};
    if (rest_.size() < sizeof value) return Fail(), value;
    std::memcpy(&value, rest_.data(), sizeof value);
    rest_.remove_prefix(sizeof value);
    return value;
  }

  void AdvanceBinary() {
    enum : uint16_t {
      kName = 1,
      kString = 2,
      kInteger = 3,
      kGuid = 5,
      kIntegerList = 6,
      kFloatList = 7,
      kOpen = 10,
      kClose = 11,
    };
    while (!failed_ && next_.kind == TokenKind::kEnd) {
      if (listed_) {
        --listed_;
        next_.number = !listed_floats_ ? Raw<uint32_t>() : doubles_ ? Raw<double>() : Raw<float>();
        if (!failed_) next_.kind = TokenKind::kNumber;
        return;
      }
      if (rest_.size() < sizeof(uint16_t)) return;
      const auto code = Raw<uint16_t>();
      if (code == kName || code == kString) {
        const auto length = Raw<uint32_t>();
        if (length > rest_.size()) return Fail();
        next_ = {code == kName ? TokenKind::kName : TokenKind::kText,
                 std::string(rest_.substr(0, length))};
        rest_.remove_prefix(length);
      } else if (code == kInteger) {
        next_ = {TokenKind::kNumber, {}, static_cast<double>(Raw<uint32_t>())};
      } else if (code == kGuid) {
        Raw<std::array<char, 16>>();
      } else if (code == kIntegerList || code == kFloatList) {
        listed_ = Raw<uint32_t>();
        if (listed_ > rest_.size()) return Fail();
        listed_floats_ = code == kFloatList;
      } else if (code == kOpen || code == kClose) {
        next_.kind = code == kOpen ? TokenKind::kOpen : TokenKind::kClose;
      } else if (code == 31) {
        next_ = {TokenKind::kName, "template"};
      }  // the others are separators, and words inside of templates
    }
  }

  std::string_view rest_;
  const bool binary_, doubles_;
  Token next_;
  bool failed_ = false;
  uint32_t listed_ = 0;  // numbers left of the current list
  bool listed_floats_ = false;
};

using Transform = std::array<float, 16>;  // rows of four, for row vectors
constexpr Transform kNoTransform = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

Transform operator*(const Transform& a, const Transform& b) {
  Transform result{};
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column)
      for (int i = 0; i < 4; ++i) result[row * 4 + column] += a[row * 4 + i] * b[i * 4 + column];
  return result;
}

enum Usage : uint8_t { kPosition = 0, kNormal = 3, kCoordinate = 5, kTangent = 6, kBinormal = 7 };

// One mesh as the file has it: normals have indices of their own.
struct FileMesh {
  struct Face {
    std::vector<uint32_t> corners, normals;
    uint32_t material = 0;
  };
  uint32_t vertex_count = 0;
  std::map<XMesh::Channel, XMesh::Values> channels;
  std::vector<float> normals;
  std::vector<Face> faces;
  std::vector<XEffect> materials;
};

class Reader {
 public:
  explicit Reader(Tokens& tokens) : tokens_(tokens) {}

  // Objects up to the closing brace or the end.
  void Objects(const Transform& outer, int depth) {
    Transform transform = outer;
    while (tokens_.next().kind == TokenKind::kName || tokens_.next().kind == TokenKind::kOpen) {
      if (tokens_.next().kind == TokenKind::kOpen) {
        SkipBraces();
        continue;
      }
      const std::string type = tokens_.Take(TokenKind::kName).text;
      std::string name;
      if (tokens_.next().kind == TokenKind::kName) name = tokens_.Take(TokenKind::kName).text;
      if (type == "Frame" && depth < 64) {
        tokens_.Take(TokenKind::kOpen);
        Objects(transform, depth + 1);
        tokens_.Take(TokenKind::kClose);
      } else if (type == "FrameTransformMatrix") {
        tokens_.Take(TokenKind::kOpen);
        Transform own;
        for (float& value : own) value = tokens_.Float();
        transform = own * outer;
        tokens_.Take(TokenKind::kClose);
      } else if (type == "Mesh") {
        ReadMesh(transform);
      } else if (type == "Material") {
        named_materials_[name] = ReadMaterial();
      } else {
        SkipBraces();
      }
    }
  }

  std::vector<std::pair<FileMesh, Transform>> meshes;

 private:
  void SkipBraces() {
    tokens_.Take(TokenKind::kOpen);
    for (int open = 1; open && !tokens_.failed();) {
      if (tokens_.next().kind == TokenKind::kEnd) return tokens_.Fail();
      open += tokens_.next().kind == TokenKind::kOpen    ? 1
              : tokens_.next().kind == TokenKind::kClose ? -1
                                                         : 0;
      tokens_.Take(tokens_.next().kind);
    }
  }

  std::vector<float> Floats(uint32_t count, uint32_t components) {
    std::vector<float> floats;
    floats.reserve(size_t{count} * components);
    for (uint64_t i = 0; i < uint64_t{count} * components && !tokens_.failed(); ++i)
      floats.push_back(tokens_.Float());
    return floats;
  }

  std::vector<uint32_t> Corners() {
    std::vector<uint32_t> corners(tokens_.Count());
    for (uint32_t& corner : corners) corner = tokens_.Word();
    return corners;
  }

  void ReadMesh(const Transform& transform) {
    FileMesh mesh;
    tokens_.Take(TokenKind::kOpen);
    mesh.vertex_count = tokens_.Count();
    mesh.channels[{kPosition, 0}] = {3, Floats(mesh.vertex_count, 3)};
    for (uint32_t faces = tokens_.Count(); faces && !tokens_.failed(); --faces)
      mesh.faces.push_back({Corners(), {}});
    while (tokens_.next().kind == TokenKind::kName) {
      const std::string type = tokens_.Take(TokenKind::kName).text;
      if (tokens_.next().kind == TokenKind::kName) tokens_.Take(TokenKind::kName);
      if (type == "MeshNormals")
        ReadNormals(mesh);
      else if (type == "MeshTextureCoords")
        ReadCoordinates(mesh);
      else if (type == "DeclData")
        ReadDeclaredData(mesh);
      else if (type == "MeshMaterialList")
        ReadMaterials(mesh);
      else
        SkipBraces();
    }
    tokens_.Take(TokenKind::kClose);
    meshes.emplace_back(std::move(mesh), transform);
  }

  void ReadNormals(FileMesh& mesh) {
    tokens_.Take(TokenKind::kOpen);
    mesh.normals = Floats(tokens_.Count(), 3);
    const uint32_t faces = tokens_.Count();
    if (faces != mesh.faces.size()) return tokens_.Fail();
    for (FileMesh::Face& face : mesh.faces) {
      face.normals = Corners();
      if (face.normals.size() != face.corners.size()) return tokens_.Fail();
    }
    tokens_.Take(TokenKind::kClose);
  }

  void ReadCoordinates(FileMesh& mesh) {
    tokens_.Take(TokenKind::kOpen);
    if (tokens_.Count() != mesh.vertex_count) return tokens_.Fail();
    mesh.channels[{kCoordinate, 0}] = {2, Floats(mesh.vertex_count, 2)};
    tokens_.Take(TokenKind::kClose);
  }

  // Any channels, as the words of one vertex after another. Only floats are kept.
  void ReadDeclaredData(FileMesh& mesh) {
    // By type: one to four floats, then packed colours, bytes, and numbers of 16 or 10 bits.
    static constexpr uint8_t kWords[] = {1, 2, 3, 4, 1, 1, 1, 2, 1, 1, 2, 1, 2, 1, 1, 1, 2};
    constexpr uint32_t kFloat4 = 3;
    tokens_.Take(TokenKind::kOpen);
    struct Element {
      uint32_t type;
      XMesh::Channel channel;
    };
    std::vector<Element> elements(tokens_.Count());
    size_t words = 0;
    for (auto& [type, channel] : elements) {
      type = tokens_.Word();
      if (type >= std::size(kWords)) return tokens_.Fail();
      tokens_.Word();  // the method
      channel.usage = static_cast<uint8_t>(tokens_.Word());
      channel.usage_index = static_cast<uint8_t>(tokens_.Word());
      if (type <= kFloat4) mesh.channels.erase(channel);  // the declared values hold
      words += kWords[type];
    }
    if (tokens_.Count() != words * mesh.vertex_count) return tokens_.Fail();
    for (uint32_t vertex = 0; vertex < mesh.vertex_count; ++vertex) {
      for (const auto& [type, channel] : elements) {
        if (type > kFloat4) {
          for (int i = 0; i < kWords[type]; ++i) tokens_.Word();
          continue;
        }
        XMesh::Values& values = mesh.channels[channel];
        values.components = kWords[type];
        for (int i = 0; i < kWords[type]; ++i) {
          const uint32_t word = tokens_.Word();
          float value;
          std::memcpy(&value, &word, sizeof value);
          values.floats.push_back(value);
        }
      }
    }
    tokens_.Take(TokenKind::kClose);
  }

  void ReadMaterials(FileMesh& mesh) {
    tokens_.Take(TokenKind::kOpen);
    const uint32_t materials = tokens_.Count(), faces = tokens_.Count();
    for (uint32_t i = 0; i < faces; ++i) {
      const uint32_t material = tokens_.Word();
      if (material >= materials) return tokens_.Fail();
      // A single one may stand for all faces.
      for (size_t face = i; face < (i + 1 == faces ? mesh.faces.size() : i + 1); ++face)
        if (face < mesh.faces.size()) mesh.faces[face].material = material;
    }
    while (mesh.materials.size() < materials && !tokens_.failed()) {
      if (tokens_.TakeIf(TokenKind::kOpen)) {
        mesh.materials.push_back(named_materials_[tokens_.Take(TokenKind::kName).text]);
        tokens_.Take(TokenKind::kClose);
      } else {
        const bool is_material = tokens_.Take(TokenKind::kName).text == "Material";
        if (tokens_.next().kind == TokenKind::kName) tokens_.Take(TokenKind::kName);
        if (!is_material) return tokens_.Fail();
        mesh.materials.push_back(ReadMaterial());
      }
    }
    tokens_.Take(TokenKind::kClose);
  }

  XEffect ReadMaterial() {
    constexpr uint32_t kColours = 4 + 1 + 3 + 3;  // the game takes none of them
    XEffect effect;
    tokens_.Take(TokenKind::kOpen);
    Floats(kColours, 1);
    while (tokens_.next().kind == TokenKind::kName) {
      const bool is_effect = tokens_.Take(TokenKind::kName).text == "EffectInstance";
      if (tokens_.next().kind == TokenKind::kName) tokens_.Take(TokenKind::kName);
      if (is_effect)
        ReadEffect(effect);
      else
        SkipBraces();
    }
    tokens_.Take(TokenKind::kClose);
    return effect;
  }

  void ReadEffect(XEffect& effect) {
    tokens_.Take(TokenKind::kOpen);
    effect.file = tokens_.Take(TokenKind::kText).text;
    while (tokens_.next().kind == TokenKind::kName) {
      const std::string type = tokens_.Take(TokenKind::kName).text;
      if (tokens_.next().kind == TokenKind::kName) tokens_.Take(TokenKind::kName);
      tokens_.Take(TokenKind::kOpen);
      XEffect::Default value{tokens_.Take(TokenKind::kText).text, XEffect::Default::kText, {}, {}};
      if (type == "EffectParamString") {
        value.text = tokens_.Take(TokenKind::kText).text;
      } else if (type == "EffectParamFloats") {
        value.type = XEffect::Default::kFloats;
        value.floats = Floats(tokens_.Count(), 1);
      } else if (type == "EffectParamDWord") {
        value.type = XEffect::Default::kWord;
        value.word = tokens_.Word();
      } else {
        return tokens_.Fail();
      }
      tokens_.Take(TokenKind::kClose);
      effect.defaults.push_back(std::move(value));
    }
    tokens_.Take(TokenKind::kClose);
  }

  Tokens& tokens_;
  std::map<std::string, XEffect> named_materials_;
};

// Puts the meshes of a file together.
class Joiner {
 public:
  explicit Joiner(XMesh& to) : to_(to) {}

  // False when an index leads out of the mesh.
  bool Add(const FileMesh& mesh, const Transform& transform) {
    std::vector<std::vector<uint32_t>> indices(std::max<size_t>(mesh.materials.size(), 1));
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> vertices;  // by corner and normal
    for (const FileMesh::Face& face : mesh.faces) {
      std::vector<uint32_t> corners;
      for (size_t i = 0; i < face.corners.size(); ++i) {
        const uint32_t corner = face.corners[i];
        const uint32_t normal = face.normals.empty() ? 0 : face.normals[i];
        if (corner >= mesh.vertex_count ||
            (!face.normals.empty() && normal >= mesh.normals.size() / 3))
          return false;
        const auto [vertex, is_new] = vertices.try_emplace({corner, normal}, to_.vertex_count);
        if (is_new) AddVertex(mesh, transform, corner, normal);
        corners.push_back(vertex->second);
      }
      for (size_t i = 2; i < corners.size(); ++i)
        indices[face.material].insert(indices[face.material].end(),
                                      {corners[0], corners[i - 1], corners[i]});
    }
    for (size_t material = 0; material < indices.size(); ++material) {
      if (indices[material].empty()) continue;
      to_.ranges.push_back({static_cast<uint32_t>(to_.indices.size() / 3),
                            static_cast<uint32_t>(indices[material].size() / 3),
                            mesh.materials.empty() ? XEffect() : mesh.materials[material]});
      to_.indices.insert(to_.indices.end(), indices[material].begin(), indices[material].end());
    }
    return true;
  }

 private:
  void AddVertex(const FileMesh& mesh, const Transform& transform, uint32_t corner,
                 uint32_t normal) {
    ++to_.vertex_count;
    for (const auto& [channel, values] : mesh.channels)
      Put(channel, values.components, &values.floats[size_t{corner} * values.components],
          transform);
    if (!mesh.normals.empty()) Put({kNormal, 0}, 3, &mesh.normals[size_t{normal} * 3], transform);
    for (auto& [channel, values] : to_.channels)
      values.floats.resize(size_t{to_.vertex_count} * values.components);  // zero where it lacks
  }

  void Put(XMesh::Channel channel, uint32_t components, const float* from, const Transform& m) {
    XMesh::Values& values = to_.channels[channel];
    if (!values.components) values.components = components;
    values.floats.resize(size_t{to_.vertex_count} * values.components);
    float* const to = &values.floats[size_t{to_.vertex_count - 1} * values.components];
    std::copy_n(from, std::min(components, values.components), to);
    const bool direction =
        channel.usage == kNormal || channel.usage == kTangent || channel.usage == kBinormal;
    if (values.components < 3 || (!direction && channel.usage != kPosition)) return;
    const float x = to[0], y = to[1], z = to[2];
    for (int i = 0; i < 3; ++i)
      to[i] = x * m[i] + y * m[4 + i] + z * m[8 + i] + (direction ? 0 : m[12 + i]);
    const float length = std::hypot(to[0], to[1], to[2]);
    if (direction && length > 0)
      for (int i = 0; i < 3; ++i) to[i] /= length;
  }

  XMesh& to_;
};

// A packed file begins with its whole size. Then come blocks: each has its size and its packed
// size, begins with CK and may repeat bytes of the block before.
bool Unpack(std::string_view packed, std::string& text) {
  constexpr size_t kMostBytes = 1 << 15;  // of a block
  packed.remove_prefix(std::min<size_t>(packed.size(), 4));
  size_t last = 0;  // size of the block before
  while (packed.size() > 6) {
    const auto word = [&](size_t at) {
      return static_cast<size_t>(static_cast<uint8_t>(packed[at]) |
                                 static_cast<uint8_t>(packed[at + 1]) << 8);
    };
    const size_t size = word(0), packed_size = word(2);
    if (size > kMostBytes || packed_size < 2 || packed_size > packed.size() - 4 ||
        packed.substr(4, 2) != "CK")
      return false;
    text.resize(text.size() + size);
    auto* const to = reinterpret_cast<Bytef*>(text.data() + text.size() - size);
    z_stream stream{};
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return false;
    inflateSetDictionary(&stream, to - last, static_cast<uInt>(last));
    stream.next_in = reinterpret_cast<const Bytef*>(packed.data() + 6);
    stream.avail_in = static_cast<uInt>(packed_size - 2);
    stream.next_out = to;
    stream.avail_out = static_cast<uInt>(size);
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    if (result != Z_STREAM_END || stream.avail_out) return false;
    packed.remove_prefix(4 + packed_size);
    last = size;
  }
  return true;
}

}  // namespace

bool ReadXFile(std::span<const std::byte> data, const char* name, XMesh* mesh) {
  std::string_view text(reinterpret_cast<const char*>(data.data()), data.size());
  const std::string_view form = text.substr(0, Tokens::kHeaderSize);
  const auto fail = [&](const char* what) {
    guest::LogError("%s: %s", name, what);
    return false;
  };
  if (form.size() < Tokens::kHeaderSize || !form.starts_with("xof ")) return fail("is no X file");
  const std::string_view coding = form.substr(8, 4);
  std::string unpacked;
  if (coding == "tzip" || coding == "bzip") {
    if (!Unpack(text.substr(Tokens::kHeaderSize), unpacked)) return fail("is damaged");
    text = unpacked;
  } else if (coding == "txt " || coding == "bin ") {
    text.remove_prefix(Tokens::kHeaderSize);
  } else {
    return fail("is neither text nor binary");
  }
  Tokens tokens(text, coding.starts_with('b'), form.substr(12, 4) == "0064" ? 64 : 32);
  Reader reader(tokens);
  reader.Objects(kNoTransform, 0);
  if (tokens.failed() || tokens.next().kind != TokenKind::kEnd) return fail("is damaged");
  Joiner joiner(*mesh);
  for (const auto& [part, transform] : reader.meshes) {
    if (!joiner.Add(part, transform)) return fail("has an index out of its mesh");
  }
  return mesh->indices.empty() ? fail("holds no mesh") : true;
}

}  // namespace console
