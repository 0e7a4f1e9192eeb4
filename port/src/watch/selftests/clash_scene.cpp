// Two fighters of a tag-team battle exchange blows in the air, to the end or until one is called away.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/hits/clash.h"
#include "battle/hits/responses.h"
#include "battle/hits/tag_exchange.h"
#include "battle/tag.h"
#include "watch/selftests/checks.h"
#include "watch/selftests/roster.h"

namespace {

// Results of a step: the caller goes on as long as it gets -1.
constexpr i32 kGoOn = -1, kPassed = 0, kFailed = 3;

struct {
    i32 ticks;
    i32 rival; // of the first fighter; 0 before the scene begins
    bool entered, cancelled, outsiderStaysOut;
} sScene;

// The rival is the last seat, and storing it also marks the scene as begun. Old contests and pairs
// are cleared first, since they could keep the new one from being admitted.
i32 begin(bool isInterrupted)
{
    sScene.rival = TagBattle_Count() - 1;
    TagClash_Reset();
    TagBattle_ResetPairs();
    Roster_Face(0, sScene.rival);
    if (!TagClash_BeginVanish(0, sScene.rival))
        return kFailed;
    for (const i32 actor : {0, sScene.rival}) {
        BtlChar_SetHeldFlag(BtlChar_Get(actor), kFlagMaxPower);
        BtlAct_Request(BtlChar_Get(actor), kActionClashVanish);
    }
    std::printf("tag aerial scene: started pair=0/%d interrupt=%d\n", sScene.rival, isInterrupted);
    return kGoOn;
}

// Provokes the interference: a throw at the rival is started in the middle of the exchange, after
// which the pair and the target of fighter 0 must be unchanged and fighter 2 unpaired.
bool staysOut()
{
    constexpr i32 kOutsider = 2, kSlot = 2;

    const i32 target = TagBattle_Target(0);
    BtlColl_StartThrow(BtlChar_Get(kOutsider), BtlChar_Get(sScene.rival), kSlot, 0);
    return TagBattle_Target(0) == target && TagBattle_Pair(kOutsider) < 0 && TagBattle_Pair(0) == sScene.rival;
}

bool areBoth(bool (*is)(const BtlChar *))
{
    return is(BtlChar_Get(0)) && is(BtlChar_Get(sScene.rival));
}

// Without `entered`, a contest that broke off before any exchange would pass for a finished one.
// Both fighters must also be done vanishing, because finish() checks that they are visible.
bool isOver()
{
    return sScene.entered && sTagExchanges[0].owner < 0 && sTagExchanges[sScene.rival].owner < 0 &&
           areBoth([](const BtlChar *fighter) { return !BtlClash_IsVanishing(fighter); });
}

i32 finish(bool isInterrupted)
{
    constexpr i32 kExchanges = 7;

    const bool isVisible = areBoth([](const BtlChar *fighter) { return !BtlChar_TestFlag(fighter, kFlagVanished); });
    const bool isMobile = areBoth([](const BtlChar *fighter) { return !BtlChar_TestFlag(fighter, kFlagFlying); });
    // The count is read from the record after its owner has been released. It must be 7 unless the
    // scene was interrupted, when the cancellation itself is enough.
    const i32 count = sTagExchanges[0].exchange.count;
    const bool isDone = isInterrupted ? sScene.cancelled : count == kExchanges;
    const bool isRight = isVisible && isMobile && isDone && sScene.outsiderStaysOut;
    std::printf("tag aerial scene: %s ticks=%d pair=0/%d visible=%d mobile=%d outsider=%d exchanges=%d\n",
                verdictOf(isRight), sScene.ticks, sScene.rival, isVisible, isMobile, sScene.outsiderStaysOut, count);
    return isRight ? kPassed : kFailed;
}

void report()
{
    const BtlChar *first = BtlChar_Get(0), *second = BtlChar_Get(sScene.rival);
    std::printf("tag aerial scene: tick=%d actions=%x/%x state=%d count=%d flags=%d/%d\n", sScene.ticks, first->action,
                second->action, sTagExchanges[0].state, sTagExchanges[0].exchange.count,
                BtlChar_TestFlag(first, kFlagExchangeAnswered), BtlChar_TestFlag(second, kFlagExchangeAnswered));
}

} // namespace

// Called once per tick. The first call sets the scene up, later ones advance it until the result
// is 0 for a pass or 3 for a failure.
i32 TagClash_SceneStep(i32 interrupt)
{
    constexpr i32 kReportEvery = 120, kLongest = 900;

    if (!sScene.rival)
        return TagBattle_Count() > 2 ? begin(interrupt != 0) : kFailed;
    sScene.ticks++;
    if (areBoth([](const BtlChar *fighter) { return fighter->action == kActionClashExchange; })) {
        // Tried once, on the first tick that both are in the exchange. It has to come before the
        // interruption below, which would end the very pair it tests.
        if (!sScene.entered) {
            sScene.entered = true;
            sScene.outsiderStaysOut = staysOut();
            if (!sScene.outsiderStaysOut)
                return kFailed;
        }
        if (interrupt && !sScene.cancelled) {
            sScene.cancelled = true;
            BtlAct_Request(BtlChar_Get(0), kActionNeutral);
        }
    }
    if (isOver())
        return finish(interrupt != 0);
    if (sScene.ticks % kReportEvery == 0)
        report();
    // The end is looked for first, so a scene that finishes on tick 900 still counts. Progress
    // lines appear at ticks 120, 240 and so on up to 840.
    if (sScene.ticks < kLongest)
        return kGoOn;
    std::puts("tag aerial scene: FAIL stalled");
    return kFailed;
}
