/*
 * Runs the home screen of the hub: it moves a cursor over eight rows and opens the one that is
 * confirmed. The input handler runs each frame and sets its prompts even while the hub is closed
 * to keys. A confirmed row goes through one function that checks the nickname, prepares the state
 * of the next screen and then switches mode or leaves the hub.
 */
#include "menus/hub/hub.h"

#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "online/profile.h"
#include "sys/pads/pad.h"

#include <iterator>

namespace {

// The order must match kHomeLabels, because homeRow indexes the labels and is compared with these
// values.
enum HomeRow : i32 {
    kQuickMatch,
    kRanked,
    kCreateMatch,
    kPublicRooms,
    kTagTeams,
    kTournament,
    kProfile,
    kTraining,
};

void tellOfUpdates()
{
    if (sQv->updateShown)
        return;
    i32 minimum, latest;
    const i32 own = Port_LobbyRelease(&minimum, &latest);
    // Only falling below the minimum matters; being older than the latest release says nothing.
    // The flag is set just when the message is shown, so the check repeats until then.
    if (own >= minimum)
        return;
    sQv->updateShown = 1;
    Qv_Say("Update available. Online servers are unreachable until you update.");
}

void openQuickMatch()
{
    constexpr i32 kSearchRow = 2, kLongAgo = 100000;
    sQv->quickTeams = 0;
    sQv->search.queue = Qv_ReadSetting("qvo_queue", 0, 0, 1);
    sQv->quickRow = kSearchRow;
    // Dates the last question 100000 frames back, so that the wait since then counts as long over.
    sQv->queueAskFrame = sQv->frame - kLongAgo;
    Qv_SetMode(kHubQuickMatch);
}

void openRanked()
{
    sQv->rankedRow = sQv->rankedPage = 0;
    if (!Qv_IsTesting())
        Port_RankedRefresh(1);
    Qv_SetMode(kHubRanked);
}

void openRow(i32 row)
{
    constexpr i32 kCreateRow = 7;

    // The ranked, profile and training rows open without a nickname that can play.
    const bool needsName = row != kRanked && row != kProfile && row != kTraining;
    if (needsName && !Qv_NicknameCanPlay())
        return;
    // Returns before the confirm sound below.
    if (row == kTournament)
        return Qv_OpenPrivacy(kHubHome, 1);
    Screen_PlaySound(kScreenConfirm);
    switch (row) {
    case kQuickMatch:
        return openQuickMatch();
    case kRanked:
        return openRanked();
    case kCreateMatch:
        // Puts the cursor on Create Room, the last row of that screen, so one more press creates
        // with the saved rules.
        sQv->lobbyRow = kCreateRow;
        return Qv_SetMode(kHubNewLobby);
    case kPublicRooms:
        sRoomMenuRow = 0;
        return Qv_SetMode(kHubRoomMenu);
    case kTagTeams:
        return Qv_Leave(kHubToTagScreens);
    case kProfile:
        sQv->profileRow = 0;
        return Qv_SetMode(kHubProfile);
    case kTraining:
        sPracticeRow = 0;
        return Qv_SetMode(kHubTraining);
    }
}

} // namespace

const char *const kHomeLabels[8] = {"Quick Match", "Ranked",     "Create Match", "Public Rooms",
                                    "Zuv Urav",    "Tournament", "Profile",      "Training"};

void HubHome_Input(bool isOpen)
{
    tellOfUpdates();
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    if (PortQvo_HasCommunity() && (PortQvo_CommunityTake() || Qv_Pressed(kGameSquare))) {
        Screen_PlaySound(kScreenConfirm);
        PortQvo_OpenCommunity();
        return;
    }
    Ps_Move(&sQv->homeRow, std::size(kHomeLabels));
    if (Qv_Pressed(kGameCross)) {
        openRow(sQv->homeRow);
    } else if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_Leave(kHubToMenu);
    }
}

void HubHome_Focus(char *out, i32 size)
{
    Ps_Copy(out, kHomeLabels[sQv->homeRow], size);
}
