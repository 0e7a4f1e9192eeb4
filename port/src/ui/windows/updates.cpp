/*
 * Drives the updater from the overlay. update_tick finishes an installed update, tells how the
 * last one went, looks for new versions, downloads them and queues the question that
 * update_prompt_draw shows. What it learns is kept in gUpdates, which the panel and the prompt
 * share. Installing, restarting and checking again wait for Updates_AreAllowed, which wants a
 * suitable menu and no online activity, whereas a download may run during play.
 */
#include "ui/windows/updates.h"

#include "core/environment.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "net/lobby.h"
#include "net/session.h"
#include "online/update.h"
#include "peer/tag_room.h"
#include "platform/clock.h"
#include "speech/speech.h"
#include "text/cut.h"
#include "ui/accessibility.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/state.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <string>
#include <utility>

UpdatePanel gUpdates;

namespace {

constexpr u64 kFirstCheck = 4000, kCheckAgain = 300000; // milliseconds

bool sChecks; // by itself
u64 sNextCheck;

bool isOffline()
{
    return !Port_NetActive() && !Lobby_Active() && !Port_NetSpectating() && !Port_TagNetwork();
}

bool isUndisturbed()
{
    return !gUi.isOpen && !gUi.isQuitAsked && Updates_AreAllowed();
}

// Ends this version when the new one has started.
void changeOver()
{
    static bool isTried = false;
    UpdateStatus status;
    Update_Status(&status);
    // The exchange comes last, so the single try is used up only when the update is installed and
    // a restart is allowed. If the relaunch fails, the message in why remains for the panel.
    if (status.state != kUpdateInstalled || !Updates_AreAllowed() || std::exchange(isTried, true))
        return;
    if (Update_Relaunch())
        return Port_AskExit(0);
    Text_Copy(gUpdates.why, sizeof(gUpdates.why),
              "The update is installed, but the new version could not be started: close the game and start it again.");
}

void maintainTextures()
{
    static bool isOffered = false;
    if (isOffered || !isUndisturbed())
        return;
    // Set before the call, so maintenance that doesn't start is not tried again in this run.
    isOffered = true;
    if (!Update_StartTextureMaintenance(f1_language()))
        return;
    Port_AskExit(0);
}

void tellOfLastUpdate()
{
    static bool isTold = false;
    // Update_LastResult also fills gUpdates.installed, which the panel reads. The exchange makes
    // that happen once.
    if (std::exchange(isTold, true) || Update_LastResult(gUpdates.installed) <= 0)
        return;
    char text[256];
    upd_fill(text, "Updated to {version}.", gUpdates.installed, 0);
    Notice_Show(text, 10000);
}

void tellOfFailure(const UpdateStatus &status)
{
    // isApplied is taken back only in the failed state. A download that fails before the player
    // confirmed a restart gives no notice, and a failed install gives one.
    if (status.state != kUpdateFailed || !std::exchange(gUpdates.isApplied, false))
        return;
    Text_Copy(gUpdates.why, sizeof(gUpdates.why), Updates_Failure(status)); // the next download may begin at any time
    const char *const text = f1_text("The update was not installed. F1, Updates, tells why.");
    Notice_Show(text, 10000);
    PortA11y_Say(text, 0);
}

bool checksAtStart()
{
    // The variable outranks both the driver and the setting: "0" turns the check off, "1" turns it
    // on.
    if (const char *wish = Port_GetEnv("KLW_UPDATE_CHECK"))
        return std::atoi(wish) != 0;
    const char *driver = SDL_GetCurrentVideoDriver();
    // No driver is treated like the dummy one, so a run without a real display doesn't check by
    // itself.
    const std::string_view name = driver ? driver : "dummy";
    return name != "offscreen" && name != "dummy" && Port_Setting("update_check", 1);
}

void startChecking(u64 now)
{
    // Fixed at the first call, so the wait counts from the first tick and not from the clock's
    // zero. With a first tick at 10000 the check comes at 14000 or soon after, and the next no
    // earlier than 300000 later.
    static const u64 since = now;
    if (gUpdates.isAsked || now < since + kFirstCheck)
        return;
    gUpdates.isAsked = true;
    sChecks = checksAtStart();
    sNextCheck = now + kCheckAgain;
    if (sChecks)
        Update_Check();
}

void checkAgain(const UpdateStatus &status, u64 now)
{
    // A failure of an installable update is left to the retries in download().
    const bool isDone = status.state == kUpdateNone || (status.state == kUpdateFailed && !status.isInstallable);
    if (!sChecks || !isDone || now < sNextCheck || !Updates_AreAllowed())
        return;
    // Gives whatever the new check finds its full number of tries.
    gUpdates.attempts = 0;
    sNextCheck = now + kCheckAgain;
    Update_Recheck();
}

void download(const UpdateStatus &status, u64 now)
{
    constexpr i32 kAttempts = 3;
    constexpr u64 kFirstPause = 5000, kPause = 15000;
    // Moves on with each tick in these states, so an install that fails at 100000 is followed by a
    // download no earlier than about 115000.
    if (status.state == kUpdateReady || status.state == kUpdateInstalling)
        gUpdates.retryAt = now + kPause; // time to read why the install failed, which it may do at once
    const bool begins = status.state == kUpdateFound && !gUpdates.attempts;
    // A download begun at 0 that fails at 2000 is retried at 5000, and after another failure at
    // 20000. That third try is the last until attempts is cleared.
    const bool retries = status.state == kUpdateFailed && gUpdates.attempts < kAttempts && now >= gUpdates.retryAt;
    if (!status.isInstallable || !(begins || retries))
        return;
    gUpdates.attempts++;
    gUpdates.retryAt = now + (begins ? kFirstPause : kPause);
    Update_Download();
}

void replaceAll(std::string *text, std::string_view name, std::string_view value)
{
    // Continues behind the inserted value, so a value that contains the name itself can't loop
    // forever.
    for (std::size_t at = 0; (at = text->find(name, at)) != std::string::npos; at += value.size())
        text->replace(at, name.size(), value);
}

} // namespace

void update_tick()
{
    if (!gUi.isReady)
        return;
    const u64 now = Clock_Ms();
    changeOver();
    maintainTextures();
    tellOfLastUpdate();
    startChecking(now);

    UpdateStatus status;
    Update_Status(&status, f1_text);
    tellOfFailure(status);
    checkAgain(status, now);
    download(status, now);
    // Repeats in each tick until the question is open or dismissed, which makes up for a request
    // that open() turned down.
    if (status.state == kUpdateReady && !gUi.isUpdateAsked && !gUpdates.isPromptDismissed && isUndisturbed())
        gUpdates.isPromptQueued = true;
}

bool upd_menu()
{
    constexpr i32 kExcluded[] = {kPageFighters,     kPageOtherFighters, kPageTournamentEntry,
                                 kPageUltimateSolo, kPageUltimateTeam,  kPageDialog,
                                 kPageStill};
    // The reference counts as a menu while it shows fighters.
    if (!gPortMenuMode && Port_GameMode() != kStepReference)
        return false;
    const i32 page = Port_UpdateMenuScreen();
    // Pages numbered below the main menu don't count, nor does a menu while a save runs, because
    // an update ends the process.
    return page >= kPageMainMenu && std::ranges::find(kExcluded, page) == std::end(kExcluded) && !Saving_Runs();
}

bool Updates_AreAllowed()
{
    return upd_menu() && isOffline();
}

void upd_apply()
{
    gUpdates.why[0] = 0;
    if (!Updates_AreAllowed()) {
        Text_Copy(gUpdates.why, sizeof(gUpdates.why), "Restart the update from an offline menu.");
        return;
    }
    // Set before the install starts, because tellOfFailure stays silent unless isApplied is set.
    gUpdates.isPromptDismissed = gUpdates.isApplied = true;
    Update_Install();
}

const char *Updates_Language()
{
    constexpr const char *kCodes[] = {"es", "en", "pt"};
    // The index must be 0, 1 or 2, in the order of these codes.
    return kCodes[f1_language()];
}

void upd_fill(char out[256], const char *english, const char *version, i32 number)
{
    std::string text = f1_text(english);
    // Replaced before the version, so a version's own text is not searched for {percent}. A null
    // version leaves {version} standing.
    replaceAll(&text, "{percent}", std::to_string(number));
    if (version)
        replaceAll(&text, "{version}", version);
    Text_Copy(out, 256, text);
}
