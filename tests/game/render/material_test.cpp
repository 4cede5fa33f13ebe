#include "game/render/material.h"

#include <gtest/gtest.h>

#include "game/engine/archive.h"
#include "game/engine/memory_stream.h"
#include "game/engine/resource_cache.h"
#include "game/render/gpu_surface.h"
#include "tests/folder.h"

namespace tavrin {
namespace {

struct Materials : testing::Test {
  Materials() {
    for (const char* name : {"data/gfx/white.dds", "data/gfx/flat_normal.dds", "a.png"})
      folder.Write(name, "");
  }

  static std::string TextureName(const Material& material, uint32_t stage) {
    const Texture* const texture = material.textures[stage].get();
    return texture ? texture->name() : "";
  }
  tests::GameFolder folder;
};

TEST_F(Materials, FallBackToTheTexturesTheyStartWith) {
  const RefPtr<Material> material = new Material;
  EXPECT_EQ(TextureName(*material, 2), "data\\gfx\\white.dds");
  EXPECT_EQ(TextureName(*material, 4), "data\\gfx\\flat_normal.dds");
  EXPECT_EQ(TextureName(*material, 6), "");
  EXPECT_EQ(material->set_mask, 7u);
  for (const uint32_t stage : {2u, 4u}) {
    material->SetTextureByName(stage, "A.png");
    EXPECT_EQ(TextureName(*material, stage), "a.png");
    material->SetTextureByName(stage, "missing.jpg");
  }
  EXPECT_EQ(TextureName(*material, 2), "data\\gfx\\white.dds");
  EXPECT_EQ(TextureName(*material, 4), "data\\gfx\\flat_normal.dds");
  EXPECT_EQ(material->set_mask, 0x140007u);
}

TEST_F(Materials, AreStoredWithTheNamesOfTheirTextures) {
  const RefPtr<Material> material = new Material, copy = new Material;
  const Vector4 vector{1, 2, 3, 4};
  material->SetVector(5, vector);
  material->SetTextureByName(1, "a.png");
  material->scalars[1] = 8;
  material->cull = Material::Cull::kNone;
  material->effect_name = "data\\effects\\sprite.fx";

  // A texture that has no file stays while the material is written and measured.
  const RefPtr<GpuSurface> drawn = new GpuSurface;
  drawn->SetName("drawn");
  material->SetTexture(0, drawn.get());

  for (const bool big_endian : {true, false}) {
    MemoryStream written;
    Archive writer(&written, big_endian), measure;
    MaterialSerialize(material.get(), &writer);
    MaterialSerialize(material.get(), &measure);
    EXPECT_EQ(measure.size, written.bytes.size());
    EXPECT_EQ(TextureName(*material, 0), "drawn");

    MemoryStream stored(written.bytes.data(), written.bytes.size());
    Archive reader(&stored, big_endian);
    MaterialSerialize(copy.get(), &reader);
    EXPECT_EQ(Float4(copy->vectors[5]), Float4(vector));
    EXPECT_EQ(TextureName(*copy, 1), "a.png");
    EXPECT_EQ(copy->scalars[1], 8);
    EXPECT_EQ(copy->cull, Material::Cull::kNone);
    EXPECT_EQ(copy->effect_name, "data\\effects\\sprite.fx");
  }
}

}  // namespace
}  // namespace tavrin
