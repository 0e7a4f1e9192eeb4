// The screen of a search, until a rival or the lobby is found.
#include "menus/hub/hub.h"

#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "sys/pads/pad.h"

#include <cstdio>

namespace {

void openTraining()
{
    // Must equal kBegin of the waiting screen's rows. The cursor starts there, so a further Cross
    // begins training with the fighters chosen before.
    constexpr i32 kBeginRow = 2;
    Screen_PlaySound(kScreenConfirm);
    sQv->waitRow = kBeginRow;
    Qv_SetMode(kHubWaiting);
}

void cancel()
{
    Screen_PlaySound(kScreenCancel);
    sQv->updateFrames = 0;
    Qv_SearchLeave();
}

void sayRival(char *out, size_t size)
{
    const char *region = Port_LobbyRivalRegion();
    // An empty region leaves out the second sentence altogether, since its opening words are then
    // replaced by an empty string.
    std::snprintf(out, size, "%s%s%s", PortText_Line("Your rival is here! The match begins."),
                  *region ? PortText_Line(" Your rival is from ") : "", region);
}

} // namespace

void HubSearching_Input(bool isOpen)
{
    // With a rival found there is nothing to offer: Qv_SearchNews returns 1 from then on, which
    // keeps the buttons below from being reached, unless the hub is already leaving.
    if (!sQv->rivalFound) {
        Ps_Prompt(kHubSquare, "Train While Waiting");
        Ps_Prompt(kHubCircle, "Cancel");
    }
    if (Qv_SearchNews() || !isOpen)
        return;
    if (Qv_Pressed(kGameSquare))
        openTraining();
    else if (Qv_Pressed(kGameCircle | kGameTriangle))
        cancel();
}

void HubSearching_Focus(char *out, i32 size)
{
    // Ranked and quick searches share the kind kSearchQuick, so the screen to go back to is what
    // tells them apart.
    const bool isRanked = sQv->search.back == kHubRanked;
    if (sQv->rivalFound)
        sayRival(out, static_cast<size_t>(size));
    else if (sQv->search.kind == kSearchQuick)
        Ps_Copy(out,
                isRanked            ? "Ranked: searching"
                : sQv->search.queue ? "Quick match, teams: searching"
                                    : "Quick match, one on one: searching",
                size);
    else
        Ps_Copy(out, (PortText_Line("Joining lobby ") + Qv_Spell(sQv->search.code)).c_str(), size);
}
