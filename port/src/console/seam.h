// Vertices along the seam between two bones of a model.
#pragma once

#include "core/math/types.h"

struct SeamVertex {
    Vec4 position; // w is the blend weight
    Vec4 point;    // w is the node
    Vec4 texture;
    IVec4 screen; // out: as the graphics chip takes it; w is 0xFFFF8000 for a vertex outside the drawing range
    Vec4 unused;
    Vec4 textureTimesQ; // out
    Vec4 pointTimesQ;   // out

    u32 node() const { return point.w.bits(); }
};
static_assert(sizeof(SeamVertex) == 112);

struct SeamMatrices {
    Mtx bone[2]; // out
    Mtx model;
    Vec4 pointScale;
};
static_assert(sizeof(SeamMatrices) == 208);

struct SeamBones {
    Mtx bone[2];
};

struct SeamJoints {
    Vec4 position[2];
};

// Changes registers 1 to 16 and 19 of the vector unit: Vu0_InitAxisRegs and a new current matrix are up to the caller.
//
// With KLW_SEAM_CHECK naming the player's game program, the console's own instructions run beside this routine, and
// what differs is reported.
void ObjSeam_TransformVtx(SeamVertex *vertex, SeamMatrices *matrices, const SeamBones *bones, const SeamJoints *joints);

// The routine itself, without the check.
void seam_c(SeamVertex *vertex, SeamMatrices *matrices, const SeamBones *bones, const SeamJoints *joints);
