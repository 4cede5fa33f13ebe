#include "game/render/render_context.h"

#include <algorithm>
#include <bit>
#include <compare>
#include <mutex>

#include "game/core/field.h"
#include "game/core/vector_routines.h"
#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/material.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"

namespace tavrin {
namespace {

// Records the draws of all drawables. Drops those that have died or don't want to be drawn any
// more.
void DrawAll(RenderContext* context) {
  auto& drawables = context->drawables;
  bool dropped = false;
  for (uint32_t i = 0; i < drawables.size(); ++i) {
    ++context->visited;
    const guest::Address address = drawables[i].address;
    const RefPtr<Drawable> drawable = drawables[i].drawable.Lock();
    const bool stays = drawable && drawable->Draw();
    // It may have added others, which moves it up.
    while (i < drawables.size() && drawables[i].address != address) ++i;
    if (stays || i == drawables.size()) continue;
    drawables[i].drawable = nullptr;
    dropped = true;
  }
  if (!dropped) return;
  const auto is_dead = [](const RenderListEntry& entry) { return entry.drawable.IsNull(); };
  drawables.erase(std::remove_if(drawables.begin(), drawables.end(), is_dead), drawables.end());
}

// What decides the order of draws, most important first: layer, late effects, effect, part,
// section, material, blending, distance, and the order in which they were recorded. Draws that need
// the same settings follow one another.
struct DrawKey {
  uint64_t words[4];
  DrawRecord* record;

  DrawKey(DrawRecord* record, uint32_t index = 0) : record(record) {
    constexpr uint32_t kSign = 0x8000'0000;
    const RenderResource* const effect = record->effect.get();
    const uint32_t late = effect->DrawsLate() ? kSign : 0;
    const auto pair = [](uint32_t first, uint32_t second) {
      return uint64_t{first} << 32 | second;
    };
    words[0] = pair(record->layer ^ kSign, guest::ToGuest(effect) | late);
    words[1] = pair(record->part.address(), record->section);
    words[2] = pair(guest::ToGuest(record->material.get()),
                    static_cast<uint32_t>(BlendMode(record->blend)) ^ kSign);
    words[3] = pair(std::bit_cast<uint32_t>(float(record->distance)), index);
  }
  auto operator<=>(const DrawKey&) const = default;
};

bool DrawRecordLess(DrawRecord* a, DrawRecord* b) {
  return std::ranges::lexicographical_compare(DrawKey(a).words, DrawKey(b).words);
}
int32_t DrawRecordCompare(const Ptr<DrawRecord>* a, const Ptr<DrawRecord>* b) {
  return DrawRecordLess(*b, *a) - DrawRecordLess(*a, *b);
}

void RenderContextSortDrawRecords(RenderContext* context) {
  auto& records = context->records[GetWriteBufferIndex()];
  Vector<DrawKey> keys;
  keys.reserve(records.size());
  for (DrawRecord* record : records) keys.push_back(DrawKey(record, keys.size()));
  std::sort(keys.begin(), keys.end());
  Ptr<DrawRecord>* place = records.begin();
  for (const DrawKey& key : keys) *place++ = key.record;
}

void RenderContextBuildFrame(RenderContext* context) {
  if (!context->target) return;
  context->visited = 0u;
  if (context->camera) SetActiveCamera(context->camera.get());
  context->written_buffer = GetWriteBufferIndex();
  RecycleDrawRecords(&context->records[context->written_buffer]);
  context->recorded = 0u;
  {
    std::scoped_lock guard(context->list_lock);
    DrawAll(context);
  }
  RenderContextSortDrawRecords(context);
}

float SquaredDistance(Float3 a, Float3 b) {
  const auto [x, y, z] = a - b;
  return MulAdd(y, y, MulAdd(x, x, z * z));
}

template <class T>
void ReplaceBetweenFrames(RefPtr<T>* place, RefPtr<T> object) {
  if (*place == object) return;
  const NoFrames guard;
  std::swap(*place, object);
}

void RenderContextEnable(RenderContext* context) { context->enabled = true; }
void RenderContextDisable(RenderContext* context) { context->enabled = false; }
void RenderContextSetRenderTarget(RenderContext* context, RenderTargetSet* target) {
  context->SetTarget(target);
}
void RenderContextSetLinkedObject(RenderContext* context, Texture* texture) {
  context->SetResolveTexture(texture);
}
void RenderContextSetCamera(RenderContext* context, Camera* camera) { context->SetCamera(camera); }

}  // namespace

RenderContext::RenderContext() : target(FindResource<RenderTargetSet>(kMainTarget)) {}

RenderContext::~RenderContext() {
  for (auto& buffer : records) DeleteDrawRecords(&buffer);
}

void RenderContext::AddDrawable(Drawable* drawable) {
  if (!drawable) return;
  std::scoped_lock guard(list_lock);
  drawable->active = true;
  const guest::Address address = guest::ToGuest(drawable);
  const auto place = std::lower_bound(
      drawables.begin(), drawables.end(), address,
      [](const RenderListEntry& entry, guest::Address address) { return entry.address < address; });
  // The entry may belong to another drawable, which lay at this address and has died.
  if (place != drawables.end() && place->address == address)
    place->drawable = drawable;
  else
    drawables.insert(place, {address, drawable});
}

void ShowInContext(const char* name, Drawable* drawable) {
  if (const auto context = FindResource<RenderContext>(name)) context->AddDrawable(drawable);
}

void ShowContext(const char* name, bool shown) {
  if (const auto context = FindResource<RenderContext>(name)) context->enabled = shown;
}

void RenderContext::ClearDrawables() {
  std::scoped_lock guard(list_lock);
  drawables.clear();
}

void RenderContext::SetTarget(RefPtr<RenderTargetSet> target) {
  ReplaceBetweenFrames(&this->target, std::move(target));
}
void RenderContext::SetResolveTexture(RefPtr<Texture> texture) {
  ReplaceBetweenFrames(&resolve_texture, std::move(texture));
}
void RenderContext::SetCamera(RefPtr<Camera> camera) {
  ReplaceBetweenFrames(&this->camera, std::move(camera));
}
void RenderContext::SetTargetByName(const char* target) {
  if (const auto found = FindResource<RenderTargetSet>(target)) SetTarget(found);
}

void RenderContext::ReplaceColour(bool has_colour, const Colour& colour) {
  this->has_colour = has_colour;
  this->colour = colour;
}

void RenderContext::SetEffectValues(const Vector4& a, const Vector4& b, float scalar) {
  vector_a = a;
  vector_b = b;
  scalar_a = scalar;
}

void RenderContext::SetDrawCallback(void* argument, DrawRecord::Callback callback, uint32_t value) {
  if (!argument || !callback) return;
  callback_argument = argument;
  this->callback = callback;
  callback_value = value;
}
void RenderContext::ClearDrawCallback() {
  callback_argument = nullptr;
  callback = nullptr;
  callback_value = 0u;
}

void RenderContext::SubmitDrawRecord(RefCountedObject* owner, MeshPart* part, uint32_t section,
                                     RenderResource* effect, Material* material, int32_t layer,
                                     bool tag) {
  if (!part || !effect) return;
  DrawRecord* const record = AcquireDrawRecord();
  if (!record) return;
  record->owner = owner;
  record->part = omits_geometry ? nullptr : part;
  record->section = section;
  record->effect = effect;
  record->material = material;
  record->layer = layer;
  record->tag = tag;
  record->model_view = *matrices.ModelViewTop();

  record->depth_write = depth_write;
  record->depth_test = depth_test;
  record->half_pixel = half_pixel;
  record->has_colour = has_colour;
  record->colour = colour;
  record->blend = blend;
  record->colour_factor = colour_factor;
  record->vector_factor = vector_factor;
  record->effect_flag = effect_flag;
  record->spins = spins;
  record->vector_a = vector_a;
  record->vector_b = vector_b;
  record->scalar_a = scalar_a;
  record->path = path;
  record->scalar_b = scalar_b;
  record->callback_argument = callback_argument;
  record->callback = callback;
  record->callback_value = callback_value;

  // The record's place is relative to the camera, not to the world. The order of overlapping draws
  // has always depended on this measure, so it stays.
  const Camera* const viewer = GetActiveCamera();
  record->distance =
      viewer ? SquaredDistance(record->model_view.position(), viewer->world.position()) : 0;
  records[GetWriteBufferIndex()].push_back(record);
  ++recorded;
}

using Context = RenderContext;

GUEST_ALIAS(0x821FF508, RenderContextCtor, guest::Construct<RenderContext>);
GUEST_ALIAS(0x821FFA80, RenderContextDtor, guest::Destruct<RenderContext>);
GUEST_ALIAS(0x821FFD10, RenderContextDeletingDtor, guest::Delete<RenderContext>);
GUEST_ALIAS(0x821FF908, RenderContextDeleteFromNamePart, DeleteByName);
GUEST_ALIAS(0x821FF8F8, RenderContextGetClassRecord, GetClassRecord<0x826A2470>);
GUEST_ALIAS(0x821FDFA0, FindServiceType5, FindResource<RenderTargetSet>);
GUEST_ALIAS(0x820E32E0, FindServiceType7, FindResource<RenderContext>);
GUEST_ALIAS(0x820F8638, GetOrCreateServiceType7, GetOrCreateResource<RenderContext>);
GUEST_FUNCTION(0x821FEEA0, RenderContextBuildFrame);
GUEST_FUNCTION(0x821FDB20, DrawRecordLess);
GUEST_FUNCTION(0x821FDC28, DrawRecordCompare);
GUEST_FUNCTION(0x821FDCA0, RenderContextSortDrawRecords);
GUEST_ALIAS(0x821FE120, RenderContextSubmitDrawRecord, RenderContext::SubmitDrawRecord);
GUEST_ALIAS(0x821FFD68, RenderContextAddDrawable, RenderContext::AddDrawable);
GUEST_ALIAS(0x821FF910, RenderContextClearDrawables, RenderContext::ClearDrawables);
GUEST_ALIAS(0x821FE080, RenderContextBindNamedObject, RenderContext::SetTargetByName);
GUEST_ALIAS(0x821FD978, RenderContextSetPriority, SetField<&Context::priority>);
GUEST_ALIAS(0x821FD980, RenderContextSetWord2076, SetField<&Context::clear_colour>);
GUEST_ALIAS(0x821FD988, RenderContextSetFlag2073, SetField<&Context::clears_colour>);
GUEST_ALIAS(0x821FD990, RenderContextSetFlag2074, SetField<&Context::clears_depth>);
GUEST_FUNCTION(0x821FD998, RenderContextEnable);
GUEST_FUNCTION(0x821FD9A8, RenderContextDisable);
GUEST_ALIAS(0x821FD9B8, RenderContextSetEnabled, SetField<&Context::enabled>);
GUEST_ALIAS(0x824592A8, RenderContextIsEnabled, GetField<&Context::enabled>);
GUEST_ALIAS(0x821FD9C0, RenderContextSetStateFlagA, SetField<&Context::half_pixel>);
GUEST_ALIAS(0x821FD9C8, RenderContextSetStateFlagB, SetField<&Context::depth_write>);
GUEST_ALIAS(0x821FD9D0, RenderContextSetStateFlagC, SetField<&Context::depth_test>);
GUEST_ALIAS(0x821FD9D8, RenderContextSetFlagAndColor, RenderContext::ReplaceColour);
GUEST_ALIAS(0x821FDA08, RenderContextSetBindingFlag, SetField<&Context::effect_flag>);
GUEST_ALIAS(0x821FDA10, RenderContextSetSpin, SetField<&Context::spins>);
GUEST_ALIAS(0x821FDA18, RenderContextSetBindingVectorA, SetField<&Context::colour_factor>);
GUEST_ALIAS(0x821FDA40, RenderContextSetBindingVectorB, SetField<&Context::vector_factor>);
GUEST_ALIAS(0x821FDA68, RenderContextSetBlendMode, SetField<&Context::blend>);
GUEST_ALIAS(0x821FDA70, RenderContextSetDrawCallback, RenderContext::SetDrawCallback);
GUEST_ALIAS(0x821FDA90, RenderContextClearDrawCallback, RenderContext::ClearDrawCallback);
GUEST_ALIAS(0x821FDAA8, RenderContextSetParamVectors, RenderContext::SetEffectValues);
GUEST_ALIAS(0x821FDAF8, RenderContextSetParamArray, SetField<&Context::path>);
GUEST_ALIAS(0x821FDB08, RenderContextSetParamScalar, SetField<&Context::scalar_b>);
GUEST_ALIAS(0x821FDB10, RenderContextGetStateFlagB, GetField<&Context::depth_write>);
GUEST_ALIAS(0x821FDB18, RenderContextGetStateFlagC, GetField<&Context::depth_test>);
GUEST_FUNCTION(0x821FDF00, RenderContextSetRenderTarget);
GUEST_FUNCTION(0x821FDF08, RenderContextSetLinkedObject);
GUEST_FUNCTION(0x821FDF10, RenderContextSetCamera);
GUEST_ALIAS(0x821FDF18, RenderContextGetCamera, GetField<&Context::camera>);
GUEST_ALIAS(0x821FDF58, RenderContextGetLinkedDefault, GetField<&Context::target>);

using ListRoutines = VectorRoutines<RenderListEntry>;

GUEST_ALIAS(0x821FE068, RenderListEntryDestroy, guest::Destruct<RenderListEntry>);
GUEST_ALIAS(0x821FEA10, RenderListCopyEntries, ListRoutines::CopyRange);
GUEST_ALIAS(0x821FEA70, RenderListCopyEntriesBackward, ListRoutines::CopyBackward);
GUEST_ALIAS(0x821FEAD8, RenderListConstructCopies, ListRoutines::CopyNew);
GUEST_ALIAS(0x821FF110, RenderListInsertCopies, ListRoutines::InsertN);
GUEST_ALIAS(0x821FEE38, RenderListTidy, Vector<RenderListEntry>::Free);
GUEST_TABLE(RenderContext, 0x8202D8D0, {kGetClassRecord, Fn<GetClassRecord<0x826A2470>>},
            {kGetKind, Fn<GetKindOf<RenderContext>>}, {kBuildFrame, Fn<RenderContextBuildFrame>});

}  // namespace tavrin
