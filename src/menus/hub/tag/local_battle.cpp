#include "menus/hub/tag/local_battle.h"

#include "core/environment.h"
#include "core/settings.h"
#include "menus/hub/hub.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

namespace {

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
enum PlayMode : i32 { kOnePlayer = 1, kTwoPlayers, kComputerOnly, kTwoInOneTeam };

constexpr const char *kLabels[kRows] = {
    "Mode",
    "Team 1",
    "Team 2",
    "Time Limit",
    "CPU Difficulty",
    "Custom Presets",
    "Recovery settings",
    "Fighter settings",
    "Battle rules",
    "Select Fighters",
};
constexpr const char *kModes[] = {"Singleplayer", "Two-player", "Spectator Mode", "Two-player co-op"};

void changeValue(i32 row, i32 step)
{
    const i32 smallest = sTagOfflineMode == kTwoInOneTeam ? 2 : 1;
    switch (row) {
    case kMode:
        sTagOfflineMode = Ps_Wrap(sTagOfflineMode + step, kOnePlayer, kTwoInOneTeam);
        if (sTagOfflineMode == kTwoInOneTeam)
            sQv->teamLeft = std::max(sQv->teamLeft, 2);
        break;
    case kLeftTeam:
        sQv->teamLeft = Ps_Wrap(sQv->teamLeft + step, smallest, kTeamPlaces);
        break;
    case kRightTeam:
        sQv->teamRight = Ps_Wrap(sQv->teamRight + step, 1, kTeamPlaces);
        break;
    case kTimeLimit:
        sQv->timeLimit = Ps_Wrap(sQv->timeLimit + step, 0, 4);
        break;
    case kDifficulty:
        sQv->cpuDifficulty = Ps_Wrap(sQv->cpuDifficulty + step, 0, 4);
        break;
    case kPresets:
        sTagOfflinePresets = !sTagOfflinePresets;
        break;
    default:
        return;
    }
    Screen_PlaySound(kScreenMove);
}

bool lacksSecondPad()
{
    const bool needsIt = sTagOfflineMode == kTwoPlayers || sTagOfflineMode == kTwoInOneTeam;
    const bool isTested = Qv_IsTesting() && Port_GetEnv("KLX_TAG_OFFLINE_TEST");
    return needsIt && !isTested && Pad_GetStatus(1) == PadState::kMissing;
}

void saveChoices()
{
    Port_SettingSave("tag_off_left", sQv->teamLeft);
    Port_SettingSave("tag_off_right", sQv->teamRight);
    Port_SettingSave("tag_off_time", sQv->timeLimit);
    Port_SettingSave("tag_off_cpu", sQv->cpuDifficulty);
    Port_SettingSave("tag_off_custom", sTagOfflinePresets);
    Port_SettingSave("tag_off_qelvan", sTagOfflineBeans);
    Port_SettingsWrite();
}

void start()
{
    if (lacksSecondPad())
        return Qv_Notice("Connect a second controller.");
    if (!Port_TagStartOffline(sTagOfflineMode, sQv->teamLeft, sQv->teamRight, sQv->timeLimit, sQv->cpuDifficulty,
                              sTagOfflinePresets, sTagOfflineBeans))
        return Qv_Notice("Could not start Zuv Urav.");
    saveChoices();
    TagBattle_SetLocalHealth(sTagHealth);
    Screen_PlaySound(kScreenConfirm);
    Qv_Leave(kHubToTagSelect);
}

void openRules(i32 row)
{
    constexpr i32 kThousand = 3;
    Screen_PlaySound(kScreenConfirm);
    if (row == kRecovery) {
        sTagRecoveryRow = 0;
        return Qv_SetMode(kHubRecovery);
    }
    if (row == kFighters) {
        sTagHealthRow = sTagHealthSlot = sTagFighterPage = 0;
        sTagHealthStep = kThousand;
        return Qv_SetMode(kHubFighterRules);
    }
    sTagBattleRuleRow = 0;
    sTagBattleRuleReturn = kHubTag;
    Qv_SetMode(kHubBattleRules);
}

} // namespace

void LocalBattle_Input(bool isOpen)
{
    sTagDetailReturn = kHubTag;
    sTagConfigRoom = 0;
    TagOptions_Prompt();
    if (!isOpen)
        return;
    Ps_Move(&sQv->tagRow, kRows);
    if (const i32 step = Ps_Side())
        changeValue(sQv->tagRow, step);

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
    HubOption option = {kLabels[row]};
    const auto copy = [&](const char *name) { Ps_Copy(option.value, name, sizeof option.value); };
    const auto count = [&](i32 fighters) { std::snprintf(option.value, sizeof option.value, "%d", fighters); };
    switch (row) {
    case kMode:
        copy(kModes[sTagOfflineMode - 1]);
        break;
    case kLeftTeam:
        count(sQv->teamLeft);
        break;
    case kRightTeam:
        count(sQv->teamRight);
        break;
    case kTimeLimit:
        copy(HubTag_GetTimeName(sQv->timeLimit));
        break;
    case kDifficulty:
        copy(kDifficultyNames[sQv->cpuDifficulty]);
        break;
    case kPresets:
        copy(kSwitchNames[sTagOfflinePresets]);
        break;
    }
    return option;
}
