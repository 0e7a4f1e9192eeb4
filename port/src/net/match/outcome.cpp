/*
 * Hands the state of the battle to the online observers blank by blank, and shows what a ranked
 * match brought. Blanks that run again after a rollback were observed before, so only the ranked
 * observer gets them, marked as such.
 */
#include "net/match/outcome.h"

#include "battle/result.h"
#include "net/match/match.h"
#include "online/ranked_match.h"
#include "stages/breakables/breakables.h"
#include "ui/overlay.h"
#include "watch/traces/battle_state.h"

#include <cstdio>

namespace {

// The seat that gave the battle up in its pause menu, or -1.
i32 quitter(i32 result)
{
    const i32 pad = result & BattleResult::kAborted ? Port_RankedPauseAbortPad() : -1;
    return pad < 0 ? -1 : pad == sMe;
}

void show(i32 total, i32 change)
{
    std::fprintf(stderr, "klw: net: ranked result: %+d points, total %d\n", change, total);
    Port_UiRankedSettlement(total, change);
}

void showSettlement()
{
    // Keeps a settlement from being shown at every blank. Applied shows it once; a review after
    // that keeps the mark, so applied again shows nothing new. Any other state clears it for the
    // next match.
    static bool isShown;
    i32 total, change;
    const i32 state = Port_RankedResult(&total, &change);
    if (state == kRankedApplied && !isShown)
        show(total, change);
    isShown = state == kRankedApplied || (state == kRankedUnderReview && isShown);
}

} // namespace

void Outcome_Report(u32 blank, u32 confirmed, bool runsAgain)
{
    i32 result;
    const i32 state = Port_BattleOutcome(&result);
    if (!runsAgain) {
        Port_OnlineDuelObserve(state, result, blank, confirmed, 0, sNet.seed, sNet.names[0].text, sNet.names[1].text);
        Port_RankedObserveRock(state, Port_RankedRockEvent(), blank, confirmed);
    }
    if (!Port_RankedActive())
        return;
    Port_RankedObserve(state, result, blank, confirmed, runsAgain, quitter(result));
    if (!runsAgain)
        showSettlement();
}

void Outcome_ShowEarlier()
{
    i32 total, change;
    if (Port_RankedTakeSettlement(&total, &change) == 1)
        show(total, change);
}
