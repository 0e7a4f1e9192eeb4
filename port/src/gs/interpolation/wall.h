// Smooth motion of the stage's boundary wall. The game makes its mesh anew in each tick, so its triangles can't be
// followed from one tick to the next; the mesh can.
#pragma once

#include "core/math/types.h"
#include "platform/types.h"

struct GsDrawVertex;

struct WallVertex {
    Vec4 position;
    Vec4 unused;
    Vec4 texture;
    Vec4 colour; // 0 to 255
};
static_assert(sizeof(WallVertex) == 64);

struct WallQuad {
    i32 corners[4]; // the triangles are 0 1 2 and 2 1 3
    Vec4 normal;
};
static_assert(sizeof(WallQuad) == 32);

constexpr i32 kWallVertices = 24;
constexpr i32 kWallQuads = 15;

// The game draws this mesh in the current frame. `mesh` tells it from other meshes, `view` leads from the world to the
// screen, `culled` leaves out quads that face away from the eye.
void Port_WallMesh(const void *mesh, i32 secondView, i32 culled, const Mtx *view, const Vec4 *eye,
                   const WallVertex *vertices, i32 quadCount, const WallQuad *quads, u64 texture);

// Replaces the wall in `vertices`, which hold the tick's 2D vertices, by that of time t between the previous tick (0)
// and this one (1). The draw records follow until interp_wall_restore.
void Interp_WallInto(float t, GsDrawVertex *vertices, bool real);
void interp_wall_restore();
