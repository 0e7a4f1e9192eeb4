/*
 * Sets up a tag battle on this machine and starts it. The rows change the hub's record and a few
 * shared variables, which start hands to Port_TagStartOffline; the choices are stored and the hub
 * is left only once that succeeds. Recovery, fighter settings and battle rules have screens of
 * their own, which find their way back through sTagDetailReturn and sTagBattleRuleReturn.
 */
#include "menus/hub/tag/local_battle.h"

#include "core/environment.h"
#include "core/settings.h"
#include "menus/hub/hub.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "peer/tag_rules.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// The order matters: kChoices is indexed by it, and Cross opens a screen for the rows from
// kRecovery up to the one before kStart. A new row with its own screen belongs between those, with
// a case in openRules.
enum LocalRow : i32 {
    kMode,
    kLeftTeam,
    kRightTeam,
    kTimeLimit,
    kDifficulty,
    kPresets,
    kRecovery,
    kFighters,
    kBattleRules,
    kStart,
    kRows,
};

const HubChoice kChoices[kRows] = {
    {"Mode"},
    {"Team 1", &QvHub::teamLeft, 1, kTeamPlaces},
    {"Team 2", &QvHub::teamRight, 1, kTeamPlaces},
    {"Time Limit", &QvHub::timeLimit, 0, 4, kTimeNames},
    {"CPU Difficulty", &QvHub::cpuDifficulty, 0, 4, kDifficultyNames},
    {"Custom Presets"},
    {"Recovery settings"},
    {"Fighter settings"},
    {"Battle rules"},
    {"Select Fighters"},
};
constexpr const char *kModes[] = {"Singleplayer", "Two-player", "Spectator Mode", "Two-player co-op"};

void changeValue(i32 row, i32 step)
{
    // A copy, so that its lower limit can be raised. Two players together need two places on Team
    // 1, and with a limit of 2 the wrapping skips 1.
    HubChoice choice = kChoices[row];
    if (row == kLeftTeam && sTagOfflineMode == kPlayTogether)
        choice.low = 2;
    if (row == kPresets)
        sTagOfflinePresets = !sTagOfflinePresets;
    else if (choice.field)
        HubChoice_Change(choice, step);
    else if (row == kMode)
        sTagOfflineMode = Ps_Wrap(sTagOfflineMode + step, kPlayOne, kPlayTogether);
    else
        return;
    // Covers a change of mode as well: a Team 1 of one fighter grows to two as soon as co-op is
    // chosen.
    if (sTagOfflineMode == kPlayTogether)
        sQv->teamLeft = std::max(sQv->teamLeft, 2);
    Screen_PlaySound(kScreenMove);
}

// Two-player and co-op need a pad at index 1. Setting KLX_TAG_OFFLINE_TEST in the environment
// waives that.
bool lacksSecondPad()
{
    const bool needsIt = sTagOfflineMode == kPlayTwo || sTagOfflineMode == kPlayTogether;
    return needsIt && !Port_GetTestEnv("KLX_TAG_OFFLINE_TEST") && Pad_GetStatus(1) == PadState::kMissing;
}

void saveChoices()
{
    Port_SettingSave("tag_off_left", sQv->teamLeft);
    Port_SettingSave("tag_off_right", sQv->teamRight);
    Port_SettingSave("tag_off_time", sQv->timeLimit);
    Port_SettingSave("tag_off_cpu", sQv->cpuDifficulty);
    Port_SettingSave(kTagRules[kTagItems].key, sTagOfflinePresets);
    Port_SettingSave(kTagRules[kTagBeans].key, sTagOfflineBeans);
    Port_SettingsWrite();
}

void start()
{
    if (lacksSecondPad())
        return Qv_Notice("Connect a second controller.");
    if (!Port_TagStartOffline(sTagOfflineMode, sQv->teamLeft, sQv->teamRight, sQv->timeLimit, sQv->cpuDifficulty,
                              sTagOfflinePresets, sTagOfflineBeans))
        return Qv_Notice("Could not start Zuv Urav.");
    // Comes after the start was accepted, so a refused one stores none of these choices.
    saveChoices();
    // The health rules aren't among the arguments of Port_TagStartOffline, so they are handed over
    // separately before the hub is left.
    TagBattle_SetLocalHealth(sTagHealth);
    Screen_PlaySound(kScreenConfirm);
    Qv_Leave(kHubToTagSelect);
}

void openRules(i32 row)
{
    // An index into the health page's steps, where entry 3 is 1000.
    constexpr i32 kThousand = 3;
    Screen_PlaySound(kScreenConfirm);
    if (row == kRecovery) {
        sTagRecoveryRow = 0;
        return Qv_SetMode(kHubRecovery);
    }
    if (row == kFighters) {
        // Starts at the first slot, because the teams may have become smaller since the last visit
        // and an old slot could lie past their end.
        sTagHealthRow = sTagHealthSlot = sTagFighterPage = 0;
        sTagHealthStep = kThousand;
        return Qv_SetMode(kHubFighterRules);
    }
    // Only the battle rules get this far, as the start row is dealt with before openRules is
    // called.
    sTagBattleRuleRow = 0;
    sTagBattleRuleReturn = kHubTag;
    Qv_SetMode(kHubBattleRules);
}

} // namespace

void LocalBattle_Input(bool isOpen)
{
    // Set even while the section isn't open, so that the screens opened from here edit the local
    // rules and return to this one, whatever a room or another screen left behind.
    sTagDetailReturn = kHubTag;
    sTagConfigRoom = 0;
    TagOptions_Prompt();
    if (!isOpen)
        return;
    Ps_Move(&sQv->tagRow, kRows);
    if (const i32 step = Ps_Side())
        changeValue(sQv->tagRow, step);

    // The Start button begins the battle from any row, Cross only from the last. On the rows
    // before kRecovery, Cross just moves the cursor down one.
    const bool isConfirmed = Qv_Pressed(kGameCross);
    if (Qv_Pressed(kGameStart) || (isConfirmed && sQv->tagRow == kStart))
        start();
    else if (isConfirmed && sQv->tagRow >= kRecovery)
        openRules(sQv->tagRow);
    else if (isConfirmed)
        sQv->tagRow++;
}

HubOption LocalBattle_GetOption(i32 row)
{
    HubOption option = HubChoice_Describe(kChoices[row], "%d");
    // The modes count from kPlayOne, so that is taken off to index the names.
    if (row == kMode)
        Ps_Copy(option.value, kModes[sTagOfflineMode - kPlayOne], sizeof option.value);
    else if (row == kPresets)
        Ps_Copy(option.value, kSwitchNames[sTagOfflinePresets], sizeof option.value);
    return option;
}
