#include <cmath>

#include "game/core/matrix.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/frontend/screen_base.h"
#include "game/input/pad_state.h"
#include "game/render/camera.h"
#include "game/render/context_names.h"
#include "game/render/render_context.h"
#include "game/scene/resource_node.h"

// A camera that the sticks fly through the scene, for developers. The left stick leads a point that
// drags another one on a leash; the camera looks at that one.
namespace tavrin {
namespace {

constexpr title::Text kMarkerModel{0x820203D8};
constexpr float kLeash = 0.1f, kTriggerThreshold = 0.1f, kPanRate = 0.1f;
constexpr title::Float kRiseRate{0x8201FF00}, kLeadRate{0x8201FF08}, kLiftRate{0x82009060};
constexpr title::Float kOrbit{0x8201FF04}, kMarkerScale{0x82008B30};
constexpr Float3 kAxisX{1, 0, 0}, kAxisY{0, 1, 0}, kAxisZ{0, 0, 1};  // z is up here

Float3 Normalized(Float3 v) {
  const float length = Length(v);
  return length > 0 ? v * (1 / length) : Float3{};
}

Vector3 LeastAlignedAxis(const Vector3& v) {
  const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
  if (y <= x && y <= z) return kAxisY;
  return x <= y && x <= z ? kAxisX : kAxisZ;
}

// Where two circles meet. False when they don't.
bool IntersectCircles2D(float x1, float y1, float r1, float x2, float y2, float r2, Be<float>* ax,
                        Be<float>* ay, Be<float>* bx, Be<float>* by) {
  const float dx = x2 - x1, dy = y2 - y1, distance = std::sqrt(MulAdd(dx, dx, dy * dy));
  if (!(distance > 0) || distance > r1 + r2 || std::abs(r1 - r2) > distance) return false;
  const float chord = (distance * distance + r1 * r1 - r2 * r2) / (2 * distance);
  const float half = std::sqrt(std::max(0.0f, r1 * r1 - chord * chord));
  const float x = x1 + dx * chord / distance, y = y1 + dy * chord / distance;
  const float side_x = half * dy / distance, side_y = half * dx / distance;
  *ax = x - side_x;
  *ay = y + side_y;
  *bx = x + side_x;
  *by = y - side_y;
  return true;
}

// Moves the lead around the focus in the plane of two of the axes, to the side of the move.
bool Orbit(ScreenBase* screen, Float3 move, Float3 to_focus, Float3 across,
           Be<float> Vector3::*second) {
  Vector3& lead = screen->lead;
  const Vector3& focus = screen->focus;
  Float3 side = Normalized(Cross(across, to_focus));
  if (Dot(side, move) < 0) side = side * -1.0f;
  Vector2 a, b;
  if (!IntersectCircles2D(lead.x, lead.*second, Length(move), focus.x, focus.*second,
                          screen->leash_length * kOrbit, &a.x, &a.y, &b.x, &b.y))
    return false;
  Vector3 place;
  place.x = a.x;
  place.*second = +a.y;
  const bool takes_a = !(Dot(place - Float3(lead), side) < 0);
  lead.x = takes_a ? a.x : b.x;
  lead.*second = takes_a ? +a.y : +b.y;
  return true;
}

void MoveLead(ScreenBase* screen, Float3 move) {
  const Float3 lead = Float3(screen->lead) + move, to_focus = Float3(screen->focus) - lead;
  const float distance = Length(to_focus), leash = screen->leash_length;
  if (distance > leash) {
    screen->lead = lead;
    screen->focus = lead + to_focus * (leash / distance);
  } else if (distance < leash) {
    Orbit(screen, move, to_focus, kAxisZ, &Vector3::y) ||
        Orbit(screen, move, to_focus, kAxisY, &Vector3::z);
  }
}

// The marker stands at the focus and points at the lead.
void PlaceMarker(ScreenBase* screen) {
  if (!screen->focus_marker) return;
  const Float3 forward = Normalized(Float3(screen->lead) - screen->focus);
  const Float3 side = Normalized(Cross(forward, LeastAlignedAxis(forward))),
               up = Cross(forward, side);
  Matrix place = kIdentity;
  place.row(0) = side * kMarkerScale;
  place.row(1) = up * kMarkerScale;
  place.row(2) = forward * kMarkerScale;
  place.position() = screen->focus;
  screen->focus_marker->SetLocal(place);
}

void MakeMarker(ScreenBase* screen) {
  screen->focus_marker = new ResourceNode;
  if (!screen->focus_marker) return;
  screen->focus_marker->SetResourceByName(kMarkerModel);
  screen->focus_marker->visible = false;
  ShowInContext(kWorldContext, screen->focus_marker.get());
}

}  // namespace

void SetUpScreenCamera(ScreenBase* screen) {
  if (!screen->camera) screen->camera = FindResource<Camera>(kSceneCamera);
  screen->leash_length = kLeash;
  screen->lead = {0, kLeash, 0};
  screen->focus = {};
  if (!screen->focus_marker) MakeMarker(screen);
  screen->camera_follow.SetCamera(kSceneCamera);
  screen->needs_player = GetOrCreateTuningValue(kNeedsPlayer);
}

void ScreenBase::UpdateStickCamera() {
  Camera* const camera = this->camera.get();
  if (!camera) return;
  const PadState* const pad = GetActivePadState();
  const Float2 left = GetStickDirection(pad->left_stick),
               right = GetStickDirection(pad->right_stick);
  const float lift = pad->left_trigger - pad->right_trigger;
  if (focus_marker)
    focus_marker->visible = left != Float2{} || right != Float2{} ||
                            pad->left_trigger > kTriggerThreshold ||
                            pad->right_trigger > kTriggerThreshold;

  const Float3 x = camera->world.row(0), y = camera->world.row(1), z = camera->world.row(2);
  Float3 move = x * (left.x * kLeadRate) + (y - z) * (left.y * kLeadRate);
  move.z = lift * kLiftRate;
  MoveLead(this, move);
  PlaceMarker(this);

  Float3 place = Float3(camera->world.position()) + x * (right.x * kPanRate);
  place.z += lift * kLiftRate - right.y * kRiseRate;
  camera->SetPosition(place);
  if (pad->buttons & kPadLeftShoulder) camera->MoveAlongView(kPanRate);
  if (pad->buttons & kPadRightShoulder) camera->MoveAlongView(kRiseRate);
  camera_follow.SetTarget(focus);
  camera_follow.Update();
}

GUEST_FUNCTION(0x821A1388, SetUpScreenCamera);
GUEST_ALIAS(0x8219EA10, UpdateStickCamera, ScreenBase::UpdateStickCamera);
GUEST_FUNCTION(0x8219E360, IntersectCircles2D);
GUEST_FUNCTION(0x8219E528, LeastAlignedAxis);

}  // namespace tavrin
