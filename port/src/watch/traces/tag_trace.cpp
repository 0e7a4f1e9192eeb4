/*
 * Prints to stderr, at fixed intervals of vertical blanks and only with their test variables set,
 * whose camera is shown in a tag battle and what its fighters are doing. Both entry points check
 * their conditions first and then go through the actors from 0 up to TagBattle_Count(). They keep
 * nothing between calls, so either may be left out or called in any order.
 */
#include "watch/traces/tag_trace.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/environment.h"
#include "core/math/types.h"
#include "stages/stage.h"
#include "sys/math/vector.h"
#include "watch/traces/battle.h"

#include <cstdio>

static double distanceOfCamera(i32 actor)
{
    // The camera and the base position are both asked for by object id, so the side is translated
    // first. The rotation comes along with the camera's place and isn't used.
    const i32 objectId = BattleSide_GetObjId(actor);
    Vec4 eye, rotation, place;
    BtlCharApi_GetCamPose(objectId, &eye, &rotation);
    BtlCharApi_GetBasePos(objectId, &place);
    return double(Vec3_Dist(&eye, &place));
}

void TagTrace_Owners(u32 vblank)
{
    constexpr u32 kInterval = 30;
    // An interval of 30 lets vertical blanks 30, 60 and 90 through and drops 31 to 59.
    if (!Port_GetTestEnv("KLX_TAG_OWNERSHIP_TEST") || !Watch_IsFighting() || vblank % kInterval)
        return;
    // The owner may be another actor than the one in view. The distance and the action below are
    // the owner's.
    const i32 view = TagBattle_ViewActor(), owner = TagBattle_CameraActor(view);
    std::fprintf(stderr, "tag camera distance: frame=%u view=%d owner=%d distance=%.2f action=%x\n", vblank, view,
                 owner, distanceOfCamera(owner), BtlAct_GetCurrent(BtlChar_FindBySide(owner)));
    // The character is printed from the member and again, as model, from the fighter's API, so
    // that a difference between the two shows in one line.
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        std::fprintf(
            stderr, "tag ownership: frame=%u local=%d view=%d actor=%d chara=%d hp=%d pair=%d camera=%d model=%d\n",
            vblank, TagBattle_LocalActor(), view, actor, BtlMember_GetChara(BtlChar_FindBySide(actor)),
            BtlCharApi_GetHp(actor), TagBattle_Pair(actor), TagBattle_CameraActor(actor), BtlCharApi_GetChara(actor));
}

static void logActor(u32 vblank, i32 actor)
{
    const BtlChar *fighter = BtlChar_FindBySide(actor);
    Vec4 position;
    BtlCharApi_GetBasePos(actor, &position);
    std::fprintf(stderr, "tag actor vb=%u id=%d pos=%.2f,%.2f,%.2f hp=%d action=%x ai=%d level=%d team=%d target=%d\n",
                 vblank, actor, double(position.x), double(position.y), double(position.z), BtlCharApi_GetHp(actor),
                 BtlAct_GetCurrent(fighter), BattleSide_IsCpu(actor), BattleSide_GetMember(actor, 0)->cpuLevel,
                 TagBattle_Team(actor), TagBattle_Target(actor));
    if (Port_GetEnv("KLX_TAG_RUSH_SCENE"))
        std::fprintf(stderr, "tag rush motion: actor=%d freeze=%d loading=%d frame=%.2f\n", actor,
                     BtlCharApi_IsFrozen(actor), BtlCharApi_IsChanging(actor), double(BtlAnim_GetFrame(fighter)));
}

void TagTrace_Actors(u32 vblank)
{
    constexpr u32 kInterval = 120;
    // This one goes by the battle's state, not by Watch_IsFighting(), and so prints in every state
    // from kBattleStarted up.
    if (!(Port_GetEnv("KLX_TAG_ACTOR_TEST") || Port_GetEnv("KLX_TAG_LOCAL_TEST")) || vblank % kInterval ||
        Watch_BattleState() < kBattleStarted)
        return;
    if (Port_GetEnv("KLX_TAG_LONG_VIDEO"))
        std::fprintf(stderr, "tag live: vb=%u flags=%llx stage-ready=%d stop=%d loader-owner=%d clock=%d\n", vblank,
                     static_cast<unsigned long long>(gBattleWork.flags), BtlStage_IsReady(), BtlChars_IsTimeStopped(),
                     BtlChange_GetPlayer(), Watch_BattleTicks());
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        logActor(vblank, actor);
}
