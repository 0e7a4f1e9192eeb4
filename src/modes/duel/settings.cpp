// The rules of battles, as the duel menu edits them.
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "modes/save/save_data.h"
#include "sys/gfx/texture_set.h"
#include "sys/screen/dialog.h"

namespace {

constexpr i32 kSecondChoice = 1;
constexpr i32 kDefaultsQuestion = 1; // in the messages of the settings
constexpr i32 kAnswerFrames = 12;    // from the answer to what it does

void ask()
{
    DuelMenuWork *menu = gDuelMenu;
    Dialog_SetChoices(2);
    // An answer of 0 means none yet, and the timer is set anew until one comes. A negative answer
    // closes the dialog and leaves the rules alone; a positive one resets them after the wait.
    if (!menu->resetAnswer) {
        menu->resetAnswer = Dialog_Input(1);
        menu->resetTimer = kAnswerFrames;
    } else if (menu->resetAnswer < 0) {
        Dialog_SetCursor(kSecondChoice);
        menu->resetState = kDuelResetClose;
    } else if (menu->resetTimer-- == 0) {
        Save_ResetRules();
        menu->resetState = kDuelResetClose;
    }
}

} // namespace

i32 *DuelMenu_GetRules()
{
    // The caller indexes from this field, so the six rules must stay neighbours in the save, in
    // the order that DuelRule::place counts.
    return &gSaveData->ruleDuelTime;
}

void DuelMenu_SetupValue()
{
    constexpr i32 kListPanel = 47, kYesNoPanel = 48;
    DuelMenuWork *menu = gDuelMenu;
    const DuelRule &rule = kDuelRules[menu->setting];
    menu->rule = rule.place;
    menu->valueCount = rule.values;
    menu->side = 0;
    menu->values[0] = DuelMenu_GetRules()[rule.place];
    // The second side's rule lies right behind the first, at place 4, which is why stage
    // destruction has place 5.
    if (menu->setting == kDuelTransformation)
        menu->values[1] = DuelMenu_GetRules()[rule.place + 1];

    // One of the two panels gets a picture and the other none, depending on whether the rule is a
    // yes or no.
    menu->textures[kListPanel] = rule.isYesNo ? nullptr : TexSet_Get(menu->valuePage, 1);
    menu->textures[kYesNoPanel] = rule.isYesNo ? TexSet_Get(menu->valuePage, 2) : nullptr;
}

void DuelMenu_UpdateReset()
{
    DuelMenuWork *menu = gDuelMenu;
    if (menu->resetState == kDuelResetNone)
        return;
    if (menu->resetState == kDuelResetOpen) {
        menu->resetState = kDuelResetAsk;
        menu->resetAnswer = 0;
        Dialog_SetLayout(0);
        Dialog_Start(kDialogOpen);
        Dialog_SetCursor(kSecondChoice);
    } else if (menu->resetState == kDuelResetAsk) {
        ask();
    } else if (menu->resetState == kDuelResetClose) {
        Dialog_SetChoices(0);
        // Confirming gave the row its pressed look, so it is lit again as the cursor's row.
        DuelMenu_ClipGoto(kDuelLevelSettings, "fl_on_start");
        Dialog_Start(kDialogClose);
        menu->resetState = kDuelResetWait;
    } else if (Dialog_IsClosed()) {
        menu->resetState = kDuelResetNone;
    }
    Dialog_SetMsg(kDefaultsQuestion);
    Dialog_Draw(1);
}
