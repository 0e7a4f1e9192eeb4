// The Sim's board. Its message window tells what the player can choose and what happens; these are the numbers and
// words around it.
#include "main/progress.h"
#include "modes/sim/day.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

// Gives the answer or menu entry under the cursor. For the items it reads all three slots in one
// line and ignores the cursor, so moving there changes nothing. Other states give an empty text.
static std::string readChoice()
{
    constexpr const char *kAnswers[] = {"Yes", "No"};
    constexpr const char *kMenu[] = {"Close the menu", "Items", "Quit"};
    const i32 cursor = gSimDay->cursors[gSimDay->state];
    if (gSimDay->state == kSimQuestion)
        return word(kAnswers, cursor);
    if (gSimDay->state == kSimMenu)
        return word(kMenu, cursor);
    if (gSimDay->state != kSimItems)
        return "";
    std::string items;
    for (i32 slot = 0; slot < 3; slot++) {
        // A negative number is an empty slot and leaves no comma behind.
        if (const i32 item = SimDay_GetCarriedItem(slot); item >= 0)
            items += (items.empty() ? "" : ", ") + Narration_ItemName(gSimDay->itemNames, item);
    }
    return items;
}

void narrateSimDay()
{
    static i32 day = -1;
    static std::string said;
    // Resetting the day makes the next board tell its numbers even if the day is still the same.
    if (!gSimDay || !gProgress) {
        day = -1;
        return said.clear();
    }
    // The menu and the items belong to the window and not to the board, so the turn is asked of a
    // different player entry.
    const bool isMenu = gSimDay->state == kSimMenu || gSimDay->state == kSimItems;
    if (!hasTurn(*SimDay_GetPlayer(isMenu ? kSimWindow : kSimBoard), gSimDay->screen.flags & SimDayWork::kMonitorOff))
        return;
    const SimProgress &sim = gProgress->sim;
    // The day is stored only in the action state, because the exchange comes after that test. A
    // day that begins in another state is therefore told once the action state is reached. Day 0
    // is spoken as 1.
    if (gSimDay->state == kSimAction && std::exchange(day, sim.simDay) != sim.simDay)
        say_item(phrase("Day %d. Health %d, attack %d, defence %d, %d points", sim.simDay + 1, sim.simHealth,
                        sim.simAttack, sim.simDefence, SimDay_GetStat(kSimScore, 0)));
    Narration_SayChanged(&said, readChoice());
}
