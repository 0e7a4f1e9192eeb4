// How a fighter carries out his skills: with a motion, by vanishing to his target, or at once.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/handlers.h"
#include "actions/skills.h"
#include "actions/units.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "objects/look.h"
#include "objects/object.h"

namespace {

// Skills with something of their own.
constexpr i32 kGrabs = 1, kRage = 24;

// True if at least one bit of the mask is set, so two flags can be asked for in one call. The
// class of the current action serves as the skill's slot.
bool hasFlag(const BtlChar *fighter, u32 flag)
{
    return BtlSkill_GetFlags(fighter, BtlAct_GetCurrentClass(fighter)) & flag;
}

void begin(BtlChar *fighter)
{
    constexpr i32 kCut = 5;

    const i32 slot = BtlAct_GetCurrentClass(fighter);
    BtlSkill_PlayAnim(fighter, slot);
    BtlSkill_SetFxBit(fighter, slot);
    BtlSkill_SetFlag(fighter, slot);
    // A skill is applied either here or at the end of its motion in play, never in both. One with
    // kAppliesAtEnd has no effect from this handler if it is broken off before that.
    if (!hasFlag(fighter, BtlSkillBlock::kAppliesAtEnd))
        BtlSkill_Apply(fighter, slot);
    // Either flag turns the fighter himself towards his target, with level pitch. Only kTurnsModel
    // turns the model along with him.
    if (hasFlag(fighter, BtlSkillBlock::kTurns | BtlSkillBlock::kTurnsModel)) {
        BtlMove_TurnYaw(fighter, kYawTarget, kPi);
        BtlMove_TurnPitch(fighter, kPitchLevel, kPi);
    }
    if (hasFlag(fighter, BtlSkillBlock::kTurnsModel))
        BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
    if (hasFlag(fighter, BtlSkillBlock::kScene))
        ChrCam_RequestCut(fighter, kSharedCut, kCut);
}

void play(BtlChar *fighter)
{
    if (!BtlAnim_Advance(fighter, 0))
        return;
    BtlAct_Request(fighter, kActionNeutral);
    if (hasFlag(fighter, BtlSkillBlock::kAppliesAtEnd))
        BtlSkill_Apply(fighter, BtlAct_GetCurrentClass(fighter));
    // This marks the end of the motion, not the moment of the effect: it is also set for skills
    // that were applied in begin.
    BtlChar_SetFlag(fighter, kFlagSkillApplied);
}

void protect(BtlChar *fighter)
{
    struct Protection {
        u32 skillFlag;
        i32 flag;
    };
    // One skill flag can give several protections, so kIgnoresFighters has two rows: it also keeps
    // off throws.
    constexpr Protection kProtections[] = {
        {BtlSkillBlock::kIgnoresFighters, kFlagIgnoresFighters}, {BtlSkillBlock::kIgnoresFighters, kFlagIgnoresThrows},
        {BtlSkillBlock::kIgnoresBlasts, kFlagIgnoresBlasts},     {BtlSkillBlock::kIgnoresRushes, kFlagIgnoresRushes},
        {BtlSkillBlock::kIgnoresStrikes, kFlagIgnoresStrikes},
    };

    // The flags are set again in every update, so the protection lasts as long as the action.
    for (const Protection &protection : kProtections)
        if (hasFlag(fighter, protection.skillFlag))
            BtlChar_SetFlag(fighter, protection.flag);
    if (!hasFlag(fighter, BtlSkillBlock::kScene))
        return;
    BtlChar_SetFlags(fighter, {kFlagFreezesAll, kFlagShownAlone, kFlagChangesForm, kFlagKeepsMaxPower});
    BtlAct_IgnoreHits(fighter);
}

void update(BtlChar *fighter)
{
    // He must be in one of the two states. If neither is set, he counts as flying.
    if (!BtlChar_TestFlag(fighter, kFlagFlying) && !BtlChar_TestFlag(fighter, kFlagGrounded))
        BtlChar_SetHeldFlag(fighter, kFlagFlying);
    play(fighter);
    BtlAct_Brake(fighter);
    protect(fighter);
    if (BtlSkill_GetId(fighter, BtlAct_GetCurrentClass(fighter)) == kGrabs)
        BtlChar_SetFlag(fighter, kFlagNotGrabbable);
}

void leave(BtlChar *fighter)
{
    constexpr i32 kRageColour = 2;

    const i32 slot = BtlAct_GetCurrentClass(fighter), id = BtlSkill_GetId(fighter, slot);
    // The flags for the slots have to follow each other in order: slot 0 sets kFlagGrabSkill0,
    // slot 1 the one after it.
    if (id == kGrabs)
        BtlChar_SetHeldFlag(fighter, kFlagGrabSkill0 + slot);
    BtlObj *object = BtlChar_GetObj(fighter);
    // The shift binds before the &, so the test is for bit 4, that is, mode 2. The colour is taken
    // back only if kFlagKiDrains is not set; otherwise it outlasts the action.
    if (id == kRage && !BtlChar_TestFlag(fighter, kFlagKiDrains) && object->colourModes & 1 << kRageColour)
        BtlObj_SetColorMode(object, kRageColour, 0);
}

} // namespace

void BtlAct_SkillBasic(BtlChar *fighter, BtlActPhase phase)
{
    // The decide phase does nothing here, since play itself asks for the neutral action when the
    // motion ends.
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActLeave)
        leave(fighter);
}

namespace {

void beginTeleport(BtlChar *fighter)
{
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    BtlSkill_PlayAnim(fighter, slot);
    BtlSkill_SetFlag(fighter, slot);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // The skill is applied before he vanishes, so its effect is there even if the teleport is
    // broken off.
    BtlSkill_Apply(fighter, slot);
}

void concentrate(BtlChar *fighter)
{
    BtlAnim_Advance(fighter, 0);
    if (BtlAnim_PassedRatio(fighter, 0.8_r)) {
        BtlChar_SetFxBit(fighter, kFxVanish);
        BtlCharSnd_PlayCommon(fighter, kCommonVanish);
        BtlChar_SetSmallVibration(fighter, 0.2_r);
    }
    BtlAct_Brake(fighter);
}

void appearBehindTarget(BtlChar *fighter)
{
    BtlMove_WarpBehindOpponent(fighter, 0.0_r);
    // The turns come after the warp, because the direction to the target is another one from the
    // new place.
    BtlMove_TurnYaw(fighter, kYawTarget, kPi);
    BtlMove_TurnPitch(fighter, kPitchTarget, kPi);
    BtlMove_TurnModelYaw(fighter, kPi, 1.0_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlChar_SetFlags(fighter, {kFlagPlaced, kFlagCamFrozen, kFlagUnmeasured});
    BtlChar_SetFxBit(fighter, kFxAppear);
}

void goToTarget(BtlChar *fighter, i32 frame)
{
    constexpr i32 kFollows = 5, kAppears = 6, kIsThere = 7;

    // Without a lock-on he still vanishes for the same time, but comes back where he was.
    if (!BtlChar_TestFlag(fighter, kFlagLockedOn))
        return;
    if (frame == kFollows) {
        BtlMove_SnapToOpponent(fighter);
        BtlChar_SetFlag(fighter, kFlagCamFrozen);
    } else if (frame == kAppears) {
        appearBehindTarget(fighter);
    } else if (frame == kIsThere) {
        BtlChar_SetFlags(fighter, {kFlagCamSnaps, kFlagCamNoDrift});
    }
}

void vanish(BtlChar *fighter)
{
    constexpr i32 kFrame = 2; // word of the action's work
    constexpr i32 kOutOfSightFrom = 4, kHiddenUntil = 8, kEnd = 9;

    BtlAct_IgnoreHits(fighter);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    // The count is raised between the tests. The warp at count 6 falls in the seventh call, still
    // unseen: kFlagVanished is set in calls 1 to 8, kFlagOutOfSight from the fourth on. The
    // neutral action is requested in the tenth, at count 9.
    i32 *frame = &fighter->actionLocals[kFrame];
    goToTarget(fighter, *frame);
    if (*frame == kEnd)
        BtlAct_Request(fighter, kActionNeutral);
    ++*frame;
    if (*frame >= kOutOfSightFrom)
        BtlChar_SetFlag(fighter, kFlagOutOfSight);
    if (*frame <= kHiddenUntil)
        BtlChar_SetFlag(fighter, kFlagVanished);
}

} // namespace

void BtlAct_SkillTeleport(BtlChar *fighter, BtlActPhase phase)
{
    // The end of the motion divides the two halves: he concentrates until then, and each later
    // update counts one frame of the vanishing.
    if (phase == kActEnter)
        beginTeleport(fighter);
    else if (phase == kActUpdate)
        BtlChar_TestFlag(fighter, kFlagAnimationEnded) ? vanish(fighter) : concentrate(fighter);
}

void BtlAct_SkillInstant(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlSkill_Apply(fighter, BtlAct_GetCurrentClass(fighter));
    } else if (phase == kActUpdate) {
        BtlAnim_Advance(fighter, 0);
        BtlAct_Brake(fighter);
    } else if (phase == kActDecide) {
        // Neutral is the fallback. If BtlDecide_Main finds something to do, the queued action is
        // requested after it, so a skill of this kind does not cost him a decision.
        BtlAct_Request(fighter, kActionNeutral);
        if (BtlDecide_Main(fighter, kMayGuard))
            BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    }
}
