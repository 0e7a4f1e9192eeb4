/*
 * Picks the help line for the tag-team menus, rooms and rule screens. The choice follows the open
 * screen's cursor, from sQv or from the cursors that outlive a visit; in a room it also depends on
 * the phase, the chat and who is host. Some screens read a table by the row's number, while others
 * compare the row with a few named numbers and give the remaining rows one line. The results are
 * English literals, so the pointers stay valid.
 */
#include "menus/hub/help/help.h"
#include "menus/hub/hub.h"

#include "peer/tag_lobby.h"

namespace {

constexpr const char *kSharedRules = "Set shared battle rules. The host's settings apply to everyone in this room.";
constexpr const char *kChooseSlot = "Choose a fighter slot to edit. Each slot has its own health settings.";

// By the rows of a new room's options.
constexpr const char *kNewRoom[] = {
    "Choose team battles or Free for All with up to ten fighters.",
    "Set the number of slots on Team 1. Both teams can have up to ten fighters in total.",
    "Set the number of slots on Team 2. The teams can have different numbers of fighters.",
    "Choose a time limit or play until one team is defeated.",
    "Fill empty slots with CPU fighters or leave them open. You can also edit each slot in the room.",
    "Set the starting CPU difficulty. Each CPU slot can have its own difficulty in the room.",
    "Create a room and share its code. You can start with empty slots if both teams have a fighter.",
    "Join your friends with a six-character room code. Everyone must use the same KLX build.",
    "Search for a simultaneous 2 vs 2 battle.",
    kSharedRules,
};
// tagRow is one cursor for three tables: three rows here, ten in kNewRoom and ten in kLocal. Row 9
// fits the options of a new room but not this menu, so the row has to suit the new table whenever
// tagListOpen or the section changes.
constexpr const char *kRoomMenu[] = {
    "Search for a simultaneous 2 vs 2 battle.",
    "Create a team battle or Free for All room for up to ten fighters.",
    "Join a room with its code.",
};
constexpr const char *kLocal[] = {
    "Choose solo play, two local opponents, two allied players or spectator mode.",
    "Choose one to five fighters for Team 1.",
    "Choose one to five fighters for Team 2.",
    "Set the match time limit.",
    "Set the difficulty of the CPU fighters.",
    "Allow saved Custom 1, Custom 2 and Custom 3 presets.",
    "Set each team's revival rules, CPU rescues and Qelvan Beans.",
    "Set health rules for each fighter in this local battle.",
    "Choose the referee, stage destruction and CPU transformations for this local battle.",
    "Choose the fighters and the stage.",
};
// By sTagHealthRow, 0 to 7. Some lines come more than once, because the row is the index and needs
// an entry of its own.
constexpr const char *kHealth[] = {
    kChooseSlot,
    "Press Confirm to cycle x1, x10, x40 and x100. Use Left/Right for other values.",
    "Exact HP overrides the multiplier or percentage.",
    "Press Confirm for half, near defeat or full health. Use Left/Right for a custom percentage.",
    "Exact HP overrides the multiplier or percentage.",
    kChooseSlot,
    "Copy this fighter's health settings to the active slots on the same team.",
    kChooseSlot,
};

// This page shares sTagHealthRow with the health page, but its rows mean other things: row 1 is
// the boss preset here and the multiplier in kHealth.
const char *getCombatHelp()
{
    enum CombatRow : i32 { kPreset = 1, kApply = 5 };
    if (sTagHealthRow == kPreset)
        return "Boss preset: no flinching, 150% damage dealt and 50% damage received. Health is set separately.";
    if (sTagHealthRow == kApply)
        return "Copy this fighter's combat settings to the active slots on the same team.";
    return "Tune each fighter's damage, resistance and reaction to hits.";
}

const char *getRecoveryHelp()
{
    // kBeans follows kRescue as 8. Rows 2 to 6 have no name here and take the default line about
    // reviving.
    enum RecoveryRow : i32 { kLeftRevival, kRightRevival, kRescue = 7, kBeans };
    switch (sTagRecoveryRow) {
    case kLeftRevival:
    case kRightRevival:
        return "Enable revival independently for each team. A fully defeated team cannot revive itself.";
    case kRescue:
        return "CPU allies assess nearby enemies before approaching a downed teammate. Interrupted progress is "
               "retained.";
    case kBeans:
        return "Set the number of Qelvan Beans each fighter can use. Hold L2 and press SELECT to heal.";
    default:
        return "Stay near a downed ally to revive them. Extra helpers speed up recovery; movement and hits interrupt "
               "your contribution.";
    }
}

const char *getBattleRulesHelp()
{
    enum RuleRow : i32 { kReferee, kDestruction };
    // A guest gets one line for the whole screen, since the room's rules are the host's. The host,
    // and a player who edits his own settings, go on to the line of the row.
    if (sTagConfigRoom && !Port_TagHost())
        return "These are the host's battle rules. All players use the same settings.";
    if (sTagBattleRuleRow == kReferee)
        return "Choose who announces the fight.";
    if (sTagBattleRuleRow == kDestruction)
        return "Allow powerful attacks to destroy stages that have a destroyed version.";
    return "Allow CPU fighters on this team to transform. Players and cooperative fusion have their own controls.";
}

const char *getCameraHelp()
{
    constexpr i32 kJointAttacks = 7;
    if (sTagSettingsRow == kJointAttacks)
        return "Local battles: hold L2 and press R3 near a CPU ally to coordinate your energy attacks. Both fighters "
               "need ki and compatible techniques.";
    return "Set the camera for your Zuv Urav battles.";
}

} // namespace

const char *TagHelp_Get()
{
    // The section goes first, because tagListOpen belongs to the online section.
    if (sQv->section == kSectionLocal)
        return kLocal[sQv->tagRow];
    return sQv->tagListOpen ? kNewRoom[sQv->tagRow] : kRoomMenu[sQv->tagRow];
}

const char *TagRoomHelp_Get()
{
    // While a quick match still gathers its players, this line comes before those for the chat and
    // the host. From kRoomSelect on, its room gets the same lines as the others; the phases are
    // compared by their order.
    if (sQv->quickHumans && Port_TagPhase() < kRoomSelect)
        return "Waiting for four players to join the 2 vs 2 battle.";
    if (sQv->chatOpen)
        return "Type your message with the keyboard. ENTER sends it and ESC closes the chat.";
    if (!Port_TagHost())
        return "The host arranges the teams and starts character selection.";
    // Seat 0 can move too, so the test is for a negative number and not for 0.
    return sQv->roomMove >= 0 ? "Choose a destination slot for this player."
                              : "Arrange the teams and choose your fighters.";
}

const char *TagRulesHelp_Get()
{
    switch (sQv->screen) {
    case kHubTagCamera:
        return getCameraHelp();
    case kHubFighterRules:
        // The page is looked at before the row, since it decides what sTagHealthRow means.
        return sTagFighterPage ? getCombatHelp() : kHealth[sTagHealthRow];
    case kHubRecovery:
        return getRecoveryHelp();
    case kHubFusion:
        return "Use R3 + direction near a compatible ally; R3 accepts. Control is random and both players help in "
               "clashes. The spectator follows only the fusion. L3 + R3 separates temporary fusions; the timer also "
               "ends them.";
    case kHubBattleRules:
        return getBattleRulesHelp();
    default:
        return kSharedRules;
    }
}
