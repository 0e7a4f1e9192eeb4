// Why the port's screens run: the way from menus and battles into the hub, and out of it again.
#include "menus/hub/hub.h"

#include "battle/tag.h"
#include "core/environment.h"
#include "main/progress.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/select/tag_select.h"
#include "peer/tag_lobby.h"
#include "sound/stream.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

i32 gPortScreen;
i32 gPortQvoSpar;
i32 sTagHomeEntry;
i32 sTagOfflineMode = kPlayOne;

namespace {

enum AfterBattle : i32 { kChooseAgain = 1, kRoomLeft = 2 };
constexpr i32 kTagBattle = 3; // set up: what the step machine gets
constexpr i32 kArchive = 0;
constexpr i32 kSelectMember = 2;
constexpr i32 kMusic = 2072;

// Where the tag-team screens lead when they are left: a progress step, or the hub.
constexpr i32 kOriginMainMenu = kStepPortScreen, kOriginHub = -1;
// Kept here because the battle runs between the call that sets it and returnFromBattle, which
// reads it.
i32 sTagMenuOrigin;

i32 leaveFor(i32 step, i32 portScreen)
{
    gProgress->step = step;
    gPortScreen = portScreen;
    // Zero means no battle, so callers can hand it on as their own result.
    return 0;
}

i32 beginTagBattle(i32 portScreen)
{
    Adx_StopAll();
    // The screen is named now but runs after the battle.
    leaveFor(kStepPortScreen, portScreen);
    return kTagBattle;
}

i32 getLocalEntry()
{
    return Port_TagOfflineMode() == kPlayComputers ? kSectionSpectator : kSectionLocal;
}

// Else the hub would show it as an online one.
void closeLocalRoom()
{
    if (Port_TagOfflineMode())
        Port_TagClose();
}

// Goes back and forth between the hub and the choice of fighters until a battle is set up
// (kTagBattle) or the hub is left (0). A rematch skips the hub as long as the room is still at
// choosing; if that choice is left, the hub opens after all.
i32 PortTag_Run(i32 entry, i32 origin, i32 isRematch)
{
    sTagMenuOrigin = origin;
    bool isSetUp = isRematch && Port_TagPhase() == kRoomSelect && TeamSel_TagRun(kSelectMember);
    while (!isSetUp) {
        closeLocalRoom();
        PortQvo_TagEntry(entry);
        Bgm_Play(kMusic);
        if (PortQvo_Run() != kHubToTagSelect) {
            PortQvo_TagEntry(kSectionHub);
            Adx_StopAll();
            return 0;
        }
        isSetUp = TeamSel_TagRun(kSelectMember);
        // Read before the next round closes the local room, so that the hub opens again in the
        // section that fits it.
        entry = Port_TagOfflineMode() ? getLocalEntry() : kSectionOnline;
    }
    PortQvo_TagEntry(kSectionHub);
    return beginTagBattle(Port_TagOfflineMode() ? kAfterLocalBattle : kAfterOnlineBattle);
}

i32 returnFromBattle(i32 screen)
{
    const bool isOnline = screen == kAfterOnlineBattle;
    const i32 after = TagBattle_TakeReturn();
    if (isOnline && after == kRoomLeft)
        Port_TagClose();
    if (Port_GetTestEnv("KLX_TAG_OFFLINE_TEST"))
        std::fprintf(stderr, "tag offline: back=%d origin=%d\n", after, sTagMenuOrigin);

    const i32 entry = isOnline ? kSectionOnline : getLocalEntry();
    if (PortTag_Run(entry, sTagMenuOrigin, after == kChooseAgain))
        return kTagBattle;
    // This origin is no progress step, so the hub is named as the next screen instead.
    if (sTagMenuOrigin == kOriginHub)
        return leaveFor(kStepPortScreen, kOnlineHub);
    return leaveFor(sTagMenuOrigin == kOriginMainMenu ? kStepMainMenu : sTagMenuOrigin, kNoPortScreen);
}

// A room goes on where the battle left it: in the next battle, or with another choice of fighters.
bool continuesInRoom()
{
    // The next battle is tried first; only when there is none is the last battle's return taken
    // and looked at.
    if (Port_TagNetwork() && Port_TagPhase() == kRoomLoad && Port_TagResultChoice() == 0 && TagBattle_ConfigureLocal())
        return true;
    const i32 after = TagBattle_TakeReturn();
    if (after == kRoomLeft)
        Port_TagClose();
    const bool choosesAgain = after == kChooseAgain || (Port_TagPhase() == kRoomSelect && Port_TagResultChoice() == 1);
    if (choosesAgain && TeamSel_TagRun(kSelectMember))
        return true;
    closeLocalRoom();
    return false;
}

i32 leaveHub(i32 exitCode)
{
    Adx_StopAll();
    if (exitCode == kHubToTraining)
        return leaveFor(kStepTraining, kNoPortScreen);
    if (exitCode == kHubToMenu)
        return leaveFor(kStepMainMenu, kNoPortScreen);
    // Other exit codes are returned in place of the 0, and a nonzero one keeps the archive loaded
    // in PortScreen_Main.
    leaveFor(kStepTrainingSelect, kNoPortScreen);
    return exitCode;
}

i32 runHub()
{
    PortQvo_TagEntry(kSectionHub);
    // A room that is still going comes before the hub, so after a battle its players need not pass
    // through the hub.
    if (continuesInRoom())
        return beginTagBattle(kOnlineHub);
    Bgm_Play(kMusic);
    for (;;) {
        const i32 exitCode = PortQvo_Run();
        if (exitCode == kHubToTagSelect) {
            if (TeamSel_TagRun(kSelectMember))
                return beginTagBattle(kOnlineHub);
            closeLocalRoom();
        } else if (exitCode == kHubToTagScreens) {
            Adx_StopAll();
            if (PortTag_Run(kSectionOnline, kOriginHub, 0))
                return kTagBattle;
            // PortTag_Run stops the music when it is left without a battle.
            Bgm_Play(kMusic);
        } else {
            return leaveHub(exitCode);
        }
    }
}

i32 runScreen(i32 screen)
{
    if (screen == kAfterLocalBattle || screen == kAfterOnlineBattle)
        return returnFromBattle(screen);
    if (screen == kOnlineHub)
        return runHub();
    if (screen == kTagScreens && PortTag_Run(kSectionLocal, kOriginMainMenu, 0))
        return kTagBattle;
    // Also reached when the tag screens are left without a battle.
    return leaveFor(kStepMainMenu, kNoPortScreen);
}

} // namespace

i32 PortScreen_Main()
{
    // Taken and cleared before the screen runs, because runScreen may name the next one; clearing
    // it afterwards would lose that.
    const i32 screen = std::exchange(gPortScreen, kNoPortScreen);
    Screen_LoadArchive(kSlotDuel, kArchive);
    const i32 battle = runScreen(screen);
    if (!battle)
        Screen_FreeArchive(kSlotDuel);
    return battle;
}

i32 PortTagOffline_Run(i32 mode, i32 origin, i32 isRematch)
{
    const char *tested = Port_GetTestEnv("KLX_TAG_OFFLINE_TEST");
    // The test variable can only force kPlayTogether; with another value the caller's mode stands.
    if (tested && std::atoi(tested) == kPlayTogether)
        mode = kPlayTogether;
    const bool isSpectator = PortQvo_TagOfflineMode(mode) == kPlayComputers;
    return PortTag_Run(isSpectator ? kSectionSpectator : kSectionLocal, origin, isRematch);
}

i32 PortQvo_TagOfflineMode(i32 mode)
{
    // A mode out of range becomes kPlayOne, and the corrected one is returned, which
    // PortTagOffline_Run relies on.
    sTagOfflineMode = mode < kPlayOne || mode > kPlayTogether ? i32{kPlayOne} : mode;
    return sTagOfflineMode;
}

void PortQvo_TagEntry(i32 entry)
{
    sTagHomeEntry = entry;
}

i32 PortTag_DedicatedMenu()
{
    // True from when PortTag_Run has set up a battle until PortScreen_Main takes the value.
    return gPortScreen == kAfterLocalBattle || gPortScreen == kAfterOnlineBattle;
}
