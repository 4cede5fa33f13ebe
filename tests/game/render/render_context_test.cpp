#include "game/render/render_context.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "game/engine/resource_cache.h"
#include "game/render/camera.h"
#include "game/render/frame.h"
#include "game/render/gfx.h"
#include "game/render/render_resource.h"
#include "game/render/render_target_set.h"

namespace tavrin {
namespace {

MeshPart* const kPart = static_cast<MeshPart*>(guest::ToHost(guest::kHeap.start));

std::string drawn;

// Records one draw. All share one part, of which only the address matters.
struct Thing : Extends<Thing, Drawable> {
  explicit Thing(char name) : name(name) {}

  Be<char> name;
  Be<int32_t> layer;
  RefPtr<RenderResource> effect = new RenderResource;
  RefPtr<Thing> next;  // shown when this one is drawn first
};
bool DrawThing(Thing* thing) {
  drawn += thing->name;
  GfxPushMatrix(MatrixStack::kModelView);
  GfxMultMatrix(MatrixStack::kModelView, thing->local);
  GfxSubmitToCurrent(thing, kPart, 0, thing->effect.get(), nullptr, thing->layer, false);
  GfxPopMatrix(MatrixStack::kModelView);
  if (thing->next) GetCurrentRenderContext()->AddDrawable(thing->next.get());
  thing->next = nullptr;
  return thing->active;
}
GUEST_TABLE(Thing, 0, {kDraw, Fn<DrawThing>});

struct Contexts : testing::Test {
  Contexts() { drawn.clear(); }

  static RefPtr<RenderContext> Make(uint32_t priority = 100) {
    RefPtr<RenderContext> context = new RenderContext;
    context->SetTarget(new RenderTargetSet(64, 64, 0));
    context->priority = priority;
    RegisterRenderContext(context.get());
    return context;
  }
  static RefPtr<Thing> Show(RenderContext* context, char name) {
    RefPtr<Thing> thing = new Thing(name);
    context->AddDrawable(thing.get());
    return thing;
  }
  // Names of the things in the order in which their draws come.
  static std::string Order(const RenderContext* context) {
    std::string order;
    for (const DrawRecord* record : context->records[GetWriteBufferIndex()])
      order += static_cast<Thing*>(record->owner.Lock().get())->name;
    return order;
  }
  // The draws of a frame.
  static std::string Frame() {
    drawn.clear();
    GfxBeginFrame();
    return drawn;
  }
};

TEST_F(Contexts, AreBuiltInTheOrderOfTheirPriorities) {
  const auto last = Make(~0u), first_of_two = Make(), second_of_two = Make(), first = Make(50);
  const auto d = Show(last.get(), 'd'), b = Show(first_of_two.get(), 'b');
  const auto c = Show(second_of_two.get(), 'c'), a = Show(first.get(), 'a');
  EXPECT_EQ(Frame(), "abcd");
  first_of_two->enabled = false;
  first->priority = 200u;  // counts when another is registered
  EXPECT_EQ(Frame(), "acd");
  EXPECT_EQ(Order(first_of_two.get()), "") << "its old draws aren't there when it comes back";
  auto new_one = Make(150);
  const auto e = Show(new_one.get(), 'e');
  EXPECT_EQ(Frame(), "cead");
  new_one = nullptr;  // nobody has it any more
  first_of_two->enabled = true;
  EXPECT_EQ(Frame(), "bcad");
}

TEST_F(Contexts, DropWhatHasDiedOrIsDone) {
  const auto context = Make();
  std::vector<RefPtr<Thing>> things;
  for (const char name : {'a', 'b', 'c', 'd', 'e'}) things.push_back(Show(context.get(), name));
  const auto frame = [] {
    std::string names = Frame();
    std::ranges::sort(names);  // they come in the order of their addresses
    return names;
  };
  context->AddDrawable(things[1].get());  // once more
  EXPECT_EQ(frame(), "abcde");
  things[0] = nullptr;
  things[2]->active = false;
  EXPECT_EQ(frame(), "bcde");
  EXPECT_EQ(context->drawables.size(), 3u);
  EXPECT_EQ(frame(), "bde");
  context->AddDrawable(things[2].get());
  EXPECT_EQ(frame(), "bcde");
  context->ClearDrawables();
  EXPECT_EQ(frame(), "");
}

TEST_F(Contexts, ShowWhatIsAddedWhileTheyAreBuilt) {
  const auto context = Make();
  std::vector<RefPtr<Thing>> things;
  for (char name = 'a'; name <= 'f'; ++name) things.push_back(new Thing(name));
  std::ranges::sort(things, std::greater(), [](const auto& thing) { return thing.get(); });
  for (int i = 0; i < 5; ++i) things[i]->next = things[i + 1];  // each moves the others up
  context->AddDrawable(things[0].get());
  for (int i = 0; i < 6; ++i) Frame();
  std::ranges::sort(drawn);
  EXPECT_EQ(drawn, "abcdef");
}

TEST_F(Contexts, SortDraws) {
  const auto context = Make();
  context->SetCamera(new Camera);
  const RefPtr<RenderResource> late = new RenderResource, one = new RenderResource;
  late->draws_late = true;
  std::vector<RefPtr<Thing>> things;
  const auto add = [&](char name, int32_t layer, RenderResource* effect, float z) {
    const auto thing = things.emplace_back(Show(context.get(), name));
    thing->layer = layer;
    thing->effect = effect;
    thing->local.Translate({0, 0, z});
  };
  add('f', 1, one.get(), 0);
  add('e', 0, late.get(), 0);
  add('d', 0, one.get(), -5);
  add('c', 0, one.get(), 4);
  add('b', 0, one.get(), -3);
  add('a', -1, late.get(), 9);
  GfxBeginFrame();
  EXPECT_EQ(Order(context.get()), "abcdef");
  constexpr guest::Address kDrawRecordCompare = 0x821FDC28;  // as the title's sorting calls it
  const Ptr<DrawRecord>* const first = context->records[GetWriteBufferIndex()].begin();
  EXPECT_EQ(guest::Call<int32_t>(kDrawRecordCompare, first, first + 1), -1);
  EXPECT_EQ(guest::Call<int32_t>(kDrawRecordCompare, first + 1, first), 1);
  EXPECT_EQ(guest::Call<int32_t>(kDrawRecordCompare, first, first), 0);
}

TEST_F(Contexts, GiveDrawsTheValuesOfTheirMoment) {
  const auto context = Make();
  const RefPtr<RenderResource> effect = new RenderResource;
  const auto submit = [&] {
    context->SubmitDrawRecord(context.get(), kPart, 0, effect.get(), nullptr, 0, false);
    return context->records[GetWriteBufferIndex()].back().get();
  };
  const DrawRecord* const before = submit();
  context->depth_write = false;
  context->blend = BlendMode::kAdd;
  const Vector4 a(1, 2, 3, 4), b(5, 6, 7, 8);
  context->SetEffectValues(a, b, 9);
  context->SetDrawCallback(nullptr, DrawRecord::Callback(4), 5);  // needs an argument
  context->matrices.Translate(MatrixStack::kModelView, 1, 2, 3);
  const DrawRecord* const after = submit();
  EXPECT_TRUE(before->depth_write);
  EXPECT_FALSE(after->depth_write);
  EXPECT_EQ(before->blend, BlendMode::kOpaque);
  EXPECT_EQ(after->blend, BlendMode::kAdd);
  EXPECT_EQ(Float4(after->vector_b), Float4(b));
  EXPECT_EQ(after->scalar_a, 9.0f);
  EXPECT_EQ(after->callback_value, 0u);
  EXPECT_EQ(Float3(before->model_view.position()), Float3());
  EXPECT_EQ(Float3(after->model_view.position()), (Float3{1, 2, 3}));
}

}  // namespace
}  // namespace tavrin
