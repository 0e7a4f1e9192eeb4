// The fighters' gauges, for players who ask for them, and who has won.
#include "battle/queries/gauges.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "battle/result.h"
#include "battle/tag.h"
#include "hud/hud.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"
#include "ui/panels.h"

#include <algorithm>
#include <utility>

// A gauge consists of bars. What is left of one counts as a tenth.
static std::string readBars(i32 value, i32 tenthOfBar)
{
    // Rounds down, but a remnant still counts as one tenth. With a tenth of 1000, 25400 reads as
    // "2.5", 20000 as "2", 300 as "0.1" and 0 as "0".
    const i32 tenths = value <= 0 ? 0 : std::max(value / tenthOfBar, 1);
    return tenths % 10 ? phrase("%d.%d", tenths / 10, tenths % 10) : std::to_string(tenths / 10);
}

static void sayGauges(i32 side)
{
    constexpr i32 kHealthTenth = BtlGauge::kHealthBar / 10, kKiTenth = BtlGauge::kKiBar / 10, kKiBars = 5;
    const i32 fighter = BtlCharApi_GetObjIdOfPlayer(side);
    // The strings from readBars live until this whole statement ends, so their c_str pointers hold
    // while phrase uses them.
    std::string text = phrase("Player %d: health %s of %s bars, ki %s of %d, blast %d of %d", side + 1,
                              readBars(BtlCharApi_GetHp(fighter), kHealthTenth).c_str(),
                              readBars(BtlCharApi_GetHpMax(fighter), kHealthTenth).c_str(),
                              readBars(BtlCharApi_GetKi(fighter), kKiTenth).c_str(), kKiBars,
                              BtlCharApi_GetBlast(fighter) / BtlGauge::kBlastStock,
                              BtlCharApi_GetBlastMax(fighter) / BtlGauge::kBlastStock);
    if (BtlSide_IsPoweredUp(side))
        text += phrase(", max power");
    if (const i32 alive = BtlSide_CountAlive(side); alive > 1)
        text += phrase(", %d fighters still up", alive);
    PortA11y_Say(text.c_str(), kSayInterrupts);
}

// Speaks at the one call in which an open battle becomes decided. An old result at the start
// leaves isOpen false and is passed over; once it is cleared isOpen turns true, the next winner or
// draw is said, and isOpen is false again.
static void sayOutcome()
{
    static bool isOpen; // what a battle begins with is the last one's outcome
    const bool isDraw = BattleResult_GetFlags() & BattleResult::kDraw;
    const bool isDecided = BattleResult_HasWinner() || isDraw;
    // Has to run before any return, or isOpen would miss a change.
    const bool wasOpen = std::exchange(isOpen, gNarration.isInBattle && !isDecided);
    if (!wasOpen || !isDecided || BattleResult_IsAborted()) // who left a lesson hasn't lost it
        return;
    if (TagBattle_Active()) // its menu begins with the winner
        return;
    // The draw is asked first, since only without one is there a winning side to name.
    const std::string text = isDraw ? phrase("A draw") : phrase("Player %d wins", BattleResult_GetWinnerSide() + 1);
    PortA11y_Say(text.c_str(), kSayInterrupts);
}

// Other narrators use this too, as the sign that a fight is on screen. gHud is checked before its
// flags are read, as it may be null.
bool areGaugesShown()
{
    return PortPanels_BattleActive() && gHud && gHud->showFlags & HudWork::kGauges;
}

void narrateGauges()
{
    static bool wereShown;
    // Comes before the gauges are looked at, so that the outcome is followed even while they are
    // hidden.
    sayOutcome();
    const bool areShown = areGaugesShown();
    if (std::exchange(wereShown, areShown) != areShown)
        PortA11y_Note(areShown ? "gauges on screen" : "gauges gone");
    // Asked at every call, even without gauges, because it counts frames for the test and tells
    // the touchpad whether a fight is on. An open menu only changes what the touchpad does: a
    // request by key is still answered while the gauges are shown.
    const i32 player = PortA11y_GaugesAsked(areShown && !btl_menu_shown());
    if (player && areShown)
        sayGauges(player - 1);
    else if (player)
        PortA11y_Note("gauges asked for outside a fight");
}
