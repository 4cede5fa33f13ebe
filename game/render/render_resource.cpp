#include "game/render/render_resource.h"

#include <cstring>

#include "console/effect.h"
#include "console/text.h"
#include "game/core/characters.h"
#include "game/core/field.h"
#include "game/core/title.h"
#include "game/data/light_record.h"
#include "game/engine/game_file.h"
#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/device.h"
#include "game/render/frame.h"
#include "game/render/material.h"
#include "game/render/matrix_stacks.h"

namespace tavrin {
namespace {

constexpr title::Text kEffectExtension{0x8202DF14}, kLateMarker{0x8202DF18};
constexpr title::Global<Be<float>> kTime{0x827042B4}, kGlobalScalar{0x827042B8};

// The inputs that effects may have, in the order of the handles.
enum Input : uint32_t {
  kSeconds,
  kModelViewProjection,
  kObjectWorld,
  kModelView,
  kUnused,
  kProjection,
  kCameraWorld,
  kCameraView,
  kCameraPosition,
  kVectors,
  kScalars = kVectors + 4,
  kTextures = kScalars + 3,
  kLightVectors = kTextures + RenderResource::kStages,
  kLightColours1,
  kLightColours2,
  kLightColours3,
  kLightFactors,
  kNormalTechnique,
  kStages,  // offset and scale of each
  kDrawVectorA = kStages + 6,
  kDrawVectorB,
  kDrawScalarA,
  kDrawPoints,
  kDrawScalarB = kDrawPoints + 4,
  kDrawFlag,
  kSharedScalar,
  kDepthTechnique,
  kInputs,
};

// Their names.
constexpr title::Text kNames[] = {
    {0x8202DF0C}, {0x8202DEE0}, {0x8202DED4}, {0x8202DEC4}, {0},          {0x8202DEBC},
    {0x8202DEB0}, {0x8202DEA0}, {0x8202DE90}, {0x8202D158}, {0x8202D16C}, {0x8202D180},
    {0x8202DE7C}, {0x8202D1A8}, {0x8202DE68}, {0x8202DE4C}, {0x8202D108}, {0x8202D128},
    {0x8202D134}, {0x8202D140}, {0x8202D14C}, {0x8202DE40}, {0x8202DE2C}, {0x8202DE1C},
    {0x8202DE0C}, {0x8202DDF8}, {0x8202DDE8}, {0x8202DCD4}, {0x8202DDD4}, {0x8202DDC0},
    {0x8202DDAC}, {0x8202DD98}, {0x8202DD84}, {0x8202DD70}, {0x8202DD5C}, {0x8202DD4C},
    {0x8202DEFC}, {0x8202DD3C}, {0x8202DD2C}, {0x8202DD1C}, {0x8202DD0C}, {0x8202DD00},
    {0x8202DCF4}, {0x8202DCDC}, {0x8202DCC8},
};
static_assert(std::size(kNames) == kInputs &&
              kInputs == std::extent_v<decltype(RenderResource::handles)>);

// Gives values to the inputs that the effect has.
class Inputs {
 public:
  explicit Inputs(RenderResource* resource)
      : effect_(resource->effect), handles_(resource->handles) {}

  bool Has(uint32_t input) const { return handles_[input] != 0u; }
  template <class T>
  void Set(uint32_t input, const T* values, uint32_t count = 1) const {
    if (const uint32_t handle = handles_[input])
      effect_->SetValue(handle, reinterpret_cast<const Be<uint32_t>*>(values), count * sizeof(T));
  }
  void Set(uint32_t input, float value) const {
    const Be<float> stored = value;
    Set(input, &stored);
  }
  void Set(uint32_t input, const Matrix& matrix) const {
    if (const uint32_t handle = handles_[input])
      effect_->SetMatrix(handle, reinterpret_cast<const Be<uint32_t>*>(&matrix));
  }
  void Set(uint32_t input, const console::TextureHeader* texture) const {
    effect_->SetTexture(handles_[input], texture);
  }

 private:
  console::Effect* const effect_;
  const Be<uint32_t>* const handles_;
};

void SetScene(const Inputs& inputs) {
  inputs.Set(kLightVectors, kLightPositions.get(), kLightSlots);
  inputs.Set(kLightColours1, kLightAmbients.get(), kLightSlots);
  inputs.Set(kLightColours2, kLightDiffuses.get(), kLightSlots);
  inputs.Set(kLightColours3, kLightSpeculars.get(), kLightSlots);
  inputs.Set(kLightFactors, kLightAttenuations.get(), kLightSlots);
  inputs.Set(kSeconds, *kTime);

  MatrixStacks* const stacks = GetFrameMatrixStacks();
  if (inputs.Has(kModelViewProjection)) inputs.Set(kModelViewProjection, stacks->GetCombined());
  const Camera* const camera = GetDrawCamera();
  if (!camera) return;
  const Matrix& model_view = *stacks->ModelViewTop();
  if (inputs.Has(kObjectWorld)) inputs.Set(kObjectWorld, model_view * camera->world);
  inputs.Set(kModelView, model_view);
  inputs.Set(kProjection, *stacks->ProjectionTop());
  inputs.Set(kCameraWorld, camera->world);
  inputs.Set(kCameraView, camera->view);
  inputs.Set(kCameraPosition, &camera->world.position());
}

Vector4 Multiplied(const Vector4& vector, const Colour& factor) {
  const Float4 a = vector, b = factor;
  return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w};
}

void SetMaterial(const Inputs& inputs, const RenderResource& resource, const Material& material) {
  const Vector4 colour = Multiplied(material.vectors[0], resource.colour_factor);
  const Vector4 second = Multiplied(material.vectors[1], resource.vector_factor);
  inputs.Set(kVectors, &colour);
  inputs.Set(kVectors + 1, &second);
  inputs.Set(kVectors + 2, &material.vectors[2]);
  inputs.Set(kVectors + 3, &material.vectors[3]);
  for (uint32_t i = 0; i < 3; ++i) inputs.Set(kScalars + i, &material.scalars[i]);

  inputs.Set(kDrawVectorA, &material.vector_a);
  inputs.Set(kDrawVectorB, &material.vector_b);
  inputs.Set(kDrawScalarA, &material.scalar_a);
  inputs.Set(kDrawPoints, &material.path.a);
  inputs.Set(kDrawPoints + 1, &material.path.b);
  inputs.Set(kDrawPoints + 2, &material.path.c);
  inputs.Set(kDrawPoints + 3, &material.path.d);
  inputs.Set(kDrawScalarB, &material.scalar_b);
  const Be<uint32_t> flag = resource.effect_flag;
  inputs.Set(kDrawFlag, &flag);
  inputs.Set(kSharedScalar, *kGlobalScalar);

  for (uint32_t stage = 0; stage < 3; ++stage) {
    const uint32_t offset = kStages + 2 * stage, scale = offset + 1;
    if (!inputs.Has(offset) || !inputs.Has(scale)) continue;
    inputs.Set(offset, &material.offsets[stage]);
    inputs.Set(scale, &material.scales[stage]);
  }
}

void SetNoMaterial(const Inputs& inputs) {
  constexpr Colour kBlack{0, 0, 0, 1};
  inputs.Set(kVectors, &kWhite);
  for (uint32_t i = 1; i < 4; ++i) inputs.Set(kVectors + i, &kBlack);
  inputs.Set(kScalars, Material::kFirstScalar);
  inputs.Set(kScalars + 1, Material::kSecondScalar);
  inputs.Set(kScalars + 2, 1);
}

void SetTextures(const Inputs& inputs, const RenderResource& resource, Material* material) {
  for (uint32_t stage = 0; stage < RenderResource::kStages; ++stage) {
    if (!inputs.Has(kTextures + stage)) continue;
    RefPtr<Texture> texture = resource.textures[stage];
    if (!texture && material) texture = material->GetTexture(stage);
    inputs.Set(kTextures + stage, texture ? texture->GetTexture() : nullptr);
  }
}

void SetCulling(Material::Cull cull) {
  constexpr uint32_t kStates[] = {0, 2, 6};
  if (const auto index = static_cast<uint32_t>(cull); index < std::size(kStates))
    DeviceSetRenderState(console::kCullState, kStates[index]);
}

void RenderResourceReleaseEffect(RenderResource* resource) {
  if (resource->effect) resource->effect->Release();
  resource->effect = nullptr;
}

void RenderResourceBindParameters(RenderResource* resource) {
  for (uint32_t input = 0; input < kInputs; ++input) {
    if (input == kUnused) continue;
    resource->handles[input] = input == kNormalTechnique || input == kDepthTechnique
                                   ? resource->effect->GetTechniqueByName(kNames[input])
                                   : resource->effect->GetParameterByName(0, kNames[input]);
  }
}

void RenderResourceLoad(RenderResource* resource) {
  resource->CompleteUnload();
  if (!GetWrapperDevice()) return;
  const char* const name = resource->name();
  resource->draws_late = StrStrNoCase(name, kLateMarker) != nullptr;
  const char* const extension = std::strrchr(name, '.');
  if (!extension || console::CompareNoCase(extension, kEffectExtension)) {
    guest::LogError("%s doesn't have the name of an effect file", name);
    return;
  }
  const FileContent text(name);
  if (text.data() && console::CreateEffectFromMemory(name, text.data(), text.size(),
                                                     &resource->effect, nullptr) == 0)
    RenderResourceBindParameters(resource);
}

}  // namespace

RenderResource::~RenderResource() { RenderResourceReleaseEffect(this); }

uint32_t RenderResource::FindParameter(const char* name) const {
  return effect ? effect->GetParameterByName(0, name) : 0;
}

void RenderResource::SetValue(uint32_t handle, const void* value, uint32_t size) {
  if (effect && handle) effect->SetValue(handle, static_cast<const Be<uint32_t>*>(value), size);
}

void RenderResource::SetStageTexture(uint32_t stage, RefPtr<Texture> texture) {
  textures[stage] = std::move(texture);
}

bool RenderResource::DrawsLate() const { return draws_late; }

void SetEffectTime(float seconds) { *kTime = seconds; }
void SetEffectGlobalScalar(float value) { *kGlobalScalar = value; }

void RenderResource::Apply(Material* material) {
  if (effect) {
    const Inputs inputs(this);
    SetScene(inputs);
    if (material)
      SetMaterial(inputs, *this, *material);
    else
      SetNoMaterial(inputs);
    SetTextures(inputs, *this, material);
  }
  if (material) SetCulling(material->cull);
}

void RenderResource::SetColour(const Colour& colour) {
  SetValue(handles[kVectors], &colour, sizeof colour);
}

GUEST_ALIAS(0x82201FA8, RenderResourceCtor, guest::Construct<RenderResource>);
GUEST_ALIAS(0x82202170, RenderResourceDestroy, guest::Destruct<RenderResource>);
GUEST_ALIAS(0x82202E48, RenderResourceDelete, guest::Delete<RenderResource>);
GUEST_ALIAS(0x82202160, RenderResourceDeleteThunk, DeleteByName);
GUEST_ALIAS(0x821B8220, LoadRenderResourceByName, GetOrLoadResource<RenderResource>);
GUEST_ALIAS(0x821D21D8, FindServiceType3, FindResource<RenderResource>);
GUEST_ALIAS(0x82202150, RenderResourceGetClassRecord, GetClassRecord<0x826A24D4>);
GUEST_FUNCTION(0x82201518, RenderResourceReleaseEffect);
GUEST_FUNCTION(0x82201D90, RenderResourceLoad);
GUEST_FUNCTION(0x82201570, RenderResourceBindParameters);
GUEST_ALIAS(0x82201D00, RenderResourceFindParameter, RenderResource::FindParameter);
GUEST_ALIAS(0x82201D38, RenderResourceSetValue, RenderResource::SetValue);
GUEST_ALIAS(0x82201C68, RenderResourceSetColor, RenderResource::SetColour);
GUEST_ALIAS(0x82201CA8, RenderResourceSetVectorA, SetField<&RenderResource::colour_factor>);
GUEST_ALIAS(0x82201CD0, RenderResourceSetVectorB, SetField<&RenderResource::vector_factor>);
GUEST_ALIAS(0x82201CF8, RenderResourceGetSortKey, RenderResource::DrawsLate);
GUEST_ALIAS(0x82202DB8, RenderResourceSetStageTexture, RenderResource::SetStageTexture);
GUEST_ALIAS(0x82202280, RenderResourceApply, RenderResource::Apply);
GUEST_FUNCTION(0x82201D68, SetEffectTime);
GUEST_FUNCTION(0x82201D78, SetEffectGlobalScalar);
GUEST_TABLE(RenderResource, 0x8202DF78, {kGetClassRecord, Fn<GetClassRecord<0x826A24D4>>},
            {kGetKind, Fn<GetKindOf<RenderResource>>},
            {kCompleteUnload, Fn<RenderResourceReleaseEffect>},
            {kCompleteLoad, Fn<RenderResourceLoad>});

}  // namespace tavrin
