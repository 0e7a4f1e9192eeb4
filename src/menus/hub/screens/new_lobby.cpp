// A new lobby or tag-team room: its rules, and who may find it.
#include "menus/hub/hub.h"
#include "menus/hub/tag/options.h"
#include "menus/hub/tag/room.h"

#include "core/environment.h"
#include "core/settings.h"
#include "menus/screen.h"
#include "net/rollback.h"
#include "net/session.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

// The order must match kNewLobbyRows, which is indexed with these values.
enum LobbyRow : i32 { kConnection, kBattle, kTimeLimit, kSpeed, kRollback, kDelay, kPort, kCreate };

constexpr const char *kConnections[] = {"Room Code", "By Address"};
constexpr const char *kBattles[] = {"One on One", "Teams", "10 DP", "15 DP", "20 DP"};

// Values go in steps of two from 0 to 10, and 10 stands for automatic. From 8 a step up gives 10,
// which also sets the input delay to its own lowest value, -1.
void changeRollback(i32 step)
{
    constexpr i32 kAutomatic = 10;
    if (!Port_RollCan())
        return;
    sQv->rollback = Ps_Wrap(sQv->rollback + 2 * step, 0, kAutomatic);
    if (sQv->rollback == kAutomatic)
        sQv->inputDelay = -1;
}

void changePort(i32 step)
{
    // Holding the shoulder button of the same direction makes a step 100 ports instead of one.
    const bool isFast = gPad[0].gameHeld & (step > 0 ? kGameR1 : kGameL1);
    sQv->port = Ps_Wrap(sQv->port + (isFast ? 100 * step : step), 1024, 65535);
}

// Rollback and port have no field in kNewLobbyRows, so they must be caught before
// HubChoice_Change.
void changeRule(i32 row, i32 step)
{
    if (row == kRollback)
        changeRollback(step);
    else if (row == kPort)
        changePort(step);
    else
        HubChoice_Change(kNewLobbyRows[row], step);
    Screen_PlaySound(kScreenMove);
}

// A lobby by address is created at once. One with a room code first asks who may find it, and
// HubAccess_Input creates it.
void create()
{
    sQv->newTournament = 0;
    if (sQv->connection)
        Qv_LobbyCreate(0, 0);
    else
        Qv_OpenPrivacy(kHubNewLobby, 0);
}

// The values are set one by one, and a single write at the end covers them all.
void saveTagSettings()
{
    Port_SettingSave("tag_team_delay", 0);
    Port_SettingSave("tag_team_left", sQv->teamLeft);
    Port_SettingSave("tag_team_right", sQv->teamRight);
    Port_SettingSave("tag_team_attacks", sQv->jointAttacks);
    Port_SettingSave("tag_team_cpu", sQv->cpuFill);
    Port_SettingSave("tag_team_difficulty", sQv->cpuDifficulty);
    Port_SettingsWrite();
}

void openServiceRoom(u64 fingerprint, i32 isOpenRoom)
{
    constexpr i32 kTeamSize = 5;
    Port_TagInitialTeams(sQv->teamLeft, sQv->teamRight);
    Port_TagOpenListedWithRules(kTeamSize, sQv->timeLimit, Port_NetNameGet(), fingerprint, HubBattleRules_GetWord(),
                                isOpenRoom);
}

void openTestRoom(u64 fingerprint, i32 isOpenRoom)
{
    constexpr i32 kTeamSize = 2;
    Port_TagOpenListedWithRules(kTeamSize, sQv->timeLimit, Port_NetNameGet(), fingerprint, HubBattleRules_GetWord(),
                                isOpenRoom);
    Port_TagTeams(sQv->teamLeft, sQv->teamRight);
    // Seat 0 is left out. Without cpuFill the loop ends before its first round.
    for (i32 seat = 1; sQv->cpuFill && seat < Port_TagSlots(); seat++)
        Port_TagSlot(seat, 1, sQv->cpuDifficulty);
}

// Each step can still give up without a trace in the settings: the data check, the fingerprint and
// the connection come first, and saving and entering follow only when a room was requested. A
// local test skips the data check and keeps fingerprint 0.
void createTagRoom(i32 isOpenRoom)
{
    const bool isLocal = Qv_IsTesting() && !Port_GetEnv("KLX_TAG_ONLINE_TEST");
    u64 fingerprint = 0;
    // Qv_Vanilla comes first because it tells the player why he can't go online.
    if (!isLocal && (!Qv_Vanilla(0) || Port_TagDataFingerprint(&fingerprint) != 1))
        return;
    Port_TagCPUOptions(sQv->cpuFill, sQv->cpuDifficulty);
    if (!Port_TagConnect(isLocal ? "" : Port_TagEndpoint())) {
        Qv_Notice(Port_TagError());
        return;
    }
    Port_TagModeOptions(sQv->freeForAll, 0);
    // Clears what an earlier quick match or join left behind, so this room isn't taken for either.
    sQv->quickHumans = sQv->quickStartSent = sQv->tagJoin = 0;
    if (isLocal)
        openTestRoom(fingerprint, isOpenRoom);
    else
        openServiceRoom(fingerprint, isOpenRoom);
    saveTagSettings();
    TagRoom_Enter();
}

} // namespace

const char *const kTimeLabels[5] = {"60 seconds", "90 seconds", "180 seconds", "240 seconds", "No limit"};
// Each full row has a label, the field it changes, its lowest and highest value, and names for the
// values if there are any. Rows with a label alone are handled by their own code.
const HubChoice kNewLobbyRows[8] = {
    {"Connection", &QvHub::connection, 0, 1, kConnections},
    {"Battle", &QvHub::battle, 0, 4, kBattles},
    {"Time Limit", &QvHub::timeLimit, 0, 4, kTimeLabels},
    {"Game Speed", &QvHub::speed, 100, 150},
    {"Rollback"},
    {"Input Delay", &QvHub::inputDelay, -1, 6},
    {"Port"},
    {"Create Room"},
};
const char *const kAccessLabels[2] = {"By Code", "Open Room"};

void HubNewLobby_Input(bool isOpen)
{
    Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubCross, sQv->lobbyRow == kCreate ? "Create Room" : "Next");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sQv->lobbyRow, std::size(kNewLobbyRows));
    if (const i32 step = Ps_Side(); step && sQv->lobbyRow != kCreate)
        changeRule(sQv->lobbyRow, step);

    // Start creates from any row, Cross only from the last.
    if (Qv_Pressed(kGameStart) || (Qv_Pressed(kGameCross) && sQv->lobbyRow == kCreate)) {
        create();
    } else if (Qv_Pressed(kGameCross)) {
        // The last row was handled above, so this can't run past the end of the table.
        sQv->lobbyRow++;
        Screen_PlaySound(kScreenMove);
    } else if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SaveLobbySettings();
        Qv_SetMode(kHubHome);
    }
}

// sPrivacyBack does two jobs: it is the screen that Back returns to, and it tells whether a tag
// room or a lobby is to be created. The row itself is passed on as the access: 0 by code, 1 open.
void HubAccess_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Confirm");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    Ps_Move(&sPrivacyRow, std::size(kAccessLabels));
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SetMode(sPrivacyBack);
    } else if (Qv_Pressed(kGameCross) && sPrivacyBack == kHubTag) {
        createTagRoom(sPrivacyRow);
    } else if (Qv_Pressed(kGameCross)) {
        // Carried over for the lobby screen, which turns the new lobby into a tournament once it
        // is open.
        sQv->newTournament = sPrivacyTournament;
        Qv_LobbyCreate(1, sPrivacyRow);
    }
}
