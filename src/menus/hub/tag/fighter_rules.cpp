// Each fighter's health, and how he deals and takes damage.
#include "menus/hub/tag/fighter_rules.h"

#include "menus/hub/hub.h"
#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdio>

namespace {

// Both pages share the cursor, so the page has to be checked as well: rows 2 and 4 are exact
// values on the health page, but boss mode and damage received on the other.
bool isOnExactValue()
{
    return !sTagFighterPage && HealthRules_IsExact(sTagHealthRow);
}

// Battles outside a room always have the combat page; in a room it depends on the room's rules.
bool canTurnPage()
{
    return !sTagConfigRoom || Port_TagRulesV2();
}

void prompt()
{
    TagOptions_Prompt();
    if (isOnExactValue() && TagOptions_MayChange()) {
        Ps_Prompt(kHubCircle, "Change step");
        Ps_Prompt(kHubSquare, "Automatic");
    } else if (canTurnPage()) {
        Ps_Prompt(kHubSquare, sTagFighterPage ? "Health" : "Combat modifiers");
    }
}

void leave()
{
    if (sTagConfigRoom && Port_TagNetwork() && !Port_TagSharedReady())
        return; // the room takes one change at a time, and has yet to answer to the last one
    Qv_TagHealthSettings(1);
    TagOptions_Back(sTagDetailReturn);
}

// Square means "automatic" on an exact value that may be changed, and turns the page on the other
// rows. On an exact value that a member can't change it does nothing.
void pressSquare()
{
    if (isOnExactValue() && TagOptions_MayChange()) {
        HealthRules_SetAutomatic(sTagHealthRow);
    } else if (canTurnPage() && !isOnExactValue()) {
        sTagFighterPage = !sTagFighterPage;
        // The pages differ in length, 8 rows against 7, so the cursor starts again at the slot
        // row, which both have.
        sTagHealthRow = 0;
    } else {
        return;
    }
    Screen_PlaySound(kScreenMove);
}

i32 countPlaces(i32 team)
{
    if (sTagConfigRoom)
        return Port_TagTeamSlots(team);
    return team ? sQv->teamRight : sQv->teamLeft;
}

// Slots are numbered through both teams. With 3 and 2 places they run from 0 to 4, and stepping
// right from 2 goes on to the second team.
void changeSlot(i32 side)
{
    if (!side)
        return;
    sTagHealthSlot = Ps_Wrap(sTagHealthSlot + side, 0, countPlaces(0) + countPlaces(1) - 1);
    Screen_PlaySound(kScreenMove);
}

} // namespace

// Splits the running slot number into team and place. With 3 places on the left, slot 4 is team 1,
// place 1, which the slot row shows as "Team 2  |  2 of 2". The rule pages call this for each
// access, so moving the slot is enough to change whose rules they edit.
TagPlace FighterRules_GetPlace()
{
    const i32 left = countPlaces(0);
    const bool isRight = sTagHealthSlot >= left;
    return {isRight, sTagHealthSlot - (isRight ? left : 0)};
}

HubOption FighterRules_GetSlotOption()
{
    const TagPlace slot = FighterRules_GetPlace();
    HubOption option = {"Fighter slot"};
    std::snprintf(option.value, sizeof option.value, PortText_Line("Team %d  |  %d of %d"), slot.team + 1,
                  slot.place + 1, countPlaces(slot.team));
    return option;
}

void HubFighterRules_Input(bool isOpen)
{
    if (TagOptions_RoomHasGoneOn())
        return;
    if (!TagOptions_MayChange())
        Qv_TagHealthSettings(0);
    prompt();
    if (!isOpen)
        return;
    if (Qv_Pressed(kGameTriangle))
        return leave();
    if (Qv_Pressed(kGameSquare))
        return pressSquare();
    Ps_Move(&sTagHealthRow, sTagFighterPage ? kCombatRows : kHealthRows);

    const RuleChange change = {Ps_Side(), Qv_Pressed(kGameCross)};
    // Comes before the question of who may change, so that members can look through the fighters
    // too. Cross also goes on to the next slot.
    if (sTagHealthRow == 0)
        return changeSlot(TagOptions_GetStep());
    if (!TagOptions_MayChange())
        return;
    // L1 makes the step smaller; Circle and R1 make it larger. This returns before the value
    // itself can change.
    if (isOnExactValue() && Qv_Pressed(kGameCircle | kGameR1 | kGameL1))
        return HealthRules_ChangeStep(Qv_Pressed(kGameL1) ? -1 : 1);
    if (!change.side && !change.isConfirmed)
        return;
    if (sTagFighterPage)
        CombatRules_Change(sTagHealthRow, change);
    else
        HealthRules_Change(sTagHealthRow, change);
}

HubOption HubFighterRules_GetOption(i32 row)
{
    // Row 0 is the same on both pages, which is why their label tables begin with an empty entry.
    if (row == 0)
        return FighterRules_GetSlotOption();
    return sTagFighterPage ? CombatRules_GetOption(row) : HealthRules_GetOption(row);
}
