#include "game/engine/named_object_base.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace tavrin {
namespace {

std::string seen;

struct Service : Extends<Service, NamedObjectBase> {
  ~Service() { seen += std::string("-") + name(); }
};
void ServiceStart(Service* service) {
  seen += std::string("+") + service->name();
  if (service->name() == std::string("bad")) throw std::runtime_error("out of cards");
}
void ServiceUpdate(Service* service, uint32_t frame) {
  seen += service->name() + std::to_string(frame);
  if (service->name() == std::string("bad")) throw std::runtime_error("out of cards");
}
GUEST_TABLE(Service, 0, {kStart, Fn<ServiceStart>}, {kUpdate, Fn<ServiceUpdate>});

struct NamedObjects : testing::Test {
  NamedObjects() { seen.clear(); }
  static RefPtr<Service> Make(const char* name) {
    RefPtr<Service> service = new Service;
    service->SetName(name);
    return service;
  }
  static std::string Take() { return std::exchange(seen, ""); }
};

TEST_F(NamedObjects, ChildrenGoFirst) {
  RefPtr<Service> parent = Make("P"), child = Make("C");
  parent->children.push_back(child.get());
  StartObjectTree(parent.get());
  EXPECT_EQ(Take(), "+c+p");
  EXPECT_TRUE(child->started);
  UpdateObjectTree(parent.get(), 7);
  EXPECT_EQ(Take(), "c7p7");
  parent.Reset();
  for (int i = 0; i < 3; ++i) DestroyPendingObjects();
  EXPECT_EQ(Take(), "-p") << "children aren't owned";
}

TEST_F(NamedObjects, AnIntervalLeavesFramesOut) {
  RefPtr<Service> service = Make("s");
  service->interval = 3u;
  for (uint32_t frame = 10; frame < 17; ++frame) UpdateObjectTree(service.get(), frame);
  EXPECT_EQ(Take(), "s10s13s16");
  EXPECT_EQ(service->passes, 7u);
  for (uint32_t frame : {2, 3}) UpdateObjectTree(service.get(), frame);  // counted anew
  EXPECT_EQ(Take(), "s3");
}

TEST_F(NamedObjects, AnExceptionEndsOnlyItsObject) {
  RefPtr<Service> parent = Make("p"), bad = Make("bad"), good = Make("good");
  for (Service* child : {bad.get(), good.get()}) parent->children.push_back(child);
  StartObjectTree(parent.get());
  EXPECT_EQ(Take(), "+bad+good+p");
  UpdateObjectTree(parent.get(), 1);
  EXPECT_EQ(Take(), "bad1good1p1");
}

TEST_F(NamedObjects, DieThroughTheirNameToo) {
  auto* const service = new Service;
  service->SetName("s");
  ObjectName* const name = service;
  guest::CallSlot(name->name_table, ObjectName::kDelete, name, 1u);
  EXPECT_EQ(Take(), "-s");
}

}  // namespace
}  // namespace tavrin
