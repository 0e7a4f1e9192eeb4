// A view of the battle: one camera with everything that drawing, culling and sound read of it.
#pragma once

#include "sys/math/types.h"
#include "sys/ref.h"

struct View {
    Mtx view;     // from the world to the camera, which looks along z
    Mtx viewUsed; // the same; worldToScreen and worldToClip are made from it
    Mtx viewToScreen;
    Mtx viewToClip;
    Mtx clipToScreen;
    Mtx worldToScreen;
    Mtx worldToClip;
    Mtx frustum;
    i32 scissorMinX, scissorMaxX, scissorMinY, scissorMaxY;
    Vec4 clipExtent;
    Vec4 eye;
    Real aspect;
    Real distance;
    Real scaleX, scaleY;
    Real centerX, centerY;
    Real zMin, zMax;
    Real nearZ, farZ;
    Real zoom;

    // The camera's axes in the world.
    Vec4 right() const { return {view.row[0].x, view.row[1].x, view.row[2].x, 0.0_r}; }
    Vec4 forward() const { return {view.row[0].z, view.row[1].z, view.row[2].z, 0.0_r}; }
};
static_assert(sizeof(View) == 604);

// The view that is being drawn.
extern Ref<View> gBtlCamView;

// Makes a view the one that is drawn.
void View_Apply(View *view, i32 withScissor);
