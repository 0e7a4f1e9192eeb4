// Cuts that look at the middle between two fighters, and one that a grab ends.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "cameras/framing.h"
#include "sys/math/vector.h"

#include <cstdio>

constexpr i32 kFighter = 2, kOpponent = 3;

// The member pointers let one routine test four pairs of a node and its point. Node 3 of both
// fighters is marked for the midpoint, and the computed point must lie within 0.01 of the place
// halfway between them.
static bool findsMiddle(BtlChar *fighter, i32 BtlCamCut::*mark, Vec4 BtlCamCut::*point)
{
    constexpr i32 kNone = -1, kFrames = 30, kBody = 3;
    constexpr Real kNear = 0.01_r;

    BtlCamCut *cut = &fighter->camera.cut;
    *cut = {};
    // The cleared cut would have node 0 in the three marks that aren't under test.
    cut->eyeNode = cut->eyeEndNode = cut->lookNode = cut->lookEndNode = kNone;
    cut->*mark = BtlCamCut::kMidpointNode | kBody;
    cut->framesLeft = cut->frames = kFrames;
    ChrCam_CalcCut(fighter);
    Vec4 own, its, middle;
    BtlCharApi_GetNodePos(fighter->objectId, kBody, &own);
    BtlOpp_GetNodePos(fighter, kBody, &its);
    Vec4_Lerp(&middle, &own, &its, 0.5_r);
    return Vec3_Dist(&middle, &(cut->*point)) <= kNear;
}

// The cleared cut has no frames left, so the first condition fails only if the update starts a
// cut. The hold and the request are set beforehand and must both be gone after one update.
static bool endsWithGrab(BtlChar *fighter)
{
    BtlCamCut *cut = &fighter->camera.cut;
    *cut = {};
    cut->flags = BtlCamCut::kHolds;
    fighter->action = kActionThrow;
    BtlChar_SetFlag(fighter, kFlagCutRequested);
    ChrCam_Update(fighter);
    return cut->framesLeft <= 0 && !(cut->flags & BtlCamCut::kHolds) && !BtlChar_TestFlag(fighter, kFlagCutRequested);
}

i32 ChrCam_TagRegression()
{
    constexpr i32 kUnfit = 1;

    // Fighter 3 needs at least four in the battle. Fewer count as a failure, not as a pass.
    if (TagBattle_Count() <= kOpponent)
        return kUnfit;
    BtlChar *fighter = BtlChar_Get(kFighter);
    TagBattle_SetTarget(kFighter, kOpponent);
    i32 failures = !findsMiddle(fighter, &BtlCamCut::eyeNode, &BtlCamCut::eye);
    // For the end nodes the middle is expected in the delta fields.
    failures += !findsMiddle(fighter, &BtlCamCut::eyeEndNode, &BtlCamCut::eyeDelta);
    failures += !findsMiddle(fighter, &BtlCamCut::lookNode, &BtlCamCut::look);
    failures += !findsMiddle(fighter, &BtlCamCut::lookEndNode, &BtlCamCut::lookDelta);
    failures += !endsWithGrab(fighter);
    std::printf("tag camera geometry: midpoint_checks=4 grab_checks=1 failures=%d\n", failures);
    return failures;
}
