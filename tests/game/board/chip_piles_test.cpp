#include "game/board/chip_piles.h"

#include <gtest/gtest.h>

#include "game/render/camera.h"
#include "game/render/gfx.h"
#include "game/render/render_object.h"
#include "game/scene/resource_node.h"
#include "tests/game/render/recorded_draws.h"
#include "tests/game/scene/world.h"

namespace tavrin {
namespace {

constexpr title::Global<Be<int32_t>> kWorths{0x826A02B0};

struct Chips : testing::Test, World {
  Chips() {
    // Ten equal models, half as deep as they are wide.
    const RefPtr<RenderObject> model = new RenderObject;
    model->bounds = {{0, 0, 0}, {2, 2, 1}};
    model->SetReady(true);
    for (const auto& stack : node->stacks) stack->model = stack->model_node->model = model;
  }
  int64_t Worth() const {
    int64_t worth = 0;
    for (int i = 0; i < ChipPiles::kStacks; ++i)
      worth += int64_t{node->stacks[i]->items.size()} * kWorths[i];
    return worth;
  }
  void Show(int frames) {
    for (int i = 0; i < frames; ++i) {
      Frame(1 / 60.0);
      draws.Draw(node.get());
    }
  }
  RecordedDraws draws;
  const RefPtr<ChipPiles> node = new ChipPiles;
};

TEST_F(Chips, AreWorthTheValue) {
  for (const int32_t value :
       {0, 9, 18, 187, 188, 5000, 2802, 2801, 999'999, 1'000'000, 3, 0, 123'456, -5}) {
    node->SetValue(value);
    EXPECT_EQ(Worth(), std::max(value, 0)) << value;
    for (int i = 1; i < ChipPiles::kStacks; ++i) EXPECT_LT(node->stacks[i]->items.size(), 15u);
  }
  for (int i = 0; i < ChipPiles::kStacks; ++i) kWorths[i] = i;  // worths that no title has
  node->SetValue(1000);
  kWorths[3] = 0;
  node->SetValue(2000);
  node->SetValue(100);
}

TEST_F(Chips, FallOntoEachOtherAndLieStill) {
  Load("objects/item_land", "lifetime = -1");
  const RefPtr<Camera> camera = new Camera;
  SetActiveCamera(camera.get());
  const RefPtr<ChipPiles> later = new ChipPiles;  // finds the effect
  const auto& stack = later->stacks[9];
  stack->model = stack->model_node->model = node->stacks[9]->model;
  later->SetValue(4);
  ASSERT_EQ(stack->items.size(), 4u);
  for (int i = 0; i < 300; ++i) {
    Frame(1 / 60.0);
    draws.Draw(later.get());
  }
  for (uint32_t i = 0; i < 4; ++i)
    EXPECT_EQ(stack->items[i].position.z, 0.5f * static_cast<float>(i));
  EXPECT_EQ(context->objects.size(), 4u) << "one effect for each that landed";
  EXPECT_EQ(Float3(GfxGetModelViewTop().position()), Float3());
}

TEST_F(Chips, CloseUpWhenAPileIsGone) {
  node->SetValue(61);
  Show(1);
  EXPECT_EQ(node->places[7], 0.0f);
  EXPECT_EQ(node->places[8], 1.0f);
  EXPECT_EQ(node->places[9], 2.0f);
  node->SetValue(11);
  Show(1);
  EXPECT_EQ(node->places[8], 0.0f);
  EXPECT_EQ(node->places[9], 1.0f);
}

}  // namespace
}  // namespace tavrin
