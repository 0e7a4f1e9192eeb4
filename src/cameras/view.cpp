/*
 * Builds the matrices that take the battle from the world to the screen and to the clip volume,
 * and loads them for drawing. A view is laid out once, then gets its transform from
 * View_SetTransform, then its products from View_UpdateMatrices, and View_Apply loads those.
 * View_UpdateMatrices and View_Apply both set gBtlCamView, which View_GetDistXZ reads, so one of
 * them must have run before it.
 */
#include "cameras/view.h"

#include "core/math/library.h"
#include "gs/placement/aspect.h"
#include "main/game_main.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

Ref<View> gBtlCamView;

constexpr Real kCentre = 2048.0_r;

struct Layout {
    Real centerX;
    i32 minX, maxX;
    Real clipWidth;
};

void View_BuildProjection(View *view)
{
    const Real distance = view->distance * view->zoom, nearZ = view->nearZ, farZ = view->farZ;
    Mtx_MakeViewScreen(&view->viewToScreen, distance, view->scaleX, view->scaleY, view->centerX, view->centerY,
                       view->zMin, view->zMax, nearZ, farZ);

    const Real width = view->clipExtent.x, height = view->clipExtent.y, depth = farZ - nearZ;
    const Mtx volume = {{{distance / width, 0.0_r, 0.0_r, 0.0_r},
                         {0.0_r, distance / height, 0.0_r, 0.0_r},
                         {0.0_r, 0.0_r, (farZ + nearZ) / depth, 1.0_r},
                         {0.0_r, 0.0_r, -2.0_r * nearZ * farZ / depth, 0.0_r}}};
    Mtx shift;
    Mtx_StoreIdentity(&shift);
    // Moves the centre within the clip volume. For a centre of 1920 this is -128 / (width *
    // scaleX), and clipToScreen multiplies the same factor back in, which ends 128 left of 2048.
    shift.row[3].x = (view->centerX - kCentre) / (width * view->scaleX);
    shift.row[3].y = (view->centerY - kCentre) / (height * view->scaleY);
    Mtx_Mul(&view->viewToClip, &shift, &volume);

    Mtx_StoreIdentity(&view->clipToScreen);
    view->clipToScreen.row[0].x = width * view->scaleX;
    view->clipToScreen.row[1].y = height * view->scaleY;
    // The depth is turned round: the near plane, at -1 in the clip volume, lands on zMax and the
    // far plane on zMin.
    view->clipToScreen.row[2].z = (view->zMin - view->zMax) * 0.5_r;
    view->clipToScreen.row[3] = {kCentre, kCentre, (view->zMin + view->zMax) * 0.5_r, 1.0_r};
}

// Returns whether the picture's shape has changed.
static bool fitAspect(View *view)
{
    constexpr Real kSame = 0.0005_r;

    const Real aspect = view->aspect * Port_WideFactor();
    // Only the longer side is shrunk: 7/6 gives 0.857 and 1, while 0.8 gives 1 and 0.8.
    const Real scaleX = aspect > 1.0_r ? 1.0_r / aspect : 1.0_r;
    const Real scaleY = std::min(aspect, 1.0_r);
    if (Port_fabsf(scaleX - view->scaleX) <= kSame && Port_fabsf(scaleY - view->scaleY) <= kSame)
        return false;
    view->scaleX = scaleX;
    view->scaleY = scaleY;
    return true;
}

void View_InitLayout(View *view, i32 layout)
{
    constexpr Layout kLayouts[] = {
        {2048.0_r, 0, 511, 2047.0_r},
        {1920.0_r, 0, 254, 1919.0_r},
        {2176.0_r, 257, 511, 1919.0_r},
    };

    // An unknown layout leaves the view untouched.
    if (layout < 0 || layout >= static_cast<i32>(std::size(kLayouts)))
        return;
    const Layout &row = kLayouts[layout];
    view->scissorMinX = row.minX;
    view->scissorMaxX = row.maxX;
    view->scissorMinY = 0;
    view->scissorMaxY = 447;
    view->clipExtent = {row.clipWidth, 2047.0_r, 0.1_r, 16777215.0_r};
    view->aspect = Real(7.0f / 6.0f);
    view->distance = 433.0_r;
    view->centerX = row.centerX;
    view->centerY = kCentre;
    view->zMin = 1.0_r;
    view->zMax = 10877000.0_r;
    view->nearZ = 0.3_r;
    view->farZ = 65536.0_r;
    view->zoom = 1.0_r;
    // The scales must be set before the projection is built from them. The result doesn't matter
    // here, as the build follows in any case.
    fitAspect(view);
    View_BuildProjection(view);
}

void View_UpdateMatrices(View *view, const Vec4 *eye)
{
    // A rebuild writes both projections from scratch, so whatever was multiplied into them from
    // outside is lost.
    if (view->aspect > 0.0_r && fitAspect(view))
        View_BuildProjection(view);
    Mtx_Mul(&view->worldToScreen, &view->viewToScreen, &view->viewUsed);
    Mtx_Mul(&view->worldToClip, &view->viewToClip, &view->viewUsed);
    view->eye = *eye;
    view->eye.w = 1.0_r;
    gBtlCamView = view;
}

void View_SetTransform(Mtx *view, Mtx *viewUsed, const Vec4 *eye, const Vec4 *rotation)
{
    // The world moves against the camera, hence the negated eye.
    const Vec4 back = {-eye->x, -eye->y, -eye->z, 1.0_r};
    Vu0View_SetRotTrans(rotation, &back);
    Vu0View_StoreMtx(view);
    *viewUsed = *view;
}

void View_Apply(View *view, i32 withScissor)
{
    Vu0Screen_LoadMtx(&view->worldToScreen);
    Vu0Clip_LoadMtx(&view->worldToClip);
    if (withScissor)
        View_ApplyScissor(view);
    gBtlCamView = view;
}

Real View_GetDistXZ(const Vec4 *point)
{
    const Real x = point->x - gBtlCamView->eye.x, z = point->z - gBtlCamView->eye.z;
    return x * x + z * z;
}
