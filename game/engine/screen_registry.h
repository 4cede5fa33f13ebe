#pragma once

#include "game/engine/named_object_base.h"

namespace tavrin {

using NamedObjectFactory = RefPtr<NamedObject>();

// Classes that are made by name: screens, services and some resources. Filled at start-up, only
// read afterwards. Letter case matters.
void RegisterNamedObject(const char* class_name, FunctionPtr<NamedObjectFactory> factory);
bool IsClassRegistered(const char* class_name);
// A new object of the class; empty when it is unknown, or can't be made now.
RefPtr<NamedObject> CreateObjectByClassName(const char* class_name);
// The same, named after its class.
RefPtr<NamedObject> CreateNamedObjectByClassName(const char* class_name);

// The factory of a class that needs no more than `new`:
//   RegisterNamedObject("ClockScreen", Fn<Create<ClockScreen>>);
template <class T>
RefPtr<NamedObject> Create() {
  return new T;
}

}  // namespace tavrin
