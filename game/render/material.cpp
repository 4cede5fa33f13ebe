#include "game/render/material.h"

#include <algorithm>
#include <mutex>

#include "game/core/characters.h"
#include "game/core/field.h"
#include "game/core/title.h"
#include "game/engine/archive.h"
#include "game/engine/resource_cache.h"
#include "game/render/gpu_surface.h"
#include "game/render/image_file_texture.h"

namespace tavrin {
namespace {

constexpr title::Text kImageFileExtension{0x8202DC28};

constexpr uint32_t kNormalStage = 4;

RefPtr<GpuSurface> DefaultTexture(uint32_t stage) {
  return GetOrLoadResource<GpuSurface>(stage == kNormalStage ? kFlatNormals : kWhiteTexture);
}

void MaterialSetParam4f(Material* material, uint32_t index, float x, float y, float z, float w) {
  material->SetVector(index, {x, y, z, w});
}
void MaterialSetParamVec4(Material* material, uint32_t index, const Vector4* vector) {
  if (vector) material->SetVector(index, *vector);
}
void MaterialSetColor(Material* material, const Colour* colour) {
  if (colour) material->SetColour(*colour);
}
void MaterialSetColor4f(Material* material, float x, float y, float z, float w) {
  MaterialSetParam4f(material, 0, x, y, z, w);
}
template <uint32_t kIndex>
void SetVector(Material* material, const Vector4* vector) {
  MaterialSetParamVec4(material, kIndex, vector);
}
void MaterialSetParamW(Material* material, uint32_t index, float w) {
  material->vectors[index].w = w;
}
template <uint32_t kIndex>
Vector4* GetVector(Material* material) {
  return &material->vectors[kIndex];
}
Vector4* MaterialGetParam(Material* material, uint32_t index) { return &material->vectors[index]; }
Vector2* MaterialGetStageVectorA(Material* material, uint32_t stage) {
  return &material->offsets[stage];
}
Vector2* MaterialGetStageVectorB(Material* material, uint32_t stage) {
  return &material->scales[stage];
}
void MaterialSetStageVectorB(Material* material, uint32_t stage, const Vector2* scale) {
  material->scales[stage] = *scale;
}
template <uint32_t kIndex>
float GetScalar(const Material* material) {
  return material->scalars[kIndex];
}
template <uint32_t kIndex>
void SetScalar(Material* material, float value) {
  material->scalars[kIndex] = value;
}

}  // namespace

Material::Material() {
  vectors[0] = vectors[2] = {1, 1, 1, 1};
  vectors[1] = {0, 0, 0, 1};
  std::ranges::fill(scales, Vector2{1, 1});
  for (uint32_t stage = 0; stage < 6; ++stage) textures[stage] = DefaultTexture(stage);
}

void Material::SetVector(uint32_t index, Float4 vector) {
  vectors[index] = vector;
  set_mask |= 1u << index;
}
void Material::SetColour(const Colour& colour) { SetVector(0, colour); }

void Material::SetTexture(uint32_t stage, Texture* texture) {
  std::scoped_lock guard(lock);
  if (textures[stage].get() != texture) textures[stage] = texture;
  set_mask |= 1u << (16 + stage);
}
RefPtr<Texture> Material::GetTexture(uint32_t stage) {
  std::scoped_lock guard(lock);
  return textures[stage];
}

void Material::SetTextureByName(uint32_t stage, const char* path) {
  RefPtr<Texture> texture;
  if (path && StrStrNoCase(path, kImageFileExtension))
    texture = GetOrLoadResource<ImageFileTexture>(path);
  else
    texture = GetOrLoadResource<GpuSurface>(path);
  if (!texture) texture = DefaultTexture(stage);
  SetTexture(stage, texture.get());
}

void MaterialSerialize(Material* material, Archive* archive) {
  Serialize(archive, &material->set_mask);
  SerializeBytes(archive, material->vectors, sizeof material->vectors);
  for (auto& scalar : material->scalars) Serialize(archive, &scalar);
  Serialize(archive, &material->cull);
  for (uint32_t stage = 0; stage < Material::kStages; ++stage) {
    const Texture* const texture = material->textures[stage].get();
    Text<272> name = texture ? texture->name() : "";
    Serialize(archive, &name);
    if (archive->IsReading()) material->SetTextureByName(stage, name.c_str());
  }
  Serialize(archive, &material->effect_name);
}

GUEST_ALIAS(0x82200B58, MaterialCtor, guest::Construct<Material>);
GUEST_ALIAS(0x82200770, MaterialDestroy, guest::Destruct<Material>);
GUEST_ALIAS(0x82200F90, MaterialDelete, guest::Delete<Material>);
GUEST_ALIAS(0x82200820, MaterialDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821D1FF0, GetOrCreateServiceType4, GetOrCreateResource<Material>);
GUEST_ALIAS(0x821D0998, FindServiceType4, FindResource<Material>);
GUEST_ALIAS(0x82200808, MaterialGetKind, GetKindOf<Material>);
GUEST_ALIAS(0x82200810, MaterialGetClassRecord, GetClassRecord<0x826A248C>);
GUEST_FUNCTION(0x82200540, MaterialGetParam);
GUEST_ALIAS(0x82200550, MaterialGetParam0, GetVector<0>);
GUEST_ALIAS(0x82200538, MaterialGetParam1, GetVector<1>);
GUEST_FUNCTION(0x82200568, MaterialSetParam4f);
GUEST_FUNCTION(0x822005A0, MaterialSetParamVec4);
GUEST_FUNCTION(0x82200558, MaterialSetParamW);
GUEST_FUNCTION(0x822005E8, MaterialSetColor4f);
GUEST_FUNCTION(0x82200608, MaterialSetColor);
GUEST_ALIAS(0x82200730, MaterialSetParam1, SetVector<1>);
GUEST_ALIAS(0x82200640, MaterialSetParam2, SetVector<2>);
GUEST_ALIAS(0x82200678, MaterialSetParam3, SetVector<3>);
GUEST_FUNCTION(0x822006D0, MaterialGetStageVectorA);
GUEST_FUNCTION(0x822006E0, MaterialGetStageVectorB);
GUEST_FUNCTION(0x822006B0, MaterialSetStageVectorB);
GUEST_ALIAS(0x822006F0, MaterialGetScalar0, GetScalar<0>);
GUEST_ALIAS(0x822006F8, MaterialSetScalar0, SetScalar<0>);
GUEST_ALIAS(0x82200700, MaterialGetScalar1, GetScalar<1>);
GUEST_ALIAS(0x82200708, MaterialSetScalar1, SetScalar<1>);
GUEST_ALIAS(0x82200710, MaterialGetScalar2, GetScalar<2>);
GUEST_ALIAS(0x82200718, MaterialSetScalar2, SetScalar<2>);
GUEST_ALIAS(0x82200720, MaterialGetCullMode, GetField<&Material::cull>);
GUEST_ALIAS(0x82200728, MaterialSetCullMode, SetField<&Material::cull>);
GUEST_ALIAS(0x82200828, MaterialGetTexture, Material::GetTexture);
GUEST_ALIAS(0x82200870, MaterialSetTexture, Material::SetTexture);
GUEST_ALIAS(0x82200FE8, MaterialSetTextureByName, Material::SetTextureByName);
GUEST_FUNCTION(0x822011E0, MaterialSerialize);
GUEST_TABLE(Material, 0x8202DAC8, {kGetClassRecord, Fn<GetClassRecord<0x826A248C>>},
            {kGetKind, Fn<GetKindOf<Material>>}, {kSerialize, Fn<MaterialSerialize>});

}  // namespace tavrin
