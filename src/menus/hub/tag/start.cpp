// The first of the tag-team screens: a battle on this machine, or the way into a room online.
#include "menus/hub/hub.h"
#include "menus/hub/tag/local_battle.h"
#include "menus/hub/tag/options.h"

#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// What tagRow counts. The short menu has its own three rows.
enum RoomRow : i32 {
    kFormat,
    kLeftTeam,
    kRightTeam,
    kTimeLimit,
    kEmptySlots,
    kDifficulty,
    // Rows before this one hold values and the rest are actions; confirm() relies on that split.
    // Other files use the numbers 6 to 8 of this row and the next two, so a new row above shifts
    // them.
    kCreate,
    kJoin,
    kQuickMatch,
    kRules,
    kRows,
};
// tagRow is shared with the long list, where 1 means the left team and not creating a room. Code
// that switches between the two has to set the row anew.
enum MenuRow : i32 { kMenuQuickMatch, kMenuCreate, kMenuJoin, kMenuRows };
// The formats from kFreeForAll on have team sizes the player can choose, and HubTag_GetRoomRows
// compares by this order.
enum Format : i32 { kTwoAgainstTwo, kFiveAgainstFive, kFreeForAll, kOwnTeams };

constexpr const char *kMenuLabels[kMenuRows] = {"Quick Match", "Create Room", "Join Room"};
constexpr const char *kFormats[] = {"2 vs 2", "5 vs 5", "Free for All", "Custom Teams"};
constexpr const char *kFill[] = {"Open", "CPU"};

// Indexed by RoomRow, so the order must be the same. An entry without a field is an action and is
// passed over by changeValue.
const HubChoice kChoices[kRows] = {
    {"Mode", &QvHub::tagFormat, kTwoAgainstTwo, kOwnTeams, kFormats},
    {"Team 1", &QvHub::teamLeft, 1, kTeamPlaces},
    {"Team 2", &QvHub::teamRight, 1, kTeamPlaces},
    {"Time Limit", &QvHub::timeLimit, 0, 4, kTimeNames},
    {"Empty Slots", &QvHub::cpuFill, 0, 1, kFill},
    {"CPU Difficulty", &QvHub::cpuDifficulty, 0, 4, kDifficultyNames},
    {"Create Room"},
    {"Join Room"},
    {"Quick Match"},
    {"Zuv Urav Settings"},
};

void changeValue(i32 row, i32 step)
{
    if (!kChoices[row].field)
        return;
    HubChoice_Change(kChoices[row], step);
    Screen_PlaySound(kScreenMove);
    if (row != kFormat)
        return;
    // freeForAll is derived from the format and has to be kept in step with it.
    sQv->freeForAll = sQv->tagFormat == kFreeForAll;
    // The fixed formats overwrite both sizes. 2 vs 2 gives 2, 5 vs 5 and the free-for-all give 5,
    // and custom teams keep what was there, so going from 2 vs 2 to custom starts at 2 and 2.
    if (sQv->tagFormat != kOwnTeams)
        sQv->teamLeft = sQv->teamRight = sQv->tagFormat == kTwoAgainstTwo ? 2 : 5;
}

// The queue is chosen before the search begins. The format set in the list plays no part in it.
void searchRoom()
{
    constexpr i32 kTwoAgainstTwoQueue = 2;
    Screen_PlaySound(kScreenConfirm);
    sQv->quickTeams = 1;
    sQv->search.queue = kTwoAgainstTwoQueue;
    Qv_QuickStart();
}

void openRules()
{
    sTagConfigRoom = 0;
    sTagSharedCur = 0;
    sTagDetailReturn = kHubTagSettings;
    Screen_PlaySound(kScreenConfirm);
    Qv_SetMode(kHubTagSettings);
}

void goOn(const RoomRows &list, i32 at)
{
    // Cross on a value steps to the next visible row, so hidden team rows are skipped. The minimum
    // keeps it on the last row.
    sQv->tagRow = list.rows[std::min(at + 1, list.count - 1)];
}

void confirm(const RoomRows &list, i32 at)
{
    const i32 row = list.rows[at];
    // Has to come before the range test and the nickname check: the rules lie above kCreate in
    // number, but need no name.
    if (row == kRules)
        return openRules();
    if (row < kCreate)
        return goOn(list, at);
    // Going online from the full hub needs a usable nickname. The plain hub skips the check.
    if (!Qv_IsPlain() && !Qv_NicknameCanPlay())
        return;
    if (row == kCreate)
        Qv_OpenPrivacy(kHubTag, 0);
    else if (row == kJoin)
        Qv_OpenCode(1);
    else
        searchRoom();
}

void updateRoomOptions(bool isOpen)
{
    TagOptions_Prompt();
    if (!isOpen)
        return;
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        // The short menu counts its rows differently, so the cursor is put on the entry that led
        // here.
        sQv->tagListOpen = 0;
        sQv->tagRow = kMenuCreate;
        return;
    }
    const RoomRows list = HubTag_GetRoomRows();
    // Turns the row into its position among the visible ones. A row that is hidden is not found
    // and gives the count, which the remainder turns into 0: with 8 rows, 8 % 8 starts at the top.
    i32 at = static_cast<i32>(std::find(list.rows, list.rows + list.count, sQv->tagRow) - list.rows) % list.count;
    Ps_Move(&at, list.count);
    sQv->tagRow = list.rows[at];
    if (const i32 step = Ps_Side())
        changeValue(sQv->tagRow, step);
    if (Qv_Pressed(kGameCross))
        confirm(list, at);
}

void updateMenu(bool isOpen)
{
    Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sQv->tagRow, kMenuRows);
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        // The plain hub has a home screen of its own to return to, while the other one is left for
        // the main menu.
        if (Qv_IsPlain())
            Qv_SetMode(kHubHome);
        else
            Qv_Leave(kHubToMenu);
    } else if (!Qv_Pressed(kGameCross)) {
        // The branches below can take for granted that cross was pressed.
        return;
    } else if (sQv->tagRow == kMenuCreate) {
        Screen_PlaySound(kScreenConfirm);
        sQv->tagListOpen = 1;
        sQv->tagRow = kFormat;
    } else if (sQv->tagRow == kMenuJoin) {
        Qv_OpenCode(1);
    } else {
        searchRoom();
    }
}

HubOption getRoomOption(i32 row)
{
    HubOption option = HubChoice_Describe(kChoices[row], PortText_Line("%d slots"));
    // Matches searchRoom, which looks for 2 vs 2 whatever format is set.
    if (row == kQuickMatch)
        Ps_Copy(option.value, kFormats[kTwoAgainstTwo], sizeof option.value);
    if (row == kRules && Qv_IsPlain())
        option.label = "Battle rules";
    return option;
}

} // namespace

const char *const kDifficultyNames[5] = {"Very easy", "Easy", "Normal", "Hard", "Very hard"};
const char *const kTimeNames[5] = {"60 s", "90 s", "180 s", "240 s", "No limit"};

RoomRows HubTag_GetRoomRows()
{
    // The order on screen, which differs from the enum's. Rows can be rearranged here without
    // changing the numbers used elsewhere.
    constexpr i32 kOrder[kRows] = {kQuickMatch, kFormat,     kLeftTeam, kRightTeam, kTimeLimit,
                                   kEmptySlots, kDifficulty, kRules,    kCreate,    kJoin};
    // Team sizes can be set in the free-for-all and with custom teams.
    const bool hasOwnSizes = sQv->tagFormat >= kFreeForAll;
    const auto isShown = [=](i32 row) {
        if (row == kQuickMatch)
            return !Qv_IsPlain();
        return hasOwnSizes || (row != kLeftTeam && row != kRightTeam);
    };
    RoomRows list = {};
    // The end of the copied range minus its start is the number of rows. 2 vs 2 in the full hub
    // drops both team rows and leaves 8 of 10; the plain hub drops the quick match as well and has
    // 7.
    list.count = static_cast<i32>(std::ranges::copy_if(kOrder, list.rows, isShown).out - list.rows);
    return list;
}

void HubTag_Input(bool isOpen)
{
    Ps_Prompt(kHubSquare, "Zuv Urav Tutorial");
    // Square is handled before the split, so it opens the tutorial from the local battle and both
    // online lists alike.
    if (isOpen && Qv_Pressed(kGameSquare)) {
        sTutorialBack = kHubTag;
        sTutorialRow = 0;
        Screen_PlaySound(kScreenConfirm);
        return Qv_SetMode(kHubTutorial);
    }
    // The section is asked first because tagListOpen has a meaning just for the online lists.
    // HubTag_GetOption must choose the same way, or the text would not fit the row.
    if (sQv->section == kSectionLocal)
        LocalBattle_Input(isOpen);
    else if (sQv->tagListOpen)
        updateRoomOptions(isOpen);
    else
        updateMenu(isOpen);
}

void HubTag_Focus(char *out, i32 size)
{
    HubOption_Say(HubTag_GetOption(sQv->tagRow), out, size);
}

HubOption HubTag_GetOption(i32 row)
{
    if (sQv->section == kSectionLocal)
        return LocalBattle_GetOption(row);
    return sQv->tagListOpen ? getRoomOption(row) : HubOption{kMenuLabels[row]};
}
