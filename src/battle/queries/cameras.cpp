// What others ask of the fighters' cameras.
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/game.h"
#include "battle/queries/query.h"
#include "battle/queries/state.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "cameras/battle_camera.h"
#include "cameras/cut_camera.h"
#include "cameras/demo_camera.h"
#include "sys/math/vector.h"

#include <algorithm>

void BtlCharApi_GetCamPose(i32 objectId, Vec4 *eye, Vec4 *rotation)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // Both results are set before the fighter is known, so that a caller never reads old values:
    // the eye at the origin with w 1, the rotation zero.
    Vec4_SetZeroW1(eye);
    *rotation = {};
    if (!fighter)
        return;
    *eye = fighter->camera.tracedEye;
    *rotation = fighter->camera.rotation;
}

void BtlCharApi_GetCamReference(i32 objectId, Vec4 *out)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    if (fighter)
        *out = fighter->camera.reference;
    else
        Vec4_SetZeroW1(out);
}

Real BtlCharApi_GetCamYaw(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    return fighter ? fighter->camera.yaw : 0.0_r;
}

i32 BtlCharApi_HasCamPriority(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlChar_TestFlag, kFlagCutPriority);
}

i32 BtlCharApi_AnyCamPriority()
{
    // The list of fighters may not exist, in which case the loop doesn't run and the answer is 0.
    for (i32 actor = 0; gBtlChars && actor < gBtlChars->count; actor++) {
        const BtlChar *fighter = BtlChar_Get(actor);
        // The flag alone isn't enough, as it counts only while a cut is running.
        if (ChrCam_IsCutActive(fighter) && BtlChar_TestFlag(fighter, kFlagCutPriority))
            return 1;
    }
    return 0;
}

i32 BtlCharApi_IsCamShown(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // The order of the tests is their rank. A clash hides his camera before anything else, and a
    // tag battle then decides alone.
    if (!fighter || BtlCharApi_IsInBeamClash(objectId) || BtlCharApi_IsInBlowClash(objectId))
        return 0;
    if (TagBattle_Active())
        return TagBattle_CameraActor(TagBattle_ViewActor()) == fighter->actor;
    if (DemoCam_IsActive())
        return 1;
    const i32 own = BtlCharApi_HasCamPriority(objectId);
    // Priority decides only when exactly one of the two has it. If both or neither do, the tests
    // below settle it.
    if (own != BtlCharApi_HasCamPriority(BtlOpp_GetObjId(fighter)))
        return own;
    if (Battle_IsSplitScreen() && !BtlGame_IsReplay())
        return 1;
    return BtlCam_GetDefaultView() == fighter->actor;
}

void BtlCharApi_ShakeCamsNear(const Vec4 *position, Real nearDistance, Real farDistance, Real strength, Real time)
{
    for (i32 actor = 0; gBtlChars && actor < gBtlChars->count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        const Real distance = Vec3_Dist(&fighter->camera.eye, position);
        // Leaving out everything from the far distance on also keeps shakes of strength 0 from
        // being added.
        if (BtlChar_IsFrozen(fighter) || distance >= farDistance)
            continue;
        // Full up to the near distance, then falling evenly. With 100 and 300, a camera 200 away
        // gets 0.5, which halves both strength and time.
        const Real share = std::clamp(1.0_r - (distance - nearDistance) / (farDistance - nearDistance), 0.0_r, 1.0_r);
        ChrCam_AddShake(fighter, strength * share, time * share);
    }
}
