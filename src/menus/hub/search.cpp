// Searches for a rival, and joining a room by its code.
#include "menus/hub/hub.h"
#include "menus/hub/tag/room.h"

#include "core/settings.h"
#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "net/session.h"
#include "online/profile.h"
#include "peer/tag_lobby.h"
#include "ui/overlay.h"

namespace {

constexpr const char *kNoNetwork = "THE NETWORK COULD NOT BE OPENED ON THIS PC";

// Begins with the state that the start of the search returned.
bool showSearch(i32 state, i32 kind, i32 back)
{
    // A search that failed to begin changes neither the screen nor the fields of the last one.
    if (state < 0) {
        Qv_Notice(kNoNetwork);
        return false;
    }
    sQv->search.kind = kind;
    sQv->search.frames = 0;
    sQv->rivalFound = sQv->updateFrames = 0; // what the last one said is over
    sQv->search.back = back;
    Qv_SetMode(kHubSearching);
    return true;
}

// Sets speed, rules and area for a search between strangers. Both callers run it before
// Port_LobbyStartQuick.
void setQuickRules(i32 battle, i32 timeLimit, const char *area)
{
    Port_NetSpeedSet(Port_NetSpeedStandard());
    Port_NetRulesSet(battle, 0, timeLimit);
    Port_NetAutomaticOptions();
    Port_LobbyQuickArea(area);
}

// Returns the search's state, below 0 if it can't begin.
i32 searchRanked()
{
    constexpr i32 kSingleBattle = 0, kLongTime = 3;
    setQuickRules(kSingleBattle, kLongTime, "any");
    // The ranked mark is set before the search starts and taken back if it can't, so that it
    // doesn't stick to a later search.
    Port_RankedSearch(1);
    const i32 state = Port_LobbyStartQuick(0);
    if (state < 0)
        Port_RankedSearch(0);
    return state;
}

void searchDuel()
{
    // The codes stand in the order of kRegionNames: region 3 is shown as EUROPE and searched as
    // "EU".
    static constexpr const char *kAreas[9] = {"auto", "NA", "SA", "EU", "ME", "AF", "AS", "OC", "any"};
    constexpr i32 kNoTimeLimit = 4;

    Port_SettingSave("qvo_queue", sQv->search.queue);
    Port_SettingSave("qvo_region", sQv->region);
    Port_SettingsWrite();
    setQuickRules(sQv->search.queue, kNoTimeLimit, kAreas[sQv->region]);
    showSearch(Port_LobbyStartQuick(sQv->search.queue), kSearchQuick, kHubQuickMatch);
}

// Opens a team room with the player's name and the fingerprint of the game data. The steps run in
// order: options, connection, room, then the room's screen.
void searchTagBattle()
{
    constexpr i32 kFreeForAll = 1, kTwoAgainstTwo = 2, kNoTimeLimit = 4;
    constexpr i32 kTeamSizes[] = {3, 2, 5};

    // The duel uses the same field with 0 or 1, so a value outside 1 to 3 can arrive here and
    // becomes two against two.
    if (sQv->search.queue < kFreeForAll || sQv->search.queue > 3)
        sQv->search.queue = kTwoAgainstTwo;
    Port_SettingSave("klx_quick_mode", sQv->search.queue);
    u64 fingerprint;
    if (Port_TagDataFingerprint(&fingerprint) != 1)
        return;
    Port_TagCPUOptions(0, kTagUsualDifficulty);
    if (!Port_TagConnect(Port_TagEndpoint())) {
        Qv_Notice(Port_TagError());
        return;
    }
    const i32 teamSize = kTeamSizes[sQv->search.queue - 1];
    Port_TagModeOptions(sQv->search.queue == kFreeForAll, 1);
    // Both sides together: queue 1 gives teams of 3 and so 6 players, queue 2 gives 4, and queue 3
    // gives 10.
    sQv->quickHumans = 2 * teamSize;
    sQv->quickStartSent = sQv->tagJoin = 0;
    Port_TagOpen(teamSize, kNoTimeLimit, Port_NetNameGet(), fingerprint);
    TagRoom_Enter();
}

const char *failureText(i32 state)
{
    switch (state) {
    case kSearchUnreachable:
        return "THE TWO GAMES COULD NOT REACH EACH OTHER, EVEN THROUGH THE RELAY";
    case kSearchOtherVersion:
        return "THE OTHER GAME IS ANOTHER VERSION: BOTH NEED THE SAME RELEASE";
    case kSearchRefused:
        return "THE CONNECTION WAS REFUSED";
    default:
        return "THE SEARCH COULD NOT BE STARTED";
    }
}

// Gets 0 or a negative state. Zero ends the search without a word, while a negative one first
// shows its reason. Both then cancel the search and leave its screen.
void endSearch(i32 state)
{
    if (state == kSearchRefused)
        Qv_Say(Port_LobbyError());
    if (state < 0)
        Qv_Notice(failureText(state));
    Qv_SearchLeave();
}

// Puts the found rival on the search screen, even if the player was on the waiting screen, and
// starts the countdown that Qv_SearchNews runs down.
void meetRival()
{
    constexpr i32 kLaunchCountdown = 4;
    sQv->rivalFound = 1;
    sQv->launchCountdown = kLaunchCountdown;
    // Noted before the launch: once the number differs from this, Qv_SearchNews knows that the
    // match is over.
    sQv->sessionsEnded = Port_NetSessionsEnded();
    Screen_PlaySound(kScreenConfirm);
    Qv_SetMode(kHubSearching);
}

void returnFromMatch()
{
    sQv->rivalFound = 0;
    // A new ranked search needs both a request for it and a last search that came from the ranked
    // screen. Anything else goes home.
    if (!Port_NetTakeRankedRequeue() || sQv->search.back != kHubRanked)
        return Qv_SetMode(kHubHome);
    Port_LobbyCancel();
    Qv_SetMode(kHubRanked);
    Qv_RankedStart();
}

} // namespace

void Qv_RankedStart()
{
    constexpr i32 kLoading = 0, kOpen = 1;

    RankedView ranked;
    Port_RankedView(&ranked);
    // The name is checked first, so a player without a usable one isn't told about the ranked
    // service's state.
    if (!Qv_NicknameCanPlay())
        return;
    if (ranked.state != kOpen) {
        return Qv_Say(ranked.state == kLoading ? "Loading Ranked status..."
                                               : "Ranked is temporarily unavailable. Please try again later.");
    }
    if (Qv_Vanilla(1))
        showSearch(searchRanked(), kSearchQuick, kHubRanked);
}

void Qv_QuickStart()
{
    // Clears the mark that a ranked search may have left set, or this match would be searched for
    // as ranked.
    Port_RankedSearch(0);
    if (!Qv_Vanilla(1))
        return;
    if (sQv->quickTeams)
        searchTagBattle();
    else
        searchDuel();
}

// Joins with the code in search.code, typed or taken from the room list. A code of the wrong
// length is refused before the network is used.
void Qv_JoinTry()
{
    if (sQv->codeLen != kRoomCodeLength) {
        return Qv_Refuse(sQv->tagJoin ? "ROOM CODES HAVE SIX CHARACTERS." : "A ROOM CODE HAS SIX LETTERS AND NUMBERS");
    }
    Screen_PlaySound(kScreenConfirm);
    if (!sQv->tagJoin) {
        if (!Qv_Vanilla(0))
            return;
        Port_NetOptions(-1, -1);
        // The screen in use now becomes the one to return to, so cancelling leads back to where
        // the code came from.
        showSearch(Port_LobbyStartCode(0, sQv->search.code), kSearchLobbyCode, sQv->screen);
    } else if (Port_TagJoinCode(sQv->search.code)) {
        TagRoom_Enter();
    } else {
        Qv_Notice(Port_TagError());
    }
}

void Qv_SearchLeave()
{
    const i32 back = sQv->search.back;
    Port_LobbyCancel();
    // A search that was begun from one of the search's own screens goes home, since returning to
    // it would show a search that was just cancelled.
    Qv_SetMode(back == kHubSearching || back == kHubWaiting ? kHubHome : back);
}

// Starts a ranked search again while training goes on. The search's kind and return screen stay as
// they were, and just its clock begins anew.
void Qv_SearchOn()
{
    Port_LobbyCancel();
    if (searchRanked() < 0)
        return Port_UiNotice(kNoNetwork);
    Port_LobbyBackground(1);
    sBackgroundSearch.frames = 0;
}

// Polls the search for the screens that show it. It returns 1 when it has handled something and
// the caller should skip its buttons, and 0 when the search simply goes on.
i32 Qv_SearchNews()
{
    if (sQv->leaving) // for training: the search goes on in the background, which takes the player to his match
        return 0;
    if (sQv->rivalFound) {
        if (Port_NetSessionsEnded() != sQv->sessionsEnded) {
            returnFromMatch();
            return 1;
        }
        // Counts calls: from 4, the fourth call reaches 0 and launches. The check for more than 0
        // keeps later calls from launching again.
        if (sQv->launchCountdown > 0 && --sQv->launchCountdown == 0)
            Port_LobbyLaunch();
        return 1;
    }
    const i32 state = Port_LobbyPoll();
    if (state == kSearchInLobby) {
        Screen_PlaySound(kScreenConfirm);
        Qv_LobbyOpen();
    } else if (state == kSearchConnected) {
        meetRival();
    } else if (state > 0) {
        return 0;
    } else {
        endSearch(state);
    }
    return 1;
}
