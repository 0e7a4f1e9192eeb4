/*
 * Offers offline practice: a duel, a two against two battle, and a tutorial whose last row starts
 * a battle too. Both battles are set up through the tag functions first, and the hub is left only
 * if that succeeded. The duel leaves at once. Cursor rows live outside the hub's state, and the
 * tutorial remembers which screen to return to.
 */
#include "battle/tag.h"
#include "menus/hub/hub.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

enum TrainingRow : i32 { kDuel, kTagTeams, kTutorial };
constexpr i32 kPractice = 4; // the tutorial's only row that does something

// The argument is the result of the call that opened the battle. On zero the player gets a notice
// and stays on the same screen.
void startTagBattle(i32 isOpen)
{
    static constexpr TagHealthRule kUsual[2][5] = {};
    if (!isOpen)
        return Qv_Notice("Could not start Zuv Urav.");
    // The table is value-initialised, so both teams' five places get default rules. It is handed
    // over before leaving.
    TagBattle_SetLocalHealth(kUsual);
    Screen_PlaySound(kScreenConfirm);
    Qv_Leave(kHubToTagSelect);
}

i32 openPracticeRoom()
{
    constexpr i32 kNoTimeLimit = 4, kEasy = 1, kItems = 0, kBeans = 1;
    return Port_TagStartOffline(kPlayOne, 2, 2, kNoTimeLimit, kEasy, kItems, kBeans);
}

void openTutorial()
{
    // Triangle in the tutorial goes to whatever screen is noted here, so it must be set before the
    // mode changes.
    sTutorialBack = kHubTraining;
    sTutorialRow = 0;
    Screen_PlaySound(kScreenConfirm);
    Qv_SetMode(kHubTutorial);
}

} // namespace

// The order must follow TrainingRow, and the array's size is also the number of rows the cursor
// moves over.
const char *const kTrainingLabels[3] = {"1 vs 1", "2 vs 2", "Zuv Urav Tutorial"};
const char *const kTutorialLabels[5] = {"Camera and targets", "Reviving allies", "Joint attacks", "Cooperative fusion",
                                        "Practice 2 vs 2"};

void HubTraining_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sPracticeRow, std::size(kTrainingLabels));
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        // With Triangle and a missing Cross dealt with first, the branches after them can take the
        // press for granted and just look at the row.
        Qv_SetMode(kHubHome);
    } else if (!Qv_Pressed(kGameCross)) {
        return;
    } else if (sPracticeRow == kTutorial) {
        openTutorial();
    } else if (sPracticeRow == kTagTeams) {
        startTagBattle(Port_TagStartTraining());
    } else {
        Screen_PlaySound(kScreenConfirm);
        Qv_Leave(kHubToTraining);
    }
}

void HubTutorial_Input(bool isOpen)
{
    if (sTutorialRow == kPractice)
        Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sTutorialRow, std::size(kTutorialLabels));
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        // The first four rows just show their text, so Cross does nothing there and has no prompt.
        Qv_SetMode(sTutorialBack);
    } else if (Qv_Pressed(kGameCross) && sTutorialRow == kPractice) {
        startTagBattle(openPracticeRoom());
    }
}
