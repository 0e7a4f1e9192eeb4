/*
 * Runs the clash between two fighters as a state machine that advances by one step per update,
 * with its state in gBtlChars->clash. While no clash runs, the actions of both fighters are
 * compared, and a matching pair starts an exchange, blows or a beam struggle in that same update.
 * Blows are handled here; the other two kinds go to BtlClash_UpdateExchange and
 * BtlClash_UpdateBeams. A state of 0 ends the clash, and flags tell a fighter left behind to leave
 * its action. Tag battles take a path of their own through TagClash_Update.
 */
#include "battle/hits/clash.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"

// Blows take 6 to 8, between the beams' 1 to 5 and the exchange's 9 to 11. updateTwo picks the
// handler by these ranges, so a new state must keep them apart, and kExchange must equal the
// exchange's own first state.
enum State { kBlows = kClashLastBeams + 1, kBlowsRun, kBlowsDecided, kExchange, kLastExchange = 11 };

constexpr i32 kWinVoice = 25;

bool BtlClash_Struggles(const BtlChar *fighter)
{
    return BtlCharApi_IsInBeamClash(fighter->objectId);
}

bool BtlClash_ExchangesBlows(const BtlChar *fighter)
{
    return BtlAct_GetCurrent(fighter) == kActionClashBlows;
}

void BtlClash_LeaveBlows(BtlChar *fighter)
{
    if (BtlClash_ExchangesBlows(fighter))
        BtlChar_SetFlag(fighter, kFlagWonBlows);
}

void BtlClash_LeaveStruggle(BtlChar *fighter)
{
    if (BtlClash_Struggles(fighter))
        BtlChar_SetHeldFlag(fighter, kFlagLeaveStruggle);
}

void BtlClash_EndBlows(BtlChar *winner, BtlChar *loser)
{
    BtlChar_SetFlag(winner, kFlagWonBlows);
    BtlChar_SetFlag(loser, kFlagLostBlows);
    BtlChar_PlayVoice(winner, kWinVoice);
    BtlChar_RaiseFirstHit(winner);
}

// The second one of a tie on even frames.
bool BtlClash_SecondWinsBlows(const BtlChar *first, const BtlChar *second)
{
    // A tie is settled by the parity of the frame, so calls on different frames may name different
    // winners.
    if (first->clashCount == second->clashCount)
        return BtlChar_FrameMod(2) == 0;
    return second->clashCount > first->clashCount;
}

static i32 runBlows(BtlClashWork *work, BtlChar *first, BtlChar *second)
{
    constexpr i32 kSecondVoiceAt = 15, kFrames = 75;

    if (work->blowFrames == 0)
        BtlChar_PlayVoice(first, kBlowVoice);
    else if (work->blowFrames == kSecondVoiceAt)
        BtlChar_PlayVoice(second, kBlowVoice);
    // Counts 0 to 75 and then returns to 0, which ends the blows on the 76th update. That 0 also
    // tells the decided state that it is on its first pass.
    work->blowFrames = work->blowFrames < kFrames ? work->blowFrames + 1 : 0;
    if (BtlClash_ExchangesBlows(first) && BtlClash_ExchangesBlows(second))
        return work->blowFrames ? kBlowsRun : kBlowsDecided;
    BtlClash_LeaveBlows(first);
    BtlClash_LeaveBlows(second);
    return 0;
}

static i32 updateBlows(i32 state, BtlChar *first, BtlChar *second)
{
    BtlClashWork *work = &gBtlChars->clash;
    if (state == kBlows) {
        work->blowFrames = 0;
        ChrCam_RequestCut(first, kSharedCut, kBlowCut);
        return kBlowsRun;
    }
    if (state == kBlowsRun)
        return runBlows(work, first, second);
    // The winner is picked once; later passes only wait until one of the two has left the action.
    if (work->blowFrames++ == 0) {
        work->blowWinner = BtlClash_SecondWinsBlows(first, second);
        BtlClash_EndBlows(work->blowWinner ? second : first, work->blowWinner ? first : second);
        ChrCam_EndCut(first);
    }
    return BtlClash_ExchangesBlows(first) && BtlClash_ExchangesBlows(second) ? kBlowsDecided : 0;
}

static i32 findClash(BtlChar *first, BtlChar *second)
{
    const i32 action = BtlAct_GetCurrent(first);
    if (action == kActionClashVanish && BtlAct_GetCurrent(second) == kActionClashVanish)
        return kExchange;
    if (BtlClash_ExchangesBlows(first) && BtlClash_ExchangesBlows(second))
        return kBlows;
    return BtlClash_Struggles(first) && BtlClash_Struggles(second) ? kClashBeams : 0;
}

static i32 updateBeamState(i32 state, BtlChar *first, BtlChar *second)
{
    const i32 next = BtlClash_UpdateBeams(state, first, second);
    // The step has already run, but its result is dropped once either fighter no longer struggles.
    if (BtlClash_Struggles(first) && BtlClash_Struggles(second))
        return next;
    BtlClash_LeaveStruggle(first);
    BtlClash_LeaveStruggle(second);
    return 0;
}

static void updateTwo()
{
    BtlClashWork *work = &gBtlChars->clash;
    BtlChar *first = BtlChar_Get(0), *second = BtlChar_Get(1);
    if (!work->state)
        work->state = findClash(first, second);
    if (!work->state) {
        // At most one of the two can be in a struggle here, and at most one in blows, since a pair
        // would have started a clash.
        for (BtlChar *fighter : {first, second}) {
            BtlClash_LeaveStruggle(fighter);
            BtlClash_LeaveBlows(fighter);
        }
    } else if (work->state <= kClashLastBeams) {
        work->state = updateBeamState(work->state, first, second);
    } else if (work->state < kExchange) {
        work->state = updateBlows(work->state, first, second);
    } else {
        work->state = BtlClash_UpdateExchange(work->state, &work->exchange, first, second);
    }
}

void BtlClash_Update()
{
    if (TagBattle_Active())
        TagClash_Update();
    else
        updateTwo();
}
