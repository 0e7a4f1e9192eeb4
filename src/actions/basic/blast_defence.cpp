// What a fighter does against ki blasts while he stands: he strikes them away, sends them back or takes them in.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"

// Each handler starts its motion on entry, sets on every update the flags that tell how blasts are
// met, and picks what follows in the decide phase. Deflecting runs for a few waves that a further
// request renews, reflecting for one motion, and absorbing for as long as the guard is asked for.
// All three share the same braking and search for the ground.
constexpr i32 kWaves = 249, kWavesBack = 250; // motions

static void stay(BtlChar *fighter)
{
    BtlAct_Brake(fighter);
    BtlChar_SetFlag(fighter, kFlagBobs);
    BtlActMove_FindGround(fighter);
}

static void followCommon(BtlChar *fighter)
{
    BtlDecide_Common(fighter, kMayCollapse | kMayTire);
    BtlDecide_Follow(fighter);
}

namespace {

constexpr i32 kWaveCount = 4;

// Lives in the fighter's action locals, so it lasts from one call to the next. It includes the
// wave now playing.
i32 &wavesLeft(BtlChar *fighter)
{
    return fighter->actionLocals[0];
}

void decideInWaves(BtlChar *fighter)
{
    // The order counts: without the guard the number falls to 0 even if a deflection is asked for
    // in the same call, and the wave under way becomes the last.
    if (BtlDecide_Asks(fighter, kAskDeflect))
        wavesLeft(fighter) = kWaveCount;
    if (!BtlDecide_Asks(fighter, kAskGuard))
        wavesLeft(fighter) = 0;
    if (BtlChar_TestFlag(fighter, kFlagAnimationEnded)) {
        // With 4 at the start, the first three ends of a motion find 4, 3 and 2 and swap to the
        // other wave; the fourth finds 1 and goes to neutral, so four waves play.
        if (wavesLeft(fighter)-- > 1)
            BtlAnim_Request(fighter, fighter->animation == kWaves ? kWavesBack : kWaves, 0.0_r);
        else
            BtlAct_Request(fighter, kActionNeutral);
    }
    followCommon(fighter);
}

} // namespace

void BtlAct_DeflectHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kWaves, kBlend);
        wavesLeft(fighter) = kWaveCount;
    } else if (phase == kActUpdate) {
        BtlAnim_Advance(fighter, 0);
        stay(fighter);
        BtlChar_SetFlags(fighter, {kFlagDeflectsBalls, kFlagDeflectsOthers});
    } else if (phase == kActDecide) {
        decideInWaves(fighter);
    }
}

void BtlAct_ReflectHandler(BtlChar *fighter, BtlActPhase phase)
{
    constexpr i32 kReflects = 253, kShout = 5;

    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kReflects, kBlend);
        BtlChar_PlayVoice(fighter, kShout);
    } else if (phase == kActUpdate) {
        BtlAct_PlayThen(fighter, kActionNeutral);
        stay(fighter);
        BtlChar_SetFlag(fighter, kFlagReflects);
    } else if (phase == kActDecide) {
        // Of the three defences only this one offers jumps, dashes and the chase as ways out.
        BtlDecide_Main(fighter, kMayJump | kMayDashFar | kMayAscend | kMayDescend | kMayChase);
        BtlDecide_Follow(fighter);
    }
}

void BtlAct_AbsorbHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        BtlAnim_Play(fighter, kWaves, kBlend);
        BtlCharSnd_PlayCommon(fighter, kCommonHop);
    } else if (phase == kActUpdate) {
        // The first wave plays once and passes into the second, which loops until the guard is let
        // go.
        if (fighter->animation == kWavesBack)
            BtlAnim_AdvanceLoop(fighter, 0);
        else
            BtlAnim_AdvanceThen(fighter, 0, kWavesBack, kBlend);
        stay(fighter);
        BtlChar_SetFlag(fighter, kFlagAbsorbs);
    } else if (phase == kActDecide) {
        // Does not wait for the end of a motion, unlike the count of waves when deflecting.
        if (!BtlDecide_Asks(fighter, kAskGuard))
            BtlAct_Request(fighter, kActionNeutral);
        followCommon(fighter);
    }
}
