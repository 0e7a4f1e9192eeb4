// A fighter's effects, in the order in which they are shown.
#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/abilities.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "battle/fighter/vibration.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"
#include "effects/columns.h"
#include "effects/fighter/body.h"
#include "effects/rays.h"
#include "objects/face.h"
#include "objects/flash.h"
#include "objects/look.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "stages/filters/tint.h"
#include "sys/math/vector.h"

// Turns a fighter's effect bits, flags and motion events into calls on the effect, flash, camera
// and vibration modules. BtlFx_UpdateAll is the main pass for one fighter and calls the small
// helpers here in a fixed order. Some effects start when a bit is new and stop when it ends;
// others are asked for again on each pass that finds the bit set, so a second pass in one frame
// would repeat them. BtlFx_UpdateRoster looks at all fighters together instead, because they share
// one stage tint.
void BtlFx_UpdateObjEvents(BtlChar *fighter)
{
    BtlFxObj_HandleSubStateEvents(BtlChar_GetObj(fighter));
}

// Writes the colour field only on the frame the bit changes. The whole kColours mask is cleared
// first, so that two colour modes are never set at once; between the changes the field is left
// alone.
static void blacken(BtlChar *fighter)
{
    constexpr u32 kOwnColours = 0x01 << 16;

    BtlObj *object = BtlChar_GetObj(fighter);
    if (BtlChar_IsFxBitNew(fighter, kFxBlack))
        object->flags = (object->flags & ~BtlObj::kColours) | BtlObj::kBlack;
    else if (BtlChar_IsFxBitEnded(fighter, kFxBlack))
        object->flags = (object->flags & ~BtlObj::kColours) | kOwnColours;
}

static void hideByMotion(BtlChar *fighter)
{
    // Showing is tested after hiding, so a frame that carries both events leaves the fighter
    // visible.
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kHides))
        BtlChar_SetHeldFlag(fighter, kFlagHidden);
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kShows))
        BtlChar_ClearFlag(fighter, kFlagHidden);
}

static void showColumns(const BtlChar *fighter)
{
    // The four bits from kFxVanish on must stay adjacent, since the offset of the bit is also the
    // type handed to EftShotFx_Start.
    for (i32 type = 0; type < 4; type++)
        if (BtlChar_TestFxBit(fighter, kFxVanish + type))
            EftShotFx_Start(fighter->objectId, type);
}

static void showBodyTrails(const BtlChar *fighter)
{
    // Compares the distance really moved in the frame with the forward speed: at speed 10, moving
    // 6 gives 0.6 and trails, moving 4 gives 0.4 and none. The test against 0.01 comes first and
    // keeps zero and negative speeds out of the division.
    const Real speed = fighter->pose.forwardSpeed;
    if (BtlChar_TestFxBit(fighter, kFxBodyTrails) && speed > 0.01_r &&
        Vec3_Length(&fighter->pose.frameMovement) / speed > 0.5_r)
        EftSpdLine_SpawnBodyTrails(fighter->objectId);
}

static void showRays(const BtlChar *fighter)
{
    if (!BtlChar_TestFxBit(fighter, kFxRays))
        return;
    Vec4 position;
    BtlCharApi_GetNodePos(fighter->objectId, kNodeChest, &position);
    EftRay_StartHit(fighter->objectId, &position, 0, 0, 0.5_r);
}

static void showBodyEffects(const BtlChar *fighter)
{
    const i32 actor = fighter->objectId;
    if (BtlChar_IsFxBitNew(fighter, kFxStunned))
        EftBodyFx_Start(actor, 0, 1.0_r);
    else if (BtlChar_IsFxBitEnded(fighter, kFxStunned))
        EftBodyFx_Stop(actor);
    if (BtlChar_IsFxBitNew(fighter, kFxAbsorbs))
        EftAbsorb_Start(actor, 1.0_r);
    else if (BtlChar_IsFxBitEnded(fighter, kFxAbsorbs))
        EftAbsorb_Stop(actor);
}

// Repeats two flashes, each with its own bit and counter. The counter runs 0, 1, 2, 3 and a flash
// starts at 0, so a bit that stays set flashes on passes 1, 5, 9 and so on.
static void flashAgain(BtlChar *fighter)
{
    constexpr i32 kFrames = 4;

    for (i32 i = 0; i < 2; i++) {
        i32 *counter = &fighter->effects.flashes[i];
        // Going back to 0 makes the flash start at once when the bit is next set, instead of in
        // the middle of a cycle.
        if (!BtlChar_TestFxBit(fighter, kFxFlashAgain + i)) {
            *counter = 0;
            continue;
        }
        if (*counter == 0)
            BtlObjFlash_Start(BtlChar_GetObj(fighter), 1 + i);
        *counter = (*counter + 1) % kFrames;
    }
}

static void updateFace(BtlChar *fighter)
{
    constexpr i32 kClosed = 1, kBlinks = 9;

    // The eyes are held on frame 1 while the flag is set. Afterwards frame 1 is exchanged for 9
    // once; eyes on another frame are not touched.
    BtlObj *object = BtlChar_GetObj(fighter);
    if (BtlChar_TestFlag(fighter, kFlagNotGrabbable))
        BtlObj_SetEyeFrame(object, kClosed);
    else if (BtlObj_GetEyeFrame(object) == kClosed)
        BtlObj_SetEyeFrame(object, kBlinks);

    const i32 mouth = BtlObj_GetMouthMode(object);
    // The hurt look takes over only a free mouth or one that talks once, so other mouth modes run
    // on undisturbed. It is undone only if the mouth still has the shape set here.
    const bool isHurt = BtlChar_TestFlag(fighter, kFlagHurtLook);
    if (isHurt && (mouth == kMouthFree || mouth == kMouthTalkOnce))
        BtlObj_SetSubState(object, kMouthShape1, 0);
    else if (!isHurt && mouth == kMouthShape1)
        BtlObj_SetSubState(object, kMouthFree, 0);
}

static void updateParts(BtlChar *fighter)
{
    constexpr i32 kGroup = 4, kStrongSkill = 24, kColourMode = 2;

    BtlObj *object = BtlChar_GetObj(fighter);
    // The part needs both the flag in the fighter's parameters and the ability. It is decided anew
    // on each pass while the object is shown, so a change of ability takes effect without further
    // calls.
    if (object->flags & BtlObj::kShown)
        BtlObj_SetPartVisible(object, kGroup,
                              BtlParam_GetFlags(fighter) & BtlParamBlock::kHasOtherPart &&
                                  BtlMember_HasAbility(fighter, kAbilityShowsPart));
    // The slot is checked first, so that BtlSkill_GetId is asked about slots 0 and 1 only.
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    if ((slot == 0 || slot == 1) && BtlSkill_GetId(fighter, slot) == kStrongSkill &&
        BtlAnim_TestAttr(fighter, BtlMotionEvent::kFires))
        BtlObj_SetColorMode(object, kColourMode, 1);
}

static void shakeByMotion(BtlChar *fighter)
{
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kShakesCamera))
        ChrCam_AddShake(fighter, 3.0_r, 0.3_r);
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kVibrates))
        BtlChar_Vibrate(fighter, 1.0_r, 0.2_r);
}

// The order counts in places. blacken and BtlFx_HandleImpactEvents come before hideByMotion, so a
// hide event sets kFlagHidden only after the blow of the same frame was handled.
// BtlFx_UpdateGround can clear the bits from kFxFirstGround to kFxLastGround, so a step placed
// after it no longer sees them.
void BtlFx_UpdateAll(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlFx_UpdateAura(fighter);
    BtlFx_UpdateCharge(fighter);
    BtlFx_RequestShot(fighter);
    BtlFx_FireKiBlast(fighter);
    BtlFx_UpdateHeldCharge(fighter);
    BtlFx_UpdateTransform(fighter);
    blacken(fighter);
    BtlFx_HandleImpactEvents(fighter);
    hideByMotion(fighter);
    BtlFx_PlaySwingSound(fighter);
    BtlFxObj_HandleFlagEvents(object);
    BtlFxObj_PlayEventSounds(object);
    BtlFx_UpdatePowerUpLook(fighter);
    if (BtlChar_TestFxBit(fighter, kFxShock))
        EftShock_Start(fighter->objectId);
    BtlFx_UpdateScreenFilter(fighter);
    showColumns(fighter);
    BtlFx_SpawnPartStreaks(fighter);
    showBodyTrails(fighter);
    BtlFx_ShowSpeedLines(fighter);
    showRays(fighter);
    BtlFx_UpdateGround(fighter);
    BtlFx_UpdateWaterFx(fighter);
    BtlFx_UpdateRushBurst(fighter);
    showBodyEffects(fighter);
    flashAgain(fighter);
    if (BtlChar_TestFxBit(fighter, kFxFootImpact))
        BtlFx_SpawnImpact(fighter, 13, kNodeWaist, fighter->pose.direction);
    updateFace(fighter);
    updateParts(fighter);
    BtlFx_SpawnPartFlashes(fighter);
    BtlFx_PushBack(fighter);
    shakeByMotion(fighter);
    BtlFx_UpdateCharaFx(fighter);
}

// Techniques darken the stage, for some of their motion only.
static void askForDark(BtlChar *fighter)
{
    // kFxDark asks for darkness at once, unless the technique keeps the stage bright. The class is
    // compared with kFirstSlot before BtlSuper_GetMoreFlags is asked, as lower slots are not
    // techniques.
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    const bool staysBright =
        slot >= BtlSuperBlock::kFirstSlot && BtlSuper_GetMoreFlags(fighter, slot) & BtlSuperBlock::kKeepsStageBright;
    if (BtlChar_TestFxBit(fighter, kFxDark) && !staysBright)
        BtlChar_SetFxBit(fighter, kFxDarkStage);
    // With kFxDarkByMotion the darkness waits for the kBegins event. kFlagDarkens remembers that
    // the event has come and is dropped together with the bit, so that the next motion has to wait
    // again.
    if (!BtlChar_TestFxBit(fighter, kFxDarkByMotion)) {
        BtlChar_ClearFlag(fighter, kFlagDarkens);
        return;
    }
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kBegins))
        BtlChar_SetHeldFlag(fighter, kFlagDarkens);
    if (BtlChar_TestFlag(fighter, kFlagDarkens))
        BtlChar_SetFxBit(fighter, kFxDarkStage);
}

void BtlFx_UpdateRoster()
{
    constexpr Real kFade = 0.2_r;

    // The stage is dark if at least one fighter asks for it. If one stops on the frame another
    // begins, both values are true and no fade starts; nor does one start when a second fighter
    // joins in.
    bool isDark = false, wasDark = false;
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        // Must come before the bit is read, as it is what sets kFxDarkStage for this frame.
        askForDark(fighter);
        isDark |= BtlChar_TestFxBit(fighter, kFxDarkStage) != 0;
        wasDark |= BtlChar_TestPrevFxBit(fighter, kFxDarkStage) != 0;
    }
    // Runs after the loop, when both values cover the whole roster. The second argument is 0 on
    // turning dark and 1 on turning bright again.
    if (isDark != wasDark)
        StgTint_Start(kTintDark, !isDark, kFade);
}

void BtlFx_UpdateAfterHits(BtlChar *fighter)
{
    constexpr i32 kSound = 70;

    if (BtlChar_TestFxBit(fighter, kFxFlash))
        BtlObjFlash_Start(BtlChar_GetObj(fighter), 0);
    // BtlFx_SpawnHit may set kFxHit itself, so a test of that bit gives another answer after this
    // call than before it.
    BtlFx_SpawnHit(fighter);
    if (BtlChar_TestFxBit(fighter, kFxGuardCrush)) {
        BtlFx_SpawnImpact(fighter, 14, kNodeNeck, fighter->pose.direction);
        BtlCharSnd_PlayCommon(fighter, kSound);
    }
    BtlFx_SpawnClashFlash(fighter);
}

void BtlFx_UpdatePostScene(BtlChar *fighter)
{
    // Neither bit is tested for being new, so both effects are asked for on each call that finds
    // them set.
    if (BtlChar_TestFxBit(fighter, kFxAbsorbHands))
        EftAbsorb_StartHands(fighter->objectId, 1.0_r);
    if (BtlChar_TestFxBit(fighter, kFxDeflects))
        BtlFx_SpawnImpact(fighter, 11, kNodeChest, fighter->effects.deflectDirection);
}

void BtlFx_UpdateLate(BtlChar *fighter)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    // Cleared and worked out again on each call, so the flag does not outlast the blocked view.
    // camera.stageBlocked has to be up to date by then.
    object->flags &= ~BtlObj::kMayBeSeenThrough;
    if (fighter->camera.stageBlocked && !BtlChar_TestFlag(fighter, kFlagNotSeenThrough))
        object->flags |= BtlObj::kMayBeSeenThrough;
}
