/*
 * Turns a fighter's height and visibility into plain factors: a height of 38.7 gives scale 2, for
 * example.
 */
#include "effects/aura/look.h"

#include "battle/fighter.h"
#include "sys/math/vector.h"

Real EftAura_GetBodyScale(i32 fighter)
{
    constexpr Real kUsualHeight = 19.35_r;

    return BtlCharApi_GetHeight(fighter) / kUsualHeight;
}

Real EftAura_GetOpacity(i32 fighter, i32 isHisView)
{
    return isHisView && BtlCharApi_ObjIsSeenThrough(fighter) ? 0.3_r : 1.0_r;
}

// Part 0 gives the first place and 1 the second; nothing holds it between them.
Vec4 EftAura_GetBetween(const Vec4 &from, const Vec4 &to, Real part)
{
    Vec4 place;
    Vec3_Sub(&place, &to, &from);
    Vec3_ScaleAdd(&place, &place, &from, part);
    return place;
}
