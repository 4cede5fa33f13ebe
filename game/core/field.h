#pragma once

#include "game/core/ref_counted_object.h"

// Functions of the title that only read or set a field, for the function table; game code uses the
// field:
//   GUEST_ALIAS(0x821FD978, RenderContextSetPriority, SetField<&RenderContext::priority>);
namespace tavrin {

// How a field is passed: vectors, matrices and the like by their address.
template <class T>
struct FieldAccess {
  using Argument = const T*;
  static const T& Read(Argument argument) { return *argument; }
  static const T* Get(const T& field) { return &field; }
};
template <class T>
struct FieldAccess<Be<T>> {
  using Argument = T;
  static T Read(Argument argument) { return argument; }
  static T Get(Be<T> field) { return field; }
};
template <class T>
struct FieldAccess<Atomic<T>> {
  using Argument = T;
  static T Read(Argument argument) { return argument; }
  static T Get(const Atomic<T>& field) { return field; }
};
template <class T>
struct FieldAccess<RefPtr<T>> {
  using Argument = T*;
  static T* Read(Argument argument) { return argument; }
  static RefPtr<T> Get(const RefPtr<T>& field) { return field; }
};
template <class T>
struct FieldAccess<guest::Ptr<T>> {
  using Argument = T*;
  static T* Read(Argument argument) { return argument; }
  static T* Get(guest::Ptr<T> field) { return field; }
};

template <auto kField>
struct FieldOf;
template <class C, class T, T C::*kField>
struct FieldOf<kField> {
  using Class = C;
  using Access = FieldAccess<T>;
};

template <auto kField, class Field = FieldOf<kField>>
void SetField(typename Field::Class* object, typename Field::Access::Argument value) {
  object->*kField = Field::Access::Read(value);
}
template <auto kField, class Field = FieldOf<kField>>
auto GetField(const typename Field::Class* object) {
  return Field::Access::Get(object->*kField);
}

}  // namespace tavrin
