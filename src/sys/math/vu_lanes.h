// What the vector routines are written with: a vector whose lanes compute as the vector unit does.
#pragma once

#include "core/math/types.h"
#include "core/vu_real.h"

struct VuVec {
    VuVec(VuReal x, VuReal y, VuReal z, VuReal w) : x(x), y(y), z(z), w(w) {}
    VuVec(const Vec4 &v) : x(v.x), y(v.y), z(v.z), w(v.w) {}
    operator Vec4() const { return {x, y, z, w}; }

    VuVec withW(VuReal newW) const { return {x, y, z, newW}; }

    friend VuVec operator+(VuVec a, VuVec b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }
    friend VuVec operator-(VuVec a, VuVec b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }
    friend VuVec operator*(VuVec a, VuVec b) { return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w}; }
    friend VuVec operator*(VuVec a, VuReal s) { return {a.x * s, a.y * s, a.z * s, a.w * s}; }

    VuReal x, y, z, w;
};

// v x m. Every product with a matrix is made of these.
Vec4 mtx_apply(const Mtx &m, const Vec4 &v);

// Cut to an integer with the given number of fraction bits; what does not fit saturates.
i32 toFixed(Real value, i32 fractionBits);

// The turns that rotations multiply with. Negating the sine turns the other way round.
Mtx Mtx_RotationX(VuReal sine, VuReal cosine);
Mtx Mtx_RotationY(VuReal sine, VuReal cosine);
Mtx Mtx_RotationZ(VuReal sine, VuReal cosine);
