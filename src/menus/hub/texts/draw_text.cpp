// All that is written on the hub's screens: title, name, the screen's own texts, and the notice.
#include "menus/hub/texts/text.h"

#include "net/session.h"
#include "online/profile.h"
#include "peer/tag_lobby.h"

#include <algorithm>

namespace {

// Once a rival is found, both special titles give way to "Searching", whatever kind of search it
// was.
const char *getSearchTitle()
{
    if (!sQv->rivalFound && sQv->search.kind == kSearchLobbyCode)
        return "Joining Room";
    return !sQv->rivalFound && sQv->search.kind == kSearchOwnRoom ? "Room Open" : "Searching";
}

const char *getRoomTitle()
{
    // Quick matches keep their own title only until the selection phase. From then on the title
    // depends on Qv_IsPlain alone.
    const bool isSelecting = Port_TagPhase() >= kRoomSelect;
    if (sQv->quickHumans && !isSelecting)
        return "Quick Match";
    return isSelecting && !Qv_IsPlain() ? "Lobby" : "Zuv Urav Room";
}

const char *getTitle()
{
    // Screens that break out of the switch, and those not named in it, take their title from
    // kHubScreenTable.
    switch (sQv->screen) {
    case kHubSearching:
        return getSearchTitle();
    case kHubTagRoom:
        return getRoomTitle();
    case kHubJoin:
        return sQv->tagJoin || !Qv_IsPlain() ? "Join Room" : "Join";
    case kHubTag:
        if (!Qv_IsPlain())
            return sQv->section == kSectionLocal ? "Local Battle" : "Online Battles";
        break;
    case kHubTagCamera:
        if (!Qv_IsPlain())
            return "Options";
        break;
    }
    return kHubScreenTable[sQv->screen].title;
}

void drawTagTitle()
{
    constexpr Real kMiddle = 38.0_r, kHeight = 46.0_r;
    // The logo's width follows from its height, and the title starts 14 to the right of it, so
    // another picture shape moves the text along.
    const Real left = Ps_Left() + 18.0_r, width = Ps_WidthAt(kPicTagLogo, kHeight);
    Ps_Icon(kPicTagLogo, left + width * 0.5_r, kMiddle, kHeight, kOpaque);
    HubText_Draw({.x = left + width + 14.0_r, .middle = kMiddle, .size = 0.9_r, .room = 240.0_r}, getTitle());
}

void drawHubTitle()
{
    constexpr Real kSize = 1.3_r, kRoom = 248.0_r;
    Ps_Heading(16.0_r, Ps_TextTop(26.0_r, kSize), getTitle(), kSize, kRoom, kOpaque);
}

// On the plate at the right, with the orbs that he has collected.
void drawPlayer()
{
    RankedView ranked;
    Port_RankedView(&ranked);
    // The orb needs both a ranked state of 1 and at least one ball; otherwise the name may use the
    // space up to the plate's edge.
    const bool hasOrbs = ranked.state == 1 && ranked.zephraBalls > 0;
    const Real right = Qv_GetPlateShift() + 494.0_r;
    // With an orb the name ends 24 further left, which leaves the orb its place at the right.
    HubText_DrawRaw({.x = right - (hasOrbs ? 24.0_r : 0.0_r),
                     .middle = 27.0_r,
                     .room = 160.0_r,
                     .style = kTextSelected,
                     .align = kAlignRight},
                    Port_NetNameGet());
    if (hasOrbs)
        HubText_DrawOrb(std::min(ranked.zephraBalls, 7), right - 9.0_r, 27.0_r, 20.0_r);
}

// On a plate of its own, just above the message: the edge of that window would cross the letters.
void drawNotice()
{
    constexpr Real kSize = 0.56_r, kMiddle = 312.0_r, kRoom = 450.0_r;
    // Opacity rises by 8 per remaining frame up to 16 frames, so it is 128 at most, and 4 frames
    // give 32. At zero nothing is drawn.
    const i32 alpha = std::min(sQv->noticeFrames, 16) * 8;
    if (alpha <= 0)
        return;
    PortOnline_Raw(1);
    // Measured in raw mode, as the notice is also drawn in it. A width of 200 gives a half of 118,
    // so the plate runs from 138 to 374; beyond 450 the plate stops growing, as the text is held
    // to that room.
    const Real half = std::min(Ps_DrawnWidth(sQv->notice, kSize), kRoom) * 0.5_r + 18.0_r;
    Ps_Panel(kPicDialog, {256.0_r - half, kMiddle - 14.0_r, 256.0_r + half, kMiddle + 14.0_r}, alpha);
    Ps_Align(kAlignCentre);
    Ps_TextEx(256.0_r, Ps_TextTop(kMiddle, kSize), sQv->notice, kSize, kRoom,
              {Ps_Rgba(255, 248, 176, alpha), Ps_Rgba(255, 200, 48, alpha), Ps_Rgba(92, 36, 8, alpha)});
    // Alignment and raw mode are shared drawing state, so both are set back before returning.
    Ps_Align(kAlignLeft);
    PortOnline_Raw(0);
}

} // namespace

// The screen's own texts are drawn first and may be shifted. The shift is then cleared, so that
// title, name and notice stay in place, and the notice comes last to lie on top.
void Qv_DrawText()
{
    Qv_PageIn();
    kHubScreenTable[sQv->screen].drawTexts();
    Ps_SetShift(0.0_r);
    if (Qv_IsPlain()) {
        drawHubTitle();
        drawPlayer();
    } else {
        drawTagTitle();
    }
    drawNotice();
}
