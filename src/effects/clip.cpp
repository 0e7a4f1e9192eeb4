/*
 * Rebuilds five planes in world space from the battle camera: two for top and bottom, two for the
 * sides and one just ahead of the eye. Readers get the shared array itself, so it has to be
 * updated after the camera moves and before they clip.
 */
#include "effects/clip.h"

#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "gs/placement/aspect.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

static Vec4 gEftClipPlanes[kEftClipPlanes];

const Vec4 *EftGfx_GetClipPlanes()
{
    return gEftClipPlanes;
}

void EftGfx_UpdateClipPlanes()
{
    constexpr Real kNearest = 0.3_r, kPictureHeight = 0.75_r;

    const Real cull = Port_CamCull();
    Real up = kPi / 6.0_r;
    if (cull != 1.0_r)
        up = Port_atanf(Port_tanf(up) * cull);
    const Real upSine = Port_sinf(up), upCosine = Port_cosf(up);
    // Half the angle of view sideways: with 30 degrees upwards and a factor of 1, the tangent is
    // 0.577 / 0.75 = 0.77, about 37.6 degrees.
    const Real aside = Port_atanf(upSine / (kPictureHeight / Port_WideFactor() * upCosine));
    const Real sine = Port_sinf(aside), cosine = Port_cosf(aside);
    const Vec4 planes[kEftClipPlanes] = {{0.0_r, upCosine, upSine, 0.0_r},
                                         {0.0_r, -upCosine, upSine, 0.0_r},
                                         {-cosine, 0.0_r, sine, 0.0_r},
                                         {cosine, 0.0_r, sine, 0.0_r},
                                         {0.0_r, 0.0_r, 1.0_r, 0.0_r}};

    Mtx camera;
    Mtx_InverseRT(&camera, &gBtlCamView->view);
    const Vec4 eye = camera.row[3];
    for (i32 i = 0; i < kEftClipPlanes; i++) {
        Vec4 *plane = &gEftClipPlanes[i];
        Mtx_MulVec4(plane, &camera, &planes[i]);
        // Makes the plane pass through the eye; the normals point into the view.
        plane->w = -Vec3_Dot(plane, &eye);
    }
    gEftClipPlanes[4].w -= kNearest;
}
