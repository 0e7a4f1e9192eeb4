// The points that a battle has brought. The screens write their bonuses with the game's font, which is read anyway.
#include "modes/sim/result.h"
#include "modes/story/result.h"
#include "modes/ultimate/ladder/result.h"
#include "modes/ultimate/missions/result.h"
#include "modes/ultimate/survival/result.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static const ResultScreen *findResult()
{
    if (gMisResult)
        return &gMisResult->result;
    if (gSurvResult)
        return &gSurvResult->result;
    if (gUbResult)
        return &gUbResult->result;
    return gSimResult ? &gSimResult->result : nullptr;
}

// A lost battle has none to count.
static bool isStoryCounted()
{
    if (!gHistResult)
        return false;
    const bool isLost = gHistResult->flags & HistResultWork::kLost;
    return isLost ? !gHistResult->jingle && hasTurn(gHistResult->player) : gHistResult->state == kResultShowsPoints;
}

void narrateResults()
{
    constexpr i32 kPointUnit = 100;
    static bool isSaid;
    const ResultScreen *result = findResult();
    const bool isCounted = result ? result->phase == kResultBrowsing : isStoryCounted();
    if (!result && !gHistResult)
        isSaid = false;
    if (!isCounted || std::exchange(isSaid, true))
        return;
    const i32 points = result ? result->sheet.total * kPointUnit : gHistResult->points;
    PortA11y_Say(phrase("%d points. X to go on", points).c_str(), 0);
    gNarration.isAfterHeading = true; // the bonuses come right after it
}
