#include "console/x_file.h"

#include <gtest/gtest.h>

#include "runtime/file_system.h"
#include "tests/folder.h"

namespace console {
namespace {

struct XFile : testing::Test {
  XFile() { kiv::filesystem::GetFileSystem().RegisterDevice("test:", folder.path); }
  ~XFile() { kiv::filesystem::GetFileSystem().Unregister("test:"); }

  tests::TemporaryFolder folder;
};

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
    DeclData { 1; 1;0;5;0;; 12;  // two floats for each vertex, which hold instead of the above
      0,0, 1056964608,0, 1073741824,0, 0,1065353216, 1056964608,1065353216, 1073741824,1065353216; }
    MeshMaterialList { 2; 2; 1, 0; { Red } Material { 0;0;0;1;; 0; 0;0;0;; 0;0;0;; } }
  }
})";

TEST_F(XFile, ReadsAMesh) {
  folder.Write("mesh.x", kMeshFile);
  XMesh mesh;
  ASSERT_TRUE(LoadMeshFromXFile("test:\\mesh.x", &mesh));
  EXPECT_EQ(mesh.indices.size(), 4u * 3);
  EXPECT_EQ(mesh.vertex_count, 8u);  // the shared side has two normals
  ASSERT_EQ(mesh.ranges.size(), 2u);
  EXPECT_EQ(mesh.ranges[1].first_face, 2u);
  EXPECT_EQ(mesh.ranges[1].face_count, 2u);

  // The first material has the second square.
  std::vector<float> corner;
  for (const auto& [channel, values] : mesh.channels) {
    const auto first = values.floats.begin() + mesh.indices[1] * values.components;
    corner.insert(corner.end(), first, first + values.components);
  }
  EXPECT_EQ(corner, (std::vector<float>{12, 0, 0, 0, 0, -1, 2, 0}));

  const XEffect& effect = mesh.ranges[0].effect;
  EXPECT_EQ(effect.file, "fx\\standard.fx");
  ASSERT_EQ(effect.defaults.size(), 3u);
  EXPECT_EQ(effect.defaults[0].name, "Texture0");
  EXPECT_EQ(effect.defaults[0].text, "art\\brick.dds");
  EXPECT_EQ(effect.defaults[1].floats, (std::vector<float>{1, 0.5, 0.25, 1}));
  EXPECT_EQ(effect.defaults[2].word, 255u);
  EXPECT_EQ(mesh.ranges[1].effect.file, "");
}

TEST_F(XFile, RefusesADamagedMesh) {
  const std::string whole = kMeshFile;
  for (size_t size = 0; size < whole.size() - 3; size += 7) {
    folder.Write("cut.x", whole.substr(0, size));
    XMesh mesh;
    EXPECT_FALSE(LoadMeshFromXFile("test:\\cut.x", &mesh)) << size;
  }
}

}  // namespace
}  // namespace console
