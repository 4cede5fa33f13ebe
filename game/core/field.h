#pragma once

#include "game/core/ref_counted_object.h"

// Functions of the title that only read or set a field, for the function table; game code uses the
// field:
//   GUEST_ALIAS(0x821FD978, RenderContextSetPriority, SetField<&RenderContext::priority>);
namespace tavrin {

template <auto kField>
struct FieldOf;
template <class C, class F, F C::*kField>
struct FieldOf<kField> {
  using Class = C;
  using Type = F;
};

// Vectors and matrices go by address.
template <class F>
struct FieldArgument {
  using Type = const F*;
  static const F& Value(const F* argument) { return *argument; }
};
template <class T>
struct FieldArgument<Be<T>> {
  using Type = T;
  static T Value(T argument) { return argument; }
};
template <class T>
struct FieldArgument<RefPtr<T>> {
  using Type = T*;
  static T* Value(T* argument) { return argument; }
};

template <auto kField, class Field = FieldOf<kField>>
void SetField(typename Field::Class* object,
              typename FieldArgument<typename Field::Type>::Type value) {
  object->*kField = FieldArgument<typename Field::Type>::Value(value);
}

template <auto kField, class Field = FieldOf<kField>>
auto GetField(const typename Field::Class* object) {
  using Type = typename Field::Type;
  if constexpr (std::is_pointer_v<typename FieldArgument<Type>::Type> &&
                requires(Type field) { field.Reset(); })
    return object->*kField;  // one more reference
  else if constexpr (std::is_pointer_v<typename FieldArgument<Type>::Type>)
    return &(object->*kField);
  else
    return FieldArgument<Type>::Value(object->*kField);
}

}  // namespace tavrin
