// What of a stage lies in a view.
#pragma once

#include "core/math/types.h"

struct StgPart;
struct View;

enum StgVisibility : i32 { kStgInside, kStgPartly, kStgOutside };

struct StgFrustum {
    Vec4 right, left, top, bottom, front; // planes through the camera; only their normals
    Mtx view;
    Mtx projection; // of the view's space; what is seen lies between -1 and 1, and the eye's right is its left
    Mtx viewAndProjection;
};

void StgFrustum_Build(const View *view, StgFrustum *frustum);
StgVisibility StgFrustum_TestBox(const StgFrustum &frustum, const Vec3 &center, Real half);
StgVisibility StgFrustum_TestPart(const StgPart &part, const StgFrustum &frustum);
