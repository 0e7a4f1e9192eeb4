#include "battle/hits/clash.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/tag.h"
#include "cameras/cut_camera.h"

enum State { kBeams = 1, kLastBeams = 5, kBlows, kBlowsRun, kBlowsDecided, kExchange, kLastExchange = 11 };

constexpr i32 kBlowCut = 6, kStrikeVoice = 24, kWinVoice = 25;

static bool struggles(const BtlChar *fighter)
{
    return BtlCharApi_IsInBeamClash(fighter->objectId);
}

static bool exchangesBlows(const BtlChar *fighter)
{
    return BtlAct_GetCurrent(fighter) == kActionClashBlows;
}

static void leaveBlows(BtlChar *fighter)
{
    if (exchangesBlows(fighter))
        BtlChar_SetFlag(fighter, kFlagWonBlows);
}

static void leaveStruggle(BtlChar *fighter)
{
    if (struggles(fighter))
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
static bool secondWinsBlows(const BtlChar *first, const BtlChar *second)
{
    if (first->clashCount == second->clashCount)
        return BtlChar_FrameMod(2) == 0;
    return second->clashCount > first->clashCount;
}

static i32 runBlows(BtlClashWork *work, BtlChar *first, BtlChar *second)
{
    constexpr i32 kSecondVoiceAt = 15, kFrames = 75;

    if (work->blowFrames == 0)
        BtlChar_PlayVoice(first, kStrikeVoice);
    else if (work->blowFrames == kSecondVoiceAt)
        BtlChar_PlayVoice(second, kStrikeVoice);
    work->blowFrames = work->blowFrames < kFrames ? work->blowFrames + 1 : 0;
    if (exchangesBlows(first) && exchangesBlows(second))
        return work->blowFrames ? kBlowsRun : kBlowsDecided;
    leaveBlows(first);
    leaveBlows(second);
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
    if (work->blowFrames++ == 0) {
        work->blowWinner = secondWinsBlows(first, second);
        BtlClash_EndBlows(work->blowWinner ? second : first, work->blowWinner ? first : second);
        ChrCam_EndCut(first);
    }
    return exchangesBlows(first) && exchangesBlows(second) ? kBlowsDecided : 0;
}

static i32 findClash(BtlChar *first, BtlChar *second)
{
    const i32 action = BtlAct_GetCurrent(first);
    if (action == kActionClashVanish && BtlAct_GetCurrent(second) == kActionClashVanish)
        return kExchange;
    if (exchangesBlows(first) && exchangesBlows(second))
        return kBlows;
    return struggles(first) && struggles(second) ? kBeams : 0;
}

static i32 updateBeamState(i32 state, BtlChar *first, BtlChar *second)
{
    const i32 next = BtlClash_UpdateBeams(state, first, second);
    if (struggles(first) && struggles(second))
        return next;
    leaveStruggle(first);
    leaveStruggle(second);
    return 0;
}

static void updateTwo()
{
    BtlClashWork *work = &gBtlChars->clash;
    BtlChar *first = BtlChar_Get(0), *second = BtlChar_Get(1);
    if (!work->state)
        work->state = findClash(first, second);
    if (!work->state) {
        for (BtlChar *fighter : {first, second}) {
            leaveStruggle(fighter);
            leaveBlows(fighter);
        }
    } else if (work->state <= kLastBeams) {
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
