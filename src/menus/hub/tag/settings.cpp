// The list of all rules for online tag-team battles: the player's own, or those of the open room.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"

#include "core/settings.h"
#include "menus/screen.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

// Shows the list of rules and changes them, either in the player's settings or in the open room,
// as sTagConfigRoom says. A row with a key is changed in place through the StoredOption functions;
// one without goes through openRow, which prepares the next screen's cursor and returns its mode.
// The cursor indexes kRows directly, so this enum and that table must keep the same order. On the
// way out, leave() writes the settings and clears the room flag.
enum SettingsRow : i32 { kBattleRules, kPresets, kFighters, kRecovery, kJointAttacks, kFusion, kCamera };

// Rows without a key lead to a screen.
const StoredOption kRows[] = {
    {.label = "Battle rules"},      makeRule("Custom Presets", kTagItems),       {.label = "Fighter settings"},
    {.label = "Recovery settings"}, makeRule("Joint attacks", kTagJointAttacks), {.label = "Cooperative fusion"},
    {.label = "Camera mode"},
};

void leave()
{
    // The target is worked out first, since the next line clears the flag that decides it.
    const i32 back = sTagConfigRoom ? kHubTagRoom : kHubTag;
    sTagConfigRoom = 0;
    sTagDetailReturn = kHubTag;
    Port_SettingsWrite();
    Qv_SetMode(back);
}

i32 openFighters()
{
    sTagFighterPage = sTagHealthSlot = sTagHealthRow = 0;
    // Loads sTagHealth from the room or the settings, so that the fighter screen starts with the
    // current values.
    Qv_TagHealthSettings(0);
    return kHubFighterRules;
}

i32 openBattleRules()
{
    sTagBattleRuleRow = 0;
    sTagBattleRuleReturn = sTagConfigRoom ? kHubTagRoom : kHubTag;
    return kHubBattleRules;
}

// Resets the cursor and passes the screen through, so that a case of openRow stays one expression.
i32 openAtTop(i32 *cursor, i32 screen)
{
    *cursor = 0;
    return screen;
}

i32 openRow(i32 row)
{
    switch (row) {
    case kBattleRules:
        return openBattleRules();
    case kFighters:
        return openFighters();
    case kRecovery:
        return openAtTop(&sTagRecoveryRow, kHubRecovery);
    case kFusion:
        return openAtTop(&sTagFusionRow, kHubFusion);
    // The camera is the one row that ends here: the presets and the joint attacks have a key and
    // do not reach openRow.
    default:
        return openAtTop(&sTagSettingsRow, kHubTagCamera);
    }
}

} // namespace

void HubTagSettings_Input(bool isOpen)
{
    // Asked before anything else, and even without input, so that the list is not used once the
    // room has moved on.
    if (TagOptions_RoomHasGoneOn())
        return;
    Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    if (Qv_Pressed(kGameTriangle))
        return leave();
    Ps_Move(&sTagSharedCur, std::size(kRows));
    const StoredOption &row = kRows[sTagSharedCur];
    if (row.key) {
        StoredOption_Change(row, TagOptions_GetStep());
        // The offline copy follows the player's own presets. A change made for a room must not
        // reach it.
        if (sTagSharedCur == kPresets && !sTagConfigRoom)
            sTagOfflinePresets = StoredOption_Get(row);
    } else if (Qv_Pressed(kGameCross)) {
        // The return screen is set before the change of screen, so the screen that opens can come
        // back to this list.
        sTagDetailReturn = kHubTagSettings;
        Screen_PlaySound(kScreenConfirm);
        Qv_SetMode(openRow(sTagSharedCur));
    }
}

// A row without a key has no value to show, just its label.
HubOption HubTagSettings_GetOption(i32 row)
{
    return kRows[row].key ? StoredOption_Describe(kRows[row], StoredOption_Get(kRows[row]))
                          : HubOption{kRows[row].label};
}
