// A quick match, and training while its search goes on.
#include "menus/hub/hub.h"

#include "core/settings.h"
#include "menus/hub/parts.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

constexpr i32 kRows = 3;
enum QuickRow : i32 { kBattle, kRegion, kSearch };
enum WaitingRow : i32 { kMe, kPartner, kBegin };

// Asks again when more than 1800 frames have passed: a gap of 1800 is still too short, 1801 is
// enough.
void askForQueues()
{
    constexpr i32 kAskFrames = 1800;
    if (sQv->frame - sQv->queueAskFrame <= kAskFrames)
        return;
    sQv->queueAskFrame = sQv->frame;
    Port_LobbyQueuesAsk();
}

// Changes the value of the given row. The search row, and the region row in a team match, return
// before the sound because nothing has changed.
void changeChoice(i32 row, i32 step)
{
    // A team match keeps its queue from 1 to 3, which searchTagBattle uses to pick the team size.
    // A duel's queue is a switch between 0 and 1, so left and right do the same.
    if (row == kBattle && sQv->quickTeams)
        sQv->search.queue = Ps_Wrap(sQv->search.queue + step, 1, 3);
    else if (row == kBattle)
        sQv->search.queue = !sQv->search.queue;
    else if (row == kRegion && !sQv->quickTeams)
        sQv->region = Ps_Wrap(sQv->region + step, 0, std::size(kRegionNames) - 1);
    else
        return;
    Screen_PlaySound(kScreenMove);
}

// Shoulder buttons go on by ten.
void changeFighter(i32 *fighter)
{
    const u32 repeat = gPad[0].gameRepeat;
    // R1 wins if both shoulder buttons are down. The sign of the step also gives the direction in
    // which Hub_FindFighter looks on when the fighter landed on is not on the disc.
    const i32 step = repeat & kGameR1 ? 10 : repeat & kGameL1 ? -10 : Ps_Side();
    if (!step)
        return;
    *fighter = Hub_FindFighter(*fighter + step, step > 0 ? 1 : -1);
    Screen_PlaySound(kScreenMove);
}

// Leaves for training without ending the search.
void beginTraining()
{
    Screen_PlaySound(kScreenConfirm);
    Port_SettingSave("qvo_spar_me", sQv->sparMe);
    Port_SettingSave("qvo_spar_foe", sQv->sparFoe);
    Port_SettingsWrite();
    Port_LobbyBackground(1);
    // The sign drawn over training reads this copy, with its kind, queue and frame count, so the
    // clock there carries on from the hub's value.
    sBackgroundSearch = sQv->search;
    Qv_Leave(kHubToSparring);
}

} // namespace

// Returns the first fighter on the disc, beginning with the number itself and going round the
// table once at most. If none is found the result is 0.
i32 Hub_FindFighter(i32 number, i32 direction)
{
    constexpr i32 kFighters = 161;
    for (i32 i = 0; i < kFighters; i++) {
        // Two whole tables are added so that a step below zero still gives a valid index: -3
        // becomes 319 % 161 = 158, and 165 becomes 487 % 161 = 4.
        const i32 fighter = (number + i * direction + 2 * kFighters) % kFighters;
        if (ChrTbl_IsOnDisc(fighter, 0, 0))
            return fighter;
    }
    return 0;
}

// Indexed by the region setting, 0 to 8. The order must match kAreas in searchDuel, or the player
// would search in another region than the one shown.
const char *const kRegionNames[9] = {"AUTO",   "NORTH AMERICA", "SOUTH AMERICA", "EUROPE",  "MIDDLE EAST",
                                     "AFRICA", "ASIA",          "OCEANIA",       "ANYWHERE"};

void HubQuickMatch_Input(bool isOpen)
{
    Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubCross, sQv->quickRow == kSearch ? "Search" : "Next");
    Ps_Prompt(kHubTriangle, "Back");
    // Stands before the isOpen check, so the queues are asked for even while the screen takes no
    // input.
    askForQueues();
    if (!isOpen)
        return;
    Ps_Move(&sQv->quickRow, kRows);
    if (const i32 step = Ps_Side())
        changeChoice(sQv->quickRow, step);

    // Start searches from any row, Cross just from the last one. On the rows above, Cross moves
    // down by one, so quickRow can't pass kSearch.
    if (Qv_Pressed(kGameStart) || (Qv_Pressed(kGameCross) && sQv->quickRow == kSearch)) {
        Screen_PlaySound(kScreenConfirm);
        Qv_QuickStart();
    } else if (Qv_Pressed(kGameCross)) {
        sQv->quickRow++;
        Screen_PlaySound(kScreenMove);
    } else if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SetMode(sQv->quickTeams ? kHubTag : kHubHome);
    }
}

void HubQuickMatch_Focus(char *out, i32 size)
{
    if (sQv->quickRow == kRegion) {
        Ps_Copy(out, "Region: ", size);
        Ps_Cat(out, kRegionNames[sQv->region], size);
    } else if (sQv->quickRow == kSearch) {
        Ps_Copy(out, "Search", size);
    } else {
        Ps_Copy(out, sQv->search.queue ? "Battle: teams" : "Battle: one on one", size);
    }
}

void HubWaiting_Input(bool isOpen)
{
    Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubCross, sQv->waitRow == kBegin ? "Start Training" : "Next");
    Ps_Prompt(kHubTriangle, "Back");
    // Qv_SearchNews comes first in the condition because it polls the search; behind !isOpen it
    // would stand still while input is closed. When it returns 1 the screen may already have
    // changed, so the buttons are skipped.
    if (Qv_SearchNews() || !isOpen)
        return;
    Ps_Move(&sQv->waitRow, kRows);
    if (sQv->waitRow != kBegin)
        changeFighter(sQv->waitRow == kMe ? &sQv->sparMe : &sQv->sparFoe);

    if (Qv_Pressed(kGameStart) || (Qv_Pressed(kGameCross) && sQv->waitRow == kBegin)) {
        beginTraining();
    } else if (Qv_Pressed(kGameCross)) {
        sQv->waitRow++;
        Screen_PlaySound(kScreenMove);
    } else if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SetMode(kHubSearching);
    }
}

void HubWaiting_Focus(char *out, i32 size)
{
    if (sQv->waitRow == kBegin) {
        Ps_Copy(out, "Start training", size);
        return;
    }
    const i32 used = Ps_Copy(out, sQv->waitRow == kPartner ? "Partner: " : "You: ", size);
    // The name goes right behind the prefix, and the room left shrinks by the same amount.
    Qv_FighterName(out + used, size - used, sQv->waitRow == kPartner ? sQv->sparFoe : sQv->sparMe);
}
