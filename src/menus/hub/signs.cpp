// What the online mode shows over battles: that a search goes on during training, and what a spectator sees.
#include "menus/hub/texts/text.h"

#include "menus/port_screen.h"
#include "net/session.h"
#include "watch/traces/menu_switches.h"

#include <cstdio>
#include <cstring>

namespace {

void beginPage()
{
    Ps_PageSet();
    Ps_SetShift(0.0_r);
}

// Describes the search from the copy made on leaving the hub, as the sign is drawn while training
// runs.
HubLine getSearch()
{
    if (sBackgroundSearch.kind == kSearchQuick) {
        const bool isRanked = sBackgroundSearch.back == kHubRanked;
        HubLine line = HubText_Fill(isRanked ? "Ranked: " : "Quick Match: ");
        Ps_Cat(line.text, !isRanked && sBackgroundSearch.queue ? "Teams" : "One on One", sizeof line.text);
        return line;
    }
    HubLine line = HubText_Fill("Joining lobby ");
    const size_t used = std::strlen(line.text);
    // The code is added behind the prefix and cut off if the line has no room for it.
    std::snprintf(line.text + used, sizeof line.text - used, "%s", sBackgroundSearch.code);
    return line;
}

struct StatusLine {
    HubLine text;
    Real y, size;
    i32 style;
};

// Picks one line for the spectator by urgency: catching up hides a lost match, and both hide the
// usual view and buttons. If no status can be had, the view is shown.
StatusLine getStatus()
{
    constexpr const char *kViews[] = {"PLAYER 1", "PLAYER 2", "SPLIT SCREEN"};
    NetSpecStatus status;
    const bool isKnown = Port_NetSpecStatus(&status) != 0;
    // 0 is a real value here and shows as 0%; a negative one means that nothing has to be caught
    // up.
    if (isKnown && status.catchUp >= 0)
        return {HubText_Fill("CATCHING UP WITH THE MATCH... %d%%", status.catchUp), 408.0_r, 0.46_r, kTextGood};
    if (isKnown && status.desyncAt)
        return {HubText_Fill("NO LONGER THE PLAYERS' FIGHT (SINCE FRAME %d)", status.desyncAt), 408.0_r, 0.42_r,
                kTextDim};
    HubLine view = HubText_Fill("VIEW: ");
    // The remainder maps the view to one of three names: view 3 is PLAYER 1 again.
    Ps_Cat(view.text, kViews[Port_NetSpecView() % 3], sizeof view.text);
    Ps_Cat(view.text, "   R1: CHANGE   START: MENU", sizeof view.text);
    return {view, 409.0_r, 0.42_r, kTextPlain};
}

// Switches on raw text and centring for one line and puts both back, so later drawing is not
// affected. The middle, 256, is also that of the spectator's panel, which spans 136 to 376.
void drawCentred(Real y, const char *text, Real size, Real room, i32 style)
{
    PortOnline_Raw(1);
    Ps_Align(kAlignCentre);
    Ps_Text(256.0_r, y, text, size, room, style);
    Ps_Align(kAlignLeft);
    PortOnline_Raw(0);
}

} // namespace

// Draws the search sign over training. It must run once a frame, since the clock advances by one
// on every call that gets as far as drawing.
void PortQvo_SparSign()
{
    if (!gPortQvoSpar)
        return;
    // Comes before the background check, so a ranked search begun again here can show its sign in
    // this same frame, from 0:00.
    if (Port_NetTakeRankedRequeue())
        Qv_SearchOn();
    if (!Port_LobbyInBackground())
        return;
    sBackgroundSearch.frames++;
    beginPage();
    Ps_Panel(kPicDialog, {128.0_r, 66.0_r, 384.0_r, 124.0_r}, 112);
    Ps_MsgLiteral(146.0_r, 72.0_r, HubText_GetClock("Searching for a rival...  %d:%02d", sBackgroundSearch.frames).text,
                  1.0_r, kOpaque);
    Ps_MsgLiteral(146.0_r, 93.0_r, getSearch().text, 1.0_r, kOpaque);
}

// Gives the spectator's menu the first say and passes its result on if it isn't zero. The panel
// with names and status is drawn otherwise, and the result is then 0.
i32 PortQvo_SpecDraw(i32 blanks)
{
    if (const i32 isMenu = PortSpecMenu_Frame(blanks))
        return isMenu;
    if (!Port_NetSpectating() || !Port_SpecLineShown())
        return 0;
    beginPage();
    Ps_Panel(kPicDialog, {136.0_r, 382.0_r, 376.0_r, 434.0_r}, 96);
    char players[96];
    Qv_Subst(players, sizeof players, "Spectating %s vs %s", Port_NetName(0), Port_NetName(1), 0);
    drawCentred(386.0_r, players, 0.56_r, 220.0_r, kTextSelected);
    const StatusLine status = getStatus();
    // The width of 224 leaves 8 free on either side of the panel's 240.
    drawCentred(status.y, status.text.text, status.size, 224.0_r, status.style);
    return 0;
}
