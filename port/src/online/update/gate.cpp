// Online play waits while the game must be updated.
#include "online/update.h"

#include <atomic>

namespace {

constinit std::atomic<i32> sOnlineRequired;

i32 updateState()
{
    UpdateStatus status;
    Update_Status(&status);
    return status.state;
}

} // namespace

i32 Update_OnlineRequired()
{
    return sOnlineRequired;
}

void Update_SetOnlineRequired(i32 isRequired)
{
    // The exchange gives the old value, so only the change from not required to required starts a
    // recheck, and repeated reports don't.
    if (!sOnlineRequired.exchange(isRequired != 0) && isRequired)
        Update_Recheck();
}

i32 Update_BlocksOnline()
{
    const i32 state = updateState();
    // Relies on the order of UpdateState: downloading, verifying, ready, installing and installed
    // block, while found and failed don't.
    return sOnlineRequired || (state >= kUpdateDownloading && state <= kUpdateInstalled);
}

const char *Update_OnlineNote()
{
    if (sOnlineRequired)
        return "A game update is required for online play. Return to a menu to download it and restart.";
    // Meant for when Update_BlocksOnline() holds; an idle updater would get this text too.
    if (updateState() < kUpdateReady)
        return "An update is downloading: new online sessions are paused until it is verified.";
    return "An update is ready: online play resumes after it installs at the main menu.";
}
