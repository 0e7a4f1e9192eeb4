// A view of the battle: one camera with everything that drawing, culling and sound read of it.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct View {
    Mtx view;     // from the world to the camera, which looks along z
    Mtx viewUsed; // the same; worldToScreen and worldToClip are made from it
    Mtx viewToScreen;
    Mtx viewToClip;
    Mtx clipToScreen;
    Mtx worldToScreen;
    Mtx worldToClip;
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

// The view that is being drawn.
extern Ref<View> gBtlCamView;

enum ViewLayout : i32 { kViewWhole, kViewLeftHalf, kViewRightHalf };
void View_InitLayout(View *view, i32 layout);
void View_BuildProjection(View *view);
void View_SetTransform(Mtx *view, Mtx *viewUsed, const Vec4 *eye, const Vec4 *rotation);
void View_UpdateMatrices(View *view, const Vec4 *eye); // after its view matrices have changed; makes it current

// Makes a view the one that is drawn.
void View_Apply(View *view, i32 withScissor);

// The square of how far a point is from the eye, as seen from above.
Real View_GetDistXZ(const Vec4 *point);
