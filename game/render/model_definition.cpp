// Models in text files: a list of materials, then the parts. Their values come in a fixed order,
// and most keys only help people who read the file:
//   material_list (1) = { material = 0 { name = "card.fx" texture_0 = "face.dds" ... } }
//   part { transform = { 1 0 0 0 ... } section = { material = 0 first_index = 0 end_index = 6 }
//          vertices (4) = { uv_sets = 1 ... } indices (6) = { 0 1 2 2 1 3 } }
#include <algorithm>
#include <cstring>

#include "console/format.h"
#include "console/text.h"
#include "game/core/number_text.h"
#include "game/core/title.h"
#include "game/data/key_value_file.h"
#include "game/render/material.h"
#include "game/render/model_file.h"

namespace tavrin {
namespace {

constexpr title::Text kMaterialList{0x8202EE68}, kMaterial{0x8202ED34};
constexpr title::Text kCullMode{0x8202ED84};
constexpr title::Text kPart{0x8202ED7C}, kPrimitiveType{0x8202ED6C}, kTransform{0x8202ED10};
constexpr title::Text kSection{0x8202ED40}, kColours{0x8202ED48};

// Keys that a material may leave out.
struct NumberedKey {
  title::Text key;
  uint32_t number;
};
constexpr NumberedKey kMoreTextures[] = {{{0x8202EDDC}, 4}, {{0x8202EDD0}, 5}};
constexpr NumberedKey kMoreScalars[] = {{{0x8202EDA4}, 1}, {{0x8202ED90}, 2}};

// Once the text has ended, the token stays empty: that shows that the file is cut off.
bool HasEnded(const Tokenizer* at) { return at->length == 0; }
void Skip(Tokenizer* at, int tokens) {
  while (tokens-- > 0) at->Next();
}
bool Is(const Tokenizer* at, const char* keyword) { return at->Is(keyword, false); }

// These move to a value, which stays the current token.
int32_t ReadInteger(Tokenizer* at) {
  at->Next();
  return console::ToInteger(at->token);
}
float ReadNumber(Tokenizer* at) {
  at->Next();
  return static_cast<float>(ReadNumberToken(at->token));
}
// How many values follow, from the token before the number on. If that is more than the rest of the
// text can hold, reading ends here.
uint32_t ReadCount(Tokenizer* at, uint32_t values_of_each) {
  at->Next();
  const int32_t count = ReadInteger(at);
  const size_t least = size_t{static_cast<uint32_t>(count)} * values_of_each;
  if (count >= 0 && strnlen(at->cursor, least) == least) return count;
  at->cursor = at->cursor + std::strlen(at->cursor);
  return 0;
}
// The text of a key, from the token before the key's separator on.
Text<256> ReadText(Tokenizer* at) {
  Skip(at, 2);
  at->ScanUntil('"');
  Text<256> text;
  at->CopyText(text.data(), text.capacity());
  at->Next();
  return text;
}

void MaterialSetName(Material* material, const char* name) { material->effect_name = name; }

void ParseMaterial(Tokenizer* at, RefPtr<Material> material) {
  if (!Is(at, kMaterial)) return;
  at->Next();
  if (!Is(at, kSeparator)) return;
  Skip(at, 3);
  console::Format(material->effect_name, kEffectPath, ReadText(at));
  for (uint32_t stage = 0; stage < 4; ++stage) {
    at->Next();
    material->SetTextureByName(stage, ReadText(at).c_str());
  }
  at->Next();
  for (const auto& [key, stage] : kMoreTextures) {
    if (!Is(at, key)) continue;
    material->SetTextureByName(stage, ReadText(at).c_str());
    at->Next();
  }
  for (uint32_t i = 0; i < 3; ++i) {
    at->Next();
    Vector4 vector{1, 1, 1, 1};
    for (Be<float>* value : {&vector.x, &vector.y, &vector.z}) *value = ReadNumber(at);
    material->SetVector(i, vector);
    at->Next();
  }
  at->Next();
  material->scalars[0] = ReadNumber(at);
  at->Next();
  for (const auto& [key, index] : kMoreScalars) {
    if (!Is(at, key)) continue;
    at->Next();
    material->scalars[index] = ReadNumber(at);
    at->Next();
  }
  if (Is(at, kCullMode)) {
    at->Next();
    material->cull = static_cast<Material::Cull>(ReadInteger(at));
    at->Next();
  }
}

void ParseMaterialList(Tokenizer* at, RefPtr<RenderObject> object) {
  object->ResizeMaterials(0);
  if (!Is(at, kMaterialList)) return;
  const uint32_t count = ReadCount(at, 1);
  Skip(at, 3);
  object->ResizeMaterials(count);
  for (uint32_t i = 0; i < count; ++i) {
    at->Next();
    ParseMaterial(at, object->GetMaterial(i));
  }
  at->Next();
}

// The numbers come column by column.
void ParseTransformMatrix(Tokenizer* at, Matrix* matrix) {
  Skip(at, 2);
  for (int i = 0; i < 16; ++i) matrix->m[i % 4][i / 4] = ReadNumber(at);
  at->Next();
}

void ParseMeshSection(Tokenizer* at, MeshSection* section) {
  Skip(at, 4);
  section->material = static_cast<uint32_t>(ReadInteger(at));
  Skip(at, 2);
  const auto first = static_cast<uint32_t>(ReadInteger(at));
  Skip(at, 2);
  section->first = first;
  section->count = static_cast<uint32_t>(ReadInteger(at)) - first;
  at->Next();
}

void ParseVertexBlock(Tokenizer* at, MeshPart* part) {
  const uint32_t count = ReadCount(at, 6);
  Skip(at, 5);
  const auto texture_sets = static_cast<uint32_t>(ReadInteger(at));
  at->Next();
  const bool has_colours = Is(at, kColours);
  if (has_colours) at->Next();

  VertexArray* const array = &part->vertices;
  const auto add = [&](VertexUsage usage, uint32_t index, VertexType type) {
    array->AddElement(usage, index, type, -1);
  };
  add(VertexUsage::kPosition, 0, VertexType::kFloat3);
  add(VertexUsage::kNormal, 0, VertexType::kFloat3);
  for (uint32_t i = 0; i < std::min(texture_sets, 2u); ++i)
    add(VertexUsage::kTexture, i, VertexType::kFloat2);
  if (texture_sets != 0) {
    add(VertexUsage::kTangent, 0, VertexType::kFloat3);
    add(VertexUsage::kBinormal, 0, VertexType::kFloat3);
  }
  if (has_colours) add(VertexUsage::kColour, 0, VertexType::kFloat);
  array->Resize(count);

  const auto take = [&] {
    const auto value = static_cast<float>(ReadNumberToken(at->token));
    at->Next();
    return value;
  };
  for (uint32_t vertex = 0; vertex < array->count; ++vertex)
    for (const VertexElement& element : array->elements) {
      auto* const values = reinterpret_cast<Be<float>*>(element.data + element.offset +
                                                        size_t{vertex} * element.stride);
      values[0] = take();
      if (element.usage == VertexUsage::kTexture) {
        values[1] = 1 - take();
        continue;
      }
      const float second = take(), third = take();
      if (element.usage == VertexUsage::kColour) continue;  // there is one brightness only
      values[1] = second;
      values[2] = third;
    }
}

void ParseIndexList(Tokenizer* at, MeshPart* part) {
  const uint32_t count = ReadCount(at, 1);
  Skip(at, 3);
  part->indices.resize(count);
  for (auto& index : part->indices) index = static_cast<uint32_t>(ReadInteger(at));
  at->Next();
}

void ParseMeshPart(Tokenizer* at, MeshPart* part) {
  if (!Is(at, kPart)) return;
  Skip(at, 2);
  if (Is(at, kPrimitiveType)) {
    at->Next();
    part->primitive = static_cast<PrimitiveType>(ReadInteger(at));
    at->Next();
  }
  // A file without a transform loses the token here.
  if (Is(at, kTransform)) ParseTransformMatrix(at, &part->transform);
  at->Next();
  while (Is(at, kSection)) {
    const uint32_t number = part->sections.size();
    part->ResizeSections(number + 1);
    if (part->sections.size() == number) return;
    ParseMeshSection(at, part->sections[number]);
    at->Next();
  }
  ParseVertexBlock(at, part);
  at->Next();
  ParseIndexList(at, part);
  at->Next();
}

void LoadDefinitionFile(const char* path, RefPtr<RenderObject> object) {
  RenderObjectLoadTextFile(object.get(), path);
}

}  // namespace

void RenderObjectLoadTextFile(RenderObject* object, const char* path) {
  const FileContent file(path);
  if (file.size() == 0) return;
  Tokenizer at;
  at.cursor = at.token = file.data();
  at.Next();
  ParseMaterialList(&at, object);
  bool is_whole = !HasEnded(&at);
  at.Next();
  object->ResizeParts(0);
  for (uint32_t i = 0; Is(&at, kPart); ++i) {
    object->ResizeParts(i + 1);
    MeshPart* const part = object->GetPart(i);
    if (!part) break;
    ParseMeshPart(&at, part);
    is_whole = !HasEnded(&at);
    at.Next();
  }
  if (is_whole && object->parts.empty()) guest::LogWarning("%s has no parts", path);
  FinishModel(object, path, is_whole);
  object->UpdateBounds();
}

GUEST_FUNCTION(0x8220D8A0, LoadDefinitionFile);
GUEST_FUNCTION(0x8220D5D0, ParseMaterialList);
GUEST_FUNCTION(0x8220CBF8, ParseMaterial);
GUEST_FUNCTION(0x8220BA68, MaterialSetName);
GUEST_FUNCTION(0x8220CA00, ParseMeshPart);
GUEST_FUNCTION(0x8220BAC8, ParseTransformMatrix);
GUEST_FUNCTION(0x8220BEE8, ParseMeshSection);
GUEST_FUNCTION(0x8220C098, ParseVertexBlock);
GUEST_FUNCTION(0x8220C890, ParseIndexList);

}  // namespace tavrin
