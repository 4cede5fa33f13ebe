#include "console/d3dx.h"

#define ZLIB_CONST
#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <array>

#include "console/matrix.h"
#include "console/texture_layout.h"
#include "runtime/file_system.h"
#include "tests/folder.h"
#include "tests/gpu/offscreen.h"

namespace console {
namespace {

using guest::Be;
using guest::Ptr;

// Where a matrix moves a point, with the division by its last coordinate.
std::array<float, 3> Apply(const MatrixRows& m, float x, float y, float z) {
  std::array<float, 4> to;
  for (int i = 0; i < 4; ++i) to[i] = x * m[0][i] + y * m[1][i] + z * m[2][i] + m[3][i];
  return {to[0] / to[3], to[1] / to[3], to[2] / to[3]};
}

TEST(D3dxMatrix, ProjectsTheSeenSpaceToTheScreen) {
  MatrixRows m;
  BuildFovProjectionMatrix(m, 1.5707964f, 2, 1, 101);
  const auto expect = [&](std::array<float, 3> point, std::array<float, 3> screen) {
    const auto to = Apply(m, point[0], point[1], point[2]);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(to[i], screen[i], 1e-5f) << i;
  };
  expect({2, 1, -1}, {1, 1, 0});
  expect({-202, 101, -101}, {-1, 1, 1});
  BuildOrthoOffCenterMatrix(m, 10, 30, -5, 5, 1, 101);
  expect({10, -5, -1}, {-1, -1, 0});
  expect({30, 0, -101}, {1, 0, 1});

  MatrixRows inverse;
  Be<float> determinant;
  EXPECT_EQ(&InvertMatrix(inverse, &determinant, m), &inverse);
  EXPECT_FLOAT_EQ(determinant, 0.1f * 0.2f * -0.01f);
  const auto back = Apply(inverse, 1, 0, 1);
  EXPECT_NEAR(back[0], 30, 1e-4f);
  EXPECT_NEAR(back[2], -101, 1e-3f);
}

struct D3dxFiles : testing::Test {
  D3dxFiles() { kiv::filesystem::GetFileSystem().RegisterDevice("test:", folder.path); }
  ~D3dxFiles() { kiv::filesystem::GetFileSystem().Unregister("test:"); }

  tests::TemporaryFolder folder;
};

TEST_F(D3dxFiles, ReadsAPicture) {
  const tests::Picture picture{
      3, 2, {0xFF112233, 0x80FF0000, 0, 0xFF000001, 0xFF000002, 0xFFFFFFFF}};
  tests::WritePicture(picture, (folder.path / "picture.png").string());
  Ptr<TextureHeader> texture;
  ASSERT_EQ(CreateTextureFromFile(nullptr, "test:\\picture.png", &texture), 0u);
  EXPECT_EQ(texture->references, 1);
  const TextureFormat format{texture->format};
  Be<uint32_t> texels[6];
  ReadLevel(LayoutOfLevel({3, 2}, 0, format), format, guest::ToHost(texture->base), texels, 12);
  EXPECT_TRUE(std::equal(picture.pixels.begin(), picture.pixels.end(), texels));
  ReleaseGpuResource(texture);

  // Blue and green, 24 bits each, from the bottom.
  folder.Write("picture.tga", std::string("\0\0\2\0\0\0\0\0\0\0\0\0\1\0\2\0\x18\0", 18) +
                                  std::string("\xFF\0\0\0\xFF\0", 6));
  ASSERT_EQ(CreateTextureFromFile(nullptr, "test:\\picture.tga", &texture), 0u);
  ReadLevel(LayoutOfLevel({1, 2}, 0, format), format, guest::ToHost(texture->base), texels, 4);
  EXPECT_EQ(texels[0], 0xFF00FF00);
  EXPECT_EQ(texels[1], 0xFF0000FF);
  ReleaseGpuResource(texture);

  // Colours of 16 bits each, and a BMP that begins with its top row.
  const auto first_texel = [&](std::string_view bytes) {
    folder.Write("picture", bytes);
    EXPECT_EQ(CreateTextureFromFile(nullptr, "test:\\picture", &texture), 0u);
    if (!texture) return 0u;
    ReadLevel(LayoutOfLevel({1, 1}, 0, format), format, guest::ToHost(texture->base), texels, 4);
    ReleaseGpuResource(texture);
    return +texels[0];
  };
  EXPECT_EQ(
      first_texel(std::string_view(
          "\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\x10\2\0\0\0\xC0\xE7\x8F\x9D\0\0\0\x12"
          "IDATx\1\1\7\0\xF8\xFF\0\x80\x40\x40\0\xFF\xFF\x08\x44\2\xFF\x45\x62\x68}\0\0\0\0IEND"
          "\xAE\x42\x60\x82",
          75)),
      0xFF8040FFu);
  EXPECT_EQ(first_texel(std::string_view(
                "BM\x3E\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\1\0\0\0\xFE\xFF\xFF\xFF\1\0\x18\0"
                "\0\0\0\0\x08\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\x11\x22\x33\0\x44\x55\x66\0",
                62)),
            0xFF332211u);

  folder.Write("text.png", "no picture");
  folder.Write("cut.png", folder.Read("picture.png").substr(0, 60));
  for (const char* name : {"test:\\text.png", "test:\\cut.png", "test:\\missing.png"}) {
    EXPECT_NE(CreateTextureFromFile(nullptr, name, &texture), 0u) << name;
    EXPECT_FALSE(texture) << name;
  }
}

// Two squares that share a side, with a material each, moved by their frame.
constexpr char kMeshFile[] = R"(xof 0303txt 0032
template Vector { <3D82AB5E-62DA-11cf-AB39-0020AF71E433> FLOAT x; FLOAT y; FLOAT z; }
Material Red { 1.0;0.0;0.0;1.0;; 1.0; 0.0;0.0;0.0;; 0.0;0.0;0.0;;
  EffectInstance { "fx\standard.fx";
    EffectParamString { "Texture0"; "art\brick.dds"; }
    EffectParamFloats { "MaterialColour"; 4; 1.0, 0.5, 0.25, 1.0; }
    EffectParamDWord { "MaterialVector1"; 255; } } }
Frame Root {
  FrameTransformMatrix { 1,0,0,0, 0,1,0,0, 0,0,1,0, 10,0,0,1;; }
  Mesh Squares {
    6; 0;0;0;, 1;0;0;, 2;0;0;, 0;1;0;, 1;1;0;, 2;1;0;;   // two rows of three
    2; 4;0,1,4,3;, 4;1,2,5,4;;
    MeshNormals { 2; 0;0;1;, 0;0;-1;; 2; 4;0,0,0,0;, 4;1,1,1,1;; }
    MeshTextureCoords { 6; 0;0;, 0.5;0;, 1;0;, 0;1;, 0.5;1;, 1;1;; }
    DeclData { 2; 4;0;10;0;, 1;0;5;0;; 18;  // a packed colour, and two floats in place of the above
      7,0,0, 7,1056964608,0, 7,1073741824,0, 7,0,1065353216, 7,1056964608,1065353216,
      7,1073741824,1065353216; }
    MeshMaterialList { 2; 2; 1, 0; { Red } Material { 0;0;0;1;; 0; 0;0;0;; 0;0;0;; } }
  }
})";

TEST_F(D3dxFiles, ReadsAMesh) {
  folder.Write("mesh.x", kMeshFile);
  Ptr<Mesh> mesh;
  Ptr<DataBuffer> materials, effects;
  Be<uint32_t> count;
  ASSERT_EQ(LoadMeshFromXFile("test:\\mesh.x", 0x111, nullptr, nullptr, &materials, &effects,
                              &count, &mesh),
            0u);
  EXPECT_EQ(mesh->GetFaceCount(), 4u);
  EXPECT_EQ(mesh->GetVertexCount(), 8u);  // the shared side has two normals

  VertexElement elements[4];
  mesh->GetDeclaration(elements);
  EXPECT_EQ(elements[1].usage, 3);
  EXPECT_EQ(elements[2].offset, 24);
  EXPECT_EQ(elements[2].type, 0x002C23A5u);
  EXPECT_EQ(elements[3].type, ~0u);

  AttributeRange ranges[2];
  constexpr guest::Slot<19, uint32_t(AttributeRange*, Be<uint32_t>*)> kGetAttributeTable;
  EXPECT_EQ(guest::CallSlot(mesh->table, kGetAttributeTable, mesh.get(), nullptr, &count), 0u);
  ASSERT_EQ(count, 2u);
  mesh->GetAttributeTable(ranges, &count);
  EXPECT_EQ(ranges[1].first_face, 2u);
  EXPECT_EQ(ranges[1].face_count, 2u);

  // The first material has the second square.
  Ptr<void> data;
  mesh->LockVertices(0, &data);
  const auto* const vertices = static_cast<const Be<float>(*)[8]>(data.get());
  mesh->LockIndices(0, &data);
  const auto* const indices = static_cast<const Be<uint32_t>*>(data.get());
  const auto& corner = vertices[indices[1]];
  EXPECT_EQ((std::vector<float>(corner, corner + 8)),
            (std::vector<float>{12, 0, 0, 0, 0, -1, 2, 0}));

  const auto* const instances = static_cast<const EffectInstance*>(effects->GetData());
  EXPECT_STREQ(instances[0].file, "fx\\standard.fx");
  ASSERT_EQ(instances[0].default_count, 3u);
  const EffectDefault* const defaults = instances[0].defaults;
  EXPECT_STREQ(defaults[0].name, "Texture0");
  EXPECT_STREQ(static_cast<const char*>(defaults[0].value.get()), "art\\brick.dds");
  EXPECT_EQ(defaults[1].size, 16u);
  EXPECT_EQ(static_cast<const Be<float>*>(defaults[1].value.get())[2], 0.25f);
  EXPECT_EQ(defaults[2].type, 3u);
  EXPECT_FALSE(instances[1].file);
  effects->Release();
  mesh->Release();
}

// Blocks of 32 KiB, each with what the one before has as its dictionary.
std::string PackXFile(std::string_view text) {
  std::string packed(text.substr(0, 8));
  packed += "tzip0032????";
  constexpr size_t kBlock = 1 << 15;
  for (size_t at = 16, last = 0; at < text.size(); at += last) {
    const std::string_view block = text.substr(at, kBlock);
    Bytef buffer[2 * kBlock];
    z_stream stream{};
    deflateInit2(&stream, 9, Z_DEFLATED, -MAX_WBITS, 9, Z_DEFAULT_STRATEGY);
    if (last)
      deflateSetDictionary(&stream, reinterpret_cast<const Bytef*>(block.data() - last),
                           static_cast<uInt>(last));
    stream.next_in = reinterpret_cast<const Bytef*>(block.data());
    stream.avail_in = static_cast<uInt>(block.size());
    stream.next_out = buffer;
    stream.avail_out = sizeof buffer;
    EXPECT_EQ(deflate(&stream, Z_FINISH), Z_STREAM_END);
    deflateEnd(&stream);
    for (const size_t size : {block.size(), size_t{stream.total_out} + 2})
      packed += {static_cast<char>(size), static_cast<char>(size >> 8)};
    packed += "CK" + std::string(reinterpret_cast<char*>(buffer), stream.total_out);
    last = block.size();
  }
  return packed;
}

TEST_F(D3dxFiles, ReadsAPackedMesh) {
  std::string text = kMeshFile;
  for (int i = 0; i < 20'000; ++i) text.append("// ").append(std::to_string(i)).append("\n");
  const std::string packed = PackXFile(text);
  Ptr<Mesh> mesh;
  const auto load = [&](std::string_view bytes) {
    folder.Write("mesh.x", bytes);
    return LoadMeshFromXFile("test:\\mesh.x", 0, nullptr, nullptr, nullptr, nullptr, nullptr,
                             &mesh);
  };
  ASSERT_EQ(load(packed), 0u);
  EXPECT_EQ(mesh->GetFaceCount(), 4u);
  mesh->Release();
  EXPECT_NE(load(packed.substr(0, packed.size() - 5)), 0u);
}

TEST_F(D3dxFiles, RefusesADamagedMesh) {
  const std::string whole = kMeshFile;
  for (size_t size = 0; size < whole.size() - 3; size += 7) {
    folder.Write("cut.x", whole.substr(0, size));
    Ptr<Mesh> mesh;
    EXPECT_NE(
        LoadMeshFromXFile("test:\\cut.x", 0, nullptr, nullptr, nullptr, nullptr, nullptr, &mesh),
        0u)
        << size;
  }
}

}  // namespace
}  // namespace console
