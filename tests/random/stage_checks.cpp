#include "actions/ids.h"
#include "battle/fighter.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/math/vector.h"
#include "tests/random/watch.h"

namespace {

const FightCheck fallen("has fallen through the ground", 2, [](const BtlChar &fighter) {
    if (!BtlStage_IsReady() || BtlCharApi_GetHp(fighter.objectId) <= 0 || BtlChar_IsFrozen(&fighter) ||
        fighter.action == kActionScriptMotion) // a scene knows no ground, and only its end puts him above it
        return false;
    BtlGround ground{};
    BtlStage_ProbeGround(-1, &fighter.pose.position, &ground);
    return ground.normal.y >= 0.0_r; // none is there
});

// Whether the nearest surface above is one that somebody could stand on.
bool isInsideRock(const Vec4 &place)
{
    constexpr Real kSky = -3000.0_r, kThin = Real(0.01f), kNone = -6000.0_r;

    Vec4 above = {place.x, kSky, place.z, 1.0_r};
    ColSeg way;
    ColSeg_Set(&way, &place, &above);
    const Real ceiling = StgCol_TraceSegment(&way) ? StgCol_GetHit()->point.y : kNone;
    Real top = kNone;
    for (ColSeg_Set(&way, &above, &place); StgCol_TraceSegment(&way); ColSeg_Set(&way, &above, &place)) {
        top = StgCol_GetHit()->point.y;
        above.y = top + kThin;
    }
    return top > ceiling;
}

// Whom a scene or a technique has put there doesn't count until he has come out, and some rocks are open. Nobody looks
// while a scene runs.
const FightCheck stuck("has gone into a rock", 5, [](const BtlChar &fighter) {
    constexpr i32 kMostFighters = 10;
    constexpr Real kFarthest = 30.0_r; // that he can move in a frame
    static struct {
        Vec4 body;
        bool isInside, isExcused;
    } last[kMostFighters];

    auto &[before, wasInside, isExcused] = last[fighter.actor];
    Vec4 body;
    BtlCharApi_GetBodyPos(fighter.objectId, &body);
    ColSeg step;
    ColSeg_Set(&step, &before, &body);
    if (BtlChar_TestFlag(&fighter, kFlagPlaced) || Vec3_Dist(&body, &before) > kFarthest)
        isExcused = true;
    else if (!wasInside)
        isExcused = !StgCol_TraceSegment(&step);
    before = body;
    wasInside = isInsideRock(body);
    return wasInside && !isExcused;
});

} // namespace
