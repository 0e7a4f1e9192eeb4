// The game's vectors and matrices as records hold them. What computes with them: vector.h, matrix.h, quaternion.h.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct Vec3 {
    Real x, y, z;
};
static_assert(sizeof(Vec3) == 12);

struct Vec4 {
    Real x, y, z, w;
};
static_assert(sizeof(Vec4) == 16);

struct IVec4 {
    i32 x, y, z, w;
};
static_assert(sizeof(IVec4) == 16);

// Rows 0 to 2 are the X, Y and Z axes, row 3 the translation. Vectors are rows multiplied from the left.
struct Mtx {
    Vec4 row[4];
};
static_assert(sizeof(Mtx) == 64);

struct Quat {
    Real x, y, z, w;
};
static_assert(sizeof(Quat) == 16);
