/*
 * Stores how a battle ended and answers questions about it. Flags and reasons are set together;
 * finishing then adds the event summary, the clock and the wins that a reason gives, and the
 * queries test bits of that one shared result. A given win reaches the flags only on finishing, so
 * the winner queries can miss it before then.
 */
#include "battle/result.h"

#include "battle/replay.h"
#include "battle/work.h"

#include <algorithm>
#include <iterator>

namespace {

// What the summary says about side 0: a bit for each event that was raised.
constexpr struct {
    // A bit may stand in several rows, and one raised event is enough to set it: bit 25 is set by
    // the first technique event or by the second.
    u8 bit;
    u8 event;
} kSummary[] = {
    {0, kEventFinish3},
    {1, kEventFinish2},
    {2, kEventFinish1},
    {4, kEventNarrowWin},
    {9, kEventHitInMotion},
    {10, kEventCrushedGuard},
    {13, kEventHitFullSmash},
    {15, kEventHitDashSmash},
    {16, kEventHitVanishingSmash},
    {17, kEventHitLateBlow},
    {18, kEventHitFlyingKick},
    {19, kEventHitLiftStrike},
    {24, kEventHitChargedKiBlast},
    {25, kEventTechnique},
    {25, kEventTechnique + 1},
    {26, kEventTechnique + 2},
    {26, kEventTechnique + 3},
    {27, kEventTechnique + 4},
    {28, kEventMaxPower},
    {31, kEventHitThrow},
    {32, kEventDodged},
    {33, kEventBurst},
    {34, kEventEvasionAttack},
    {35, kEventGuardKnockedBack},
    {36, kEventDodge},
    {39, kEventDeflected},
    {41, kEventGaugeStolen},
    {42, kEventFirstHit},
    {44, kEventBlastFull},
    {46, kEventWonStruggle},
    {47, kEventWonBlows},
};

bool hasNoItems(i32 side)
{
    for (i32 i = 0; i < BattleSide_GetMemberCount(side); i++) {
        const ItemSet &set = BattleSide_GetMember(side, i)->items;
        // One item of one member is enough for a no; a stored 0 is an empty place.
        if (std::any_of(std::begin(set.items), std::end(set.items), [](u16 item) { return item != 0; }))
            return false;
    }
    return true;
}

bool wasEachRaised(i32 first, i32 last)
{
    for (i32 event = first; event <= last; event++) {
        if (!BtlEvent_WasRaised(0, event))
            return false;
    }
    return true;
}

u64 collectEvents()
{
    u64 summary = 0;
    // The value is widened before the shift because the bits go up to 47, beyond what 32 bits can
    // hold.
    const auto add = [&summary](i32 bit, bool on) { summary |= u64{on} << bit; };
    for (const auto &row : kSummary)
        add(row.bit, BtlEvent_WasRaised(0, row.event));
    // Here the bit stands for an event that did not happen, as with bit 37, so a battle without
    // events still has a summary other than 0.
    add(3, !BtlEvent_WasRaised(0, kEventHurt));
    // Both ends are included, so all five events from kEventHitSmash on must have been raised.
    add(8, wasEachRaised(kEventHitSmash, kEventHitSmash + 4));
    add(37, !BtlEvent_WasRaised(0, kEventLies));
    add(40, !BtlEvent_WasRaised(0, kEventMemberChanged) && BattleSide_GetMemberCount(0) >= 2);
    add(45, hasNoItems(0));
    return summary;
}

i32 hasFlag(u32 flags)
{
    return (Battle_GetResult()->flags & flags) != 0;
}

i32 hasReason(u32 reasons)
{
    return (Battle_GetResult()->reason & reasons) != 0;
}

} // namespace

void BattleResult_Clear()
{
    *Battle_GetResult() = {};
}

void BattleResult_Set(u32 flags, u32 reason)
{
    BattleResult *result = Battle_GetResult();
    result->flags = flags;
    result->reason = reason;
    // This tests the reason stored just above, so it has to come last. kWatchAgain turns playback
    // on, kFightAgain alone turns it off, and other reasons leave it as it was.
    if (Battle_IsRematchRequested())
        BattleReplay_SetActive(hasReason(BattleResult::kWatchAgain));
}

void BattleResult_Finish()
{
    BattleResult *result = Battle_GetResult();
    result->eventSummary = collectEvents();
    result->clock = *BtlSeq_GetClock();
    result->aborted = BattleResult_IsAborted();
    // Given wins are added to the flags already there and nothing is cleared, so the bits of both
    // sides can end up set.
    if (hasReason(BattleResult::kSide1Given))
        result->flags |= BattleResult::kSide1Won;
    if (hasReason(BattleResult::kSide0Given))
        result->flags |= BattleResult::kSide0Won;
}

void BattleResult_CountFrame()
{
    if (BtlEvent_IsNew(0, kEventKnockedOutOther))
        Battle_GetResult()->knockOuts++;
}

BattleResult *BattleResult_GetPtr()
{
    return Battle_GetResult();
}

u32 BattleResult_GetFlags()
{
    return Battle_GetResult()->flags;
}

u32 BattleResult_GetReason()
{
    return Battle_GetResult()->reason;
}

u64 BattleResult_GetEventSummary()
{
    return Battle_GetResult()->eventSummary;
}

i32 BattleResult_HasWinner()
{
    return hasFlag(BattleResult::kSide0Won | BattleResult::kSide1Won);
}

i32 BattleResult_GetWinnerSide()
{
    // The result is 0 for no winner and for both bits set, too. BattleResult_HasWinner tells a win
    // of side 0 from no win at all.
    return hasFlag(BattleResult::kSide1Won) && !hasFlag(BattleResult::kSide0Won);
}

i32 BattleResult_IsPlayerWin()
{
    const i32 mode = Battle_GetMode();
    // Split screen, story and mission count as a win whatever the flags say; elsewhere side 0 must
    // have won.
    return Battle_IsSplitScreen() || mode == kModeStory || mode == kModeMission || hasFlag(BattleResult::kSide0Won);
}

i32 BattleResult_IsAborted()
{
    return hasFlag(BattleResult::kAborted);
}

i32 BattleResult_IsKo()
{
    return hasReason(BattleResult::kKo);
}

i32 BattleResult_IsTimeUp()
{
    return hasReason(BattleResult::kTimeUp);
}

i32 BattleResult_IsRingOut()
{
    return hasReason(BattleResult::kRingOut);
}

i32 BattleResult_IsInputOver()
{
    return hasReason(BattleResult::kInputRanOut);
}

i32 BattleResult_IsReasonBit20()
{
    return hasReason(1 << 20);
}

i32 BattleResult_IsWinGiven()
{
    return hasReason(BattleResult::kSide0Given | BattleResult::kSide1Given);
}

i32 Battle_IsRematchRequested()
{
    return hasReason(BattleResult::kFightAgain | BattleResult::kWatchAgain);
}

i32 BattleResult_IsPerfect()
{
    // Without a winner the side is 0, so the answer is then about side 0.
    return !BtlEvent_WasRaised(BattleResult_GetWinnerSide(), kEventHurt);
}

i32 BattleResult_HitFirst(i32 side)
{
    return BtlEvent_WasRaised(side, kEventFirstHit);
}
