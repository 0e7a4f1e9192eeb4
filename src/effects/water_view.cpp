/*
 * Turns effects that stand along an axis towards the battle camera, and compares segments and the
 * camera's eye with the stage's water level.
 */
#include "effects/water_view.h"

#include "cameras/view.h"
#include "stages/stage.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

void EftUtil_MakeFacingMtx(Mtx *out, const Vec4 *axis, const Vec4 *position)
{
    Vec4 forward = gBtlCamView->forward();
    Real along = Vec3_Dot(&forward, axis);
    // Flipped where needed, so that `along` is never negative below.
    if (along < 0.0_r) {
        along = -along;
        Vec3_Scale(&forward, &forward, -1.0_r);
    }
    Vec4 up, side, front;
    Vec3_Sub(&up, axis, &forward);
    Vec3_Normalize(&up, &up);
    Vec3_ScaleAdd(&up, &up, axis, along * 0.5_r);
    Vec3_Normalize(&up, &up);
    Vec3_Cross(&side, &forward, &up);
    Vec3_Normalize(&side, &side);
    Vec3_Cross(&front, &side, &up);
    Vec3_Normalize(&front, &front);
    Mtx_SetRows(out, &side, &front, &up, position);
}

void EftUtil_ClipSegToWater(Vec4 *out, const Vec4 *a, const Vec4 *b)
{
    Real level = 0.0_r;
    BtlStage_GetWaterLevel(&level);
    const Real height = b->y - a->y;
    // With the water at 0, a at -10 and b at 30, the part is 0.25. It isn't held between 0 and 1,
    // so the point may lie beyond either end.
    const Real part = height == 0.0_r ? 0.0_r : (level - a->y) / height;
    Vec4 way;
    Vec3_Sub(&way, b, a);
    Vec3_ScaleAdd(out, &way, a, part);
    out->w = 1.0_r;
}

i32 EftUtil_IsCamUnderWater()
{
    Real level;
    // y grows downwards, so a larger one is deeper.
    return BtlStage_GetWaterLevel(&level) && gBtlCamView->eye.y >= level;
}
