#include "game/scene/motion_path.h"

#include <mutex>
#include <numbers>

#include "game/core/conversion.h"
#include "game/data/key_value_fields.h"
#include "game/engine/display_size.h"

namespace tavrin {
namespace {

constexpr float kDegree = std::numbers::pi_v<float> / 180;
constexpr title::Double kShortestAxis{0x8200C010};

constexpr KeyField<PathKey> kKeyFields[] = {
    {0x8202B898, Field<&PathKey::time>},
    {0x820021FC, Field<&PathKey::position>},
    {0x8202B888, Field<&PathKey::move_tangent>},
    {0x82022014, Field<&PathKey::scale>},
    {0x8202B874, Field<&PathKey::stretch_tangent>},
    {0x8202B860, Field<&PathKey::turn_axis>},
    {0x8202B84C, Field<&PathKey::turn_angle>},
    {0x8202B840, Field<&PathKey::pivot>},
};

constexpr KeyField<MotionPath> kPathFields[] = {
    {0x8202B99C, Field<&MotionPath::play_mode>},
    {0x8202B98C, Field<&MotionPath::scale_units>},
    {0x8202B980, Field<&MotionPath::keys>},
};

// Turns the file's units into those that the code works with.
void PrepareKey(PathKey& key, bool in_pixels) {
  if (in_pixels) {
    for (Vector3* each :
         {&key.position, &key.move_tangent, &key.scale, &key.stretch_tangent, &key.pivot})
      *each = Float3(*each) * kPixel;
  }
  const float length = Length(key.turn_axis);
  key.turn_axis = length < kShortestAxis ? Float3{0, 0, 1} : Float3(key.turn_axis) * (1 / length);
  key.turn_angle *= kDegree;
  key.rotation = kIdentity;
  if (key.turn_angle != 0.0f) key.rotation.Rotate(key.turn_axis, key.turn_angle);
}

void BuildMotionPathSplines(MotionPath* path) {
  path->positions = {};
  path->scales = {};
  auto& keys = path->keys;
  for (uint32_t i = 0; i < keys.size(); ++i) {
    PathKey& key = keys[i];
    path->positions.AddKey(key.position, key.move_tangent, key.time);
    path->scales.AddKey(key.scale, key.stretch_tangent, key.time);
    if (i + 1 < keys.size())
      FindTurn(key.rotation, keys[i + 1].rotation, &key.next_turn_axis, &key.next_turn_angle);
  }
  path->positions.BuildSegments();
  path->scales.BuildSegments();
  path->duration = path->positions.last_key;
}

// Things may already move along the path when it is loaded again.
void LoadMotionPath(MotionPath* path) {
  if (!path->named) return;
  std::scoped_lock guard(path->lock);
  path->keys.clear();
  KeyValueFile file(path->name());
  ReadAllFields(&file, path);
  for (PathKey& key : path->keys) PrepareKey(key, path->scale_units);
  BuildMotionPathSplines(path);
}

// The time within the path, for one that repeats.
float Wrap(const MotionPath* path, float time) {
  const float duration = path->duration;
  const bool back = path->play_mode == MotionPath::kBackAndForth;
  if (!(duration > 0) || !(back || path->play_mode == MotionPath::kLoop)) return time;
  const int32_t turns = ToInt(time / duration);
  const float rest = time - static_cast<float>(turns) * duration;
  return back && turns & 1 ? duration - rest : rest;
}

}  // namespace

bool PathKey::ReadFields(KeyValueFile* file) { return tavrin::ReadFields(file, this, kKeyFields); }
Matrix PathKey::ToMatrix() const {
  Matrix matrix = kIdentity;
  matrix.Translate(position);
  matrix.Translate(pivot);
  matrix = rotation * matrix;
  matrix.Translate(Float3(pivot) * -1);
  matrix.Scale(scale);
  return matrix;
}
bool MotionPath::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kPathFields);
}

MotionPath::MotionPath() : easing{-2, 3, 0, 0, 0} { MeasureScalarCubic(&easing, 100); }

void MotionPath::Eval(PathKey* key, float time) {
  std::scoped_lock guard(lock);
  time = Wrap(this, time);
  Be<float> place;
  const uint32_t index = positions.FindSegment(time, &place);
  if (!positions.segments.empty()) {
    key->position = positions.Eval(time);
    key->scale = scales.Eval(time);
  }
  if (index < keys.size()) {
    const PathKey& from = keys[index];
    const float part = EvalCubic(easing, place);
    key->rotation = from.rotation;
    key->rotation.Rotate(from.next_turn_axis, from.next_turn_angle * part);
    key->pivot = from.pivot;
    if (index + 1 < keys.size())
      key->pivot = Float3(from.pivot) + (keys[index + 1].pivot - from.pivot) * part;
  }
  if (scale_units) key->position = Float3(key->position) + Float3(key->scale) * 0.5f;
}

GUEST_FUNCTION(0x821ED578, LoadMotionPath);
GUEST_ALIAS(0x821ED470, ReadMotionPathFields, ReadAllFields<MotionPath>);
GUEST_ALIAS(0x821ECFB0, ReadPathKeyList, ReadValue<Vector<PathKey>>);
GUEST_ALIAS(0x821EC1C0, ReadPathKeyBlock, ReadValue<PathKey>);
GUEST_ALIAS(0x821EC058, ReadPathKeyFields, PathKey::ReadFields);
GUEST_FUNCTION(0x821ED180, BuildMotionPathSplines);
GUEST_ALIAS(0x821EC690, EvaluatePathTransform, MotionPath::Eval);
GUEST_TABLE(MotionPath, 0x82025DD0, {kGetKind, Fn<GetKindOf<MotionPath>>},
            {kCompleteLoad, Fn<LoadMotionPath>});

}  // namespace tavrin
