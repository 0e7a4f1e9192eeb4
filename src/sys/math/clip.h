// Polygons that reach past the view are cut against planes, one at a time, before they are drawn.
//
// A plane is (a, b, c, d); a point lies inside where a*x + b*y + c*z + d is not negative.
#pragma once

#include "core/math/types.h"

struct ClipVtx {
    Vec4 position;
    Vec4 texture;
    Vec4 color;
};
static_assert(sizeof(ClipVtx) == 48);

constexpr i32 kMaxClipVertices = 9;

void ClipVtx_Set(ClipVtx *v, const Vec4 *position, const Vec4 *texture, const Vec4 *color);
i32 ClipVtx_SetArray(ClipVtx *v, const Vec4 *position, const Vec4 *texture, const Vec4 *color, i32 count);
void ClipVtx_Copy(ClipVtx *out, const ClipVtx *v);
void ClipVtx_CopyArray(ClipVtx *out, const ClipVtx *v, i32 count);
void ClipVtx_Lerp(ClipVtx *out, const ClipVtx *a, const ClipVtx *b, Real t); // a * t + b * (1 - t)

// Distances into the x lanes.
void ClipPlane_DistArray(Vec4 *distances, const ClipVtx *polygon, const Vec4 *plane, i32 count);
// Where the edge from a to b meets the plane, as a fraction; distance is a's.
Real ClipPlane_EdgeParam(const Vec4 *plane, const ClipVtx *a, const ClipVtx *b, Real distance);

// Cuts a polygon of at most 8 vertices in place and returns its new count, 0 when nothing is left. The array needs room
// for one vertex more than before.
i32 ClipPoly_ClipPlane(ClipVtx *polygon, const Vec4 *plane, i32 count);

void ClipPoly_ProjectCur(IVec4 *xyz, Vec4 *stq, const ClipVtx *polygon, i32 count);
void ClipPoly_ProjectMtx(IVec4 *xyz, Vec4 *stq, const Mtx *m, const ClipVtx *polygon, i32 count);
