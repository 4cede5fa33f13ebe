#pragma once

#include "game/core/bounding_box.h"

// Random numbers from the console's generator, of which each thread has its own sequence.
namespace tavrin {

// From 0 up to, but not including, 1.
float RandomFloat();
// From -1 up to 1.
float RandomSigned();

// These move a place to a random point around it: in a disc, in a box, or in a rounded body as
// large as the box, whose height grows from the middle to the rim.
void RandomOffsetInDisc(float radius, guest::Be<float>* x, guest::Be<float>* y);
void AddRandomPointInBox(const BoundingBox& box, guest::Be<float>* x, guest::Be<float>* y,
                         guest::Be<float>* z);
void AddRandomRoundOffset(const BoundingBox& box, guest::Be<float>* x, guest::Be<float>* y,
                          guest::Be<float>* z);

// A direction of length 1, without depth if it is to be flat. Diagonal ones come up more often.
Vector3 RandomDirection(bool flat);
// One of a cone around an axis, whose opening is in degrees.
Float3 RandomDirectionInCone(Float3 axis, float angle);

}  // namespace tavrin
