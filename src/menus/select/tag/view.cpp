// What the draft draws over the team select: whose turn it is in each team, and how long.
#include "menus/screen_texts.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"
#include "sys/gfx/port_kit.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr i32 kPanel = 11, kPanelAlpha = 120;
enum Scheme : i32 { kPlain = 0, kRed = 1, kBlue = 3 };

void drawTitle(Real left)
{
    // Left and right edge add up to 512 whatever the margin, so the panel stays centred on 256.
    Ps_Panel(kPanel, {left + 10.0_r, 1.0_r, 502.0_r - left, 29.0_r}, kPanelAlpha);
    const char *title = sTagTransition ? "ZUV URAV | PREPARING STAGE SELECT" : "ZUV URAV | CHARACTER SELECT";
    Ps_Text(left + 24.0_r, 7.0_r, title, 0.56_r, 365.0_r - 2.0_r * left, kBlue);
}

void drawTime(Real left)
{
    constexpr i32 kHurry = 11;
    const i32 seconds = gTagDraft.secondsLeft;
    // Zero stands for a turn without a limit as well as for one that is over; neither shows a
    // clock.
    if (seconds <= 0)
        return;
    char text[16];
    std::snprintf(text, sizeof text, "%02d", seconds);
    Ps_Align(2);
    // Turns red from 10 seconds down.
    Ps_TextRaw(486.0_r - left, 3.0_r, text, 0.95_r, 65.0_r, seconds < kHurry ? kRed : kPlain);
    // Put back for the texts drawn after this one.
    Ps_Align(0);
    const u32 back = Ps_Rgba(23, 50, 60, 128), front = Ps_Rgba(255, 213, 91, 128);
    const Real start = 411.0_r - left;
    Ps_Rect({start, 25.0_r, 487.0_r - left, 26.0_r}, back, back);
    // The bar is 76 wide for the 60 seconds of a full turn: 30 seconds fill 38. Another turn
    // length in turns.cpp needs another divisor here.
    Ps_Rect({start, 25.0_r, start + Real(seconds) * 76.0_r / 60.0_r, 26.0_r}, front, front);
}

// Empty unless this is the seat of the draft. Confirming is tested first, because the seat stays
// the same while the room answers.
const char *turnOf(i32 seat)
{
    if (seat != gTagDraft.seat)
        return "";
    if (gTagDraft.isConfirming)
        return " | CONFIRMING";
    return Port_TagCPU(seat) && !TagDraft_IsSecondPlayer(seat) ? " | SELECT CPU" : " | YOUR TURN";
}

void drawTeam(i32 team, const PsBox &box, Real textLeft, Real width, i32 scheme)
{
    const char *name = Port_TagFreeForAll() ? "Fighters: " : team == 0 ? "BLUE TEAM: " : "RED TEAM: ";
    // A page of -1 counts as the first. With five places a page, page 1 of a team of 8 starts at
    // first = 5 and reads "6-8/8".
    const i32 seat = TagDraft_FindOpenSeat(team), seats = Port_TagTeamCount(team),
              first = std::max(sTagPage[team], 0) * kTeamSize;
    char text[160];
    // A long player name is cut off at the end of the buffer.
    std::snprintf(text, sizeof text, "%s%s | %d-%d/%d%s", PortOnline_Text(name),
                  seat < 0 ? PortOnline_Text("READY") : Port_TagPlayerName(seat), first + 1,
                  std::min(first + kTeamSize, seats), seats, seat < 0 ? "" : PortOnline_Text(turnOf(seat)));
    Ps_Panel(kPanel, box, kPanelAlpha);
    Ps_TextRaw(textLeft, 433.0_r, text, 0.43_r, width, scheme);
}

void drawPrompts(Real left)
{
    constexpr i32 kConfirm = 0, kBack = 2;
    // Follows withdraw() in undo.cpp, which takes the newest entry of the history or else this
    // player's own seat. Without either, the button leads back out.
    const bool canUndo = gTagDraft.historyCount > 0 || Port_TagConfirmed(Port_TagSeat());
    Ps_Panel(kPanel, {263.0_r, 413.0_r, 502.0_r - left, 431.0_r}, kPanelAlpha); // faces and clothes can be white
    Ps_PromptsClear();
    Ps_Prompt(kBack, canUndo ? "Reselect" : "Back");
    // A confirmed seat has nothing left to confirm, as between two turns.
    if (!Port_TagConfirmed(gTagDraft.seat))
        Ps_Prompt(kConfirm, "Confirm");
    Ps_PromptsDrawIn(271.0_r, 494.0_r - left);
}

} // namespace

// Works out the left margin once and hands it to all parts, so that they move together on screens
// of different width.
void TagDraft_Draw()
{
    Ps_PageSet();
    Ps_SetShift(0.0_r);
    const Real left = Ps_Left();
    drawTitle(left);
    drawTime(left);
    // The inner edges, 249 and 263, are fixed; the outer ones follow the margin, and the text
    // width of 217 - left grows or shrinks with them.
    drawTeam(0, {left + 10.0_r, 431.0_r, 249.0_r, 447.0_r}, left + 20.0_r, 217.0_r - left, kBlue);
    drawTeam(1, {263.0_r, 431.0_r, 502.0_r - left, 447.0_r}, 273.0_r, 217.0_r - left, kRed);
    drawPrompts(left);
}
