#pragma once

#include "guest/scalar.h"

namespace console {

// Rows of four, for row vectors; right-handed, with depths from 0 to 1.
using MatrixRows = guest::Be<float>[4][4];

// The field of view is the vertical one, in radians; the aspect is width by height.
void BuildFovProjectionMatrix(MatrixRows& out, float field_of_view, float aspect, float near,
                              float far);
void BuildOrthoOffCenterMatrix(MatrixRows& out, float left, float right, float bottom, float top,
                               float near, float far);
// Returns the output. A matrix that has no inverse gives infinities. The determinant may be
// null.
MatrixRows& InvertMatrix(MatrixRows& out, guest::Be<float>* determinant, const MatrixRows& matrix);

}  // namespace console
