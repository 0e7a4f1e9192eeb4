/*
 * Sorts boxes and spheres into those inside, partly inside and outside a view. The frustum holds
 * side planes and matrices, made from the same width and height. A box is judged by its projected
 * corners alone; a part's sphere is also held against the planes, but of the four sides only
 * against those that its projected centre lies beyond.
 */
#include "stages/model/frustum.h"

#include "cameras/battle_camera.h"
#include "cameras/view.h"
#include "core/math/library.h"
#include "gs/placement/aspect.h"
#include "stages/file/record.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

// The whole sphere: even its innermost point.
static bool isOutside(const Vec4 &center, Real radius, const Vec4 &plane)
{
    // Normals point inwards and the planes go through the eye, so the sphere's point farthest
    // along the normal decides. A centre 5 behind the plane with radius 3 ends at -2: outside.
    Vec4 inmost;
    Vec3_ScaleAdd(&inmost, &plane, &center, radius);
    return Vec3_Dot(&inmost, &plane) < 0.0_r;
}

static Vec4 project(const Vec4 &point, const Mtx &projection)
{
    Vec4 out;
    Mtx_MulVec4(&out, &projection, &point);
    return {out.x / out.w, out.y / out.w, out.z / out.w, 1.0_r};
}

static Vec4 makePlane(Real x, Real y, Real z)
{
    const Vec4 normal = {x, y, z, 0.0_r};
    Vec4 out;
    Vec3_Normalize(&out, &normal);
    return out;
}

void StgFrustum_Build(const View *view, StgFrustum *frustum)
{
    constexpr Real kDistance = 433.0_r, kHalfHeight = 224.0_r;
    constexpr Real kHalfWidth = Real::fromBits(0x43955555), kHalfViewWidth = Real::fromBits(0x43155555);
    constexpr i32 kHalfScreen = 256;

    // A scissor from 0 to 255 gives 255, which is a half view and takes the narrow width.
    const bool isHalf = view->scissorMaxX - view->scissorMinX < kHalfScreen;
    const Real cull = Port_CamCull(), height = kHalfHeight * cull;
    const Real width = (isHalf ? kHalfViewWidth : kHalfWidth) * Port_WideFactor() * cull;
    // The point x = -width, z = kDistance lies right on this plane: 433 * -width + width * 433 =
    // 0.
    frustum->right = makePlane(kDistance, 0.0_r, width);
    frustum->left = makePlane(-kDistance, 0.0_r, width);
    frustum->top = makePlane(0.0_r, kDistance, height);
    frustum->bottom = makePlane(0.0_r, -kDistance, height);
    frustum->front = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    frustum->view = view->view;

    const Real depth = view->farZ - view->nearZ;
    frustum->projection = {{{view->distance / width, 0.0_r, 0.0_r, 0.0_r},
                            {0.0_r, view->distance / height, 0.0_r, 0.0_r},
                            {0.0_r, 0.0_r, -view->nearZ / depth, -1.0_r},
                            {0.0_r, 0.0_r, -view->farZ * view->nearZ / depth, 0.0_r}}};
    Mtx_Mul(&frustum->viewAndProjection, &frustum->projection, &frustum->view);
}

static i32 getSides(const Vec4 &point)
{
    const Real one = 1.0_r;
    // One bit for each side: left 1, right 2, bottom 4, top 8, then the two ends of the depth. x =
    // -1.5 with y = 2 gives 1 + 8 = 9.
    return (point.x < -one) | (point.x > one) << 1 | (point.y < -one) << 2 | (point.y > one) << 3 |
           (point.z < 0.0_r) << 4 | (point.z > one) << 5;
}

StgVisibility StgFrustum_TestBox(const StgFrustum &frustum, const Vec3 &center, Real half)
{
    constexpr i32 kCorners = 8, kAllSides = 0x3F;
    i32 any = 0, all = kAllSides;
    for (i32 i = 0; i < kCorners; i++) {
        const Vec4 corner = {center.x + (i & 1 ? half : -half), center.y + (i & 2 ? half : -half),
                             center.z + (i & 4 ? half : -half), 1.0_r};
        const i32 sides = getSides(project(corner, frustum.viewAndProjection));
        any |= sides;
        all &= sides;
    }
    if (!any)
        return kStgInside;
    // Outside needs one side that all eight corners share. With some corners only to the left and
    // the rest only above, `all` is 0, so the box counts as partly seen even if it misses the
    // view.
    return all ? kStgOutside : kStgPartly;
}

StgVisibility StgFrustum_TestPart(const StgPart &part, const StgFrustum &frustum)
{
    Vec4 center = {part.center.x, part.center.y, part.center.z, 1.0_r};
    if (part.node && part.node->keyCount) {
        // The part's centre is relative to where its node starts; later keys don't count here.
        const Vec3 &start = part.node->keys[0].position;
        center = {center.x + start.x, center.y + start.y, center.z + start.z, 1.0_r};
    }
    Mtx_MulVec4(&center, &frustum.view, &center);
    if (isOutside(center, part.radius, frustum.front))
        return kStgOutside;

    const Vec4 seen = project(center, frustum.projection);
    const i32 sides = getSides(seen);
    const struct {
        i32 side;
        const Vec4 &plane;
    } kPlanes[] = {{1, frustum.left}, {2, frustum.right}, {4, frustum.bottom}, {8, frustum.top}};
    bool isPartly = false;
    for (const auto &[side, plane] : kPlanes) {
        // A centre that projects within the four sides skips their planes and counts as inside,
        // whatever the radius.
        if (!(sides & side))
            continue;
        if (isOutside(center, part.radius, plane))
            return kStgOutside;
        isPartly = true;
    }
    return isPartly ? kStgPartly : kStgInside;
}
