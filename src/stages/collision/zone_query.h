// What of a stage a box reaches: the ground of one zone, and its breakable objects as they are now.
#pragma once

#include "sys/collision/mesh.h"

// Surfaces with these attributes are left out.
constexpr u32 kStgOpen = 0x08000000;           // nothing runs into them
constexpr u32 kStgOpenForCameras = 0x0C000060; // nor do cameras into these
constexpr u32 kStgUnshadowed = 0x0A000060;
constexpr u32 kStgShadowedWhenFlat = 0x01000000;

struct StgColLeaf {
    ColTri triangle() const;
    ColTri facingTriangle() const; // its corners run so that its front is where the normal points

    const ColMesh *mesh;
    const ColNode *node;
    const ColPoly *polygon;
};

struct StgColQuery {
    i32 hit; // any of the following
    i32 hitGround;
    i32 hitObjects;
    i32 hitWhole; // objects
    u64 entries;  // of the zone's list of objects, counted modulo 64
    u64 objects;  // whole ones, too
};

void StgCol_SetModeAll();
void StgCol_SetModeObjects(); // only whole breakable objects

i32 StgCol_FirstBit(u64 bits); // -1 for none

// `action` says for each polygon whether it counts as a hit. Returns whether any does.
using StgColAction = i32 (*)(const StgColLeaf &leaf, void *context);
i32 StgCol_QueryZone(StgColQuery *out, i32 zone, const ColBox *box, StgColAction action, void *context);

template <class Action>
i32 StgCol_QueryZone(StgColQuery *out, i32 zone, const ColBox *box, Action action)
{
    const StgColAction call = [](const StgColLeaf &leaf, void *context) -> i32 {
        return (*static_cast<Action *>(context))(leaf);
    };
    return StgCol_QueryZone(out, zone, box, call, &action);
}

// As seen from above. The height holds for the triangle's whole plane.
i32 StgCol_IsAbove(const ColTri &triangle, Real x, Real z);
Real StgCol_GetHeight(const ColTri &triangle, Real x, Real z);
