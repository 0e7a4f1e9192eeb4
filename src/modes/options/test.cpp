// Tests and recordings that go through the options on their own, every fifteenth frame.
#include "core/environment.h"
#include "modes/options/hud_editor.h"
#include "modes/options/parts.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdio>

namespace {

constexpr i32 kPressEvery = 15;

// Adds to what the pad already reports, so real buttons still count in the same frame.
void press(u32 button)
{
    gPad[0].gamePressed |= button;
}

void move(u32 direction)
{
    gPad[0].gameRepeat |= direction;
}

// Gets to a row over several calls: each one goes a row down until the cursor is there, and the
// next presses cross.
void pressOn(i32 row)
{
    if (gOption->cursor == row)
        press(kGameCross);
    else
        move(kGameDown);
}

void openPosition()
{
    if (gOption->mode == kOptionTop)
        pressOn(kOptionScreen);
    else if (gOption->mode == kOptionScreen)
        pressOn(kOptionPosition);
}

// The row of the tag team's HUD stands between two others, from both sides.
struct Step {
    // The row where the cursor has to be before the direction is pressed.
    i32 row;
    u32 direction;
};
// Starts on the HUD's row, goes up to the position and back, then down to the reset and back. Each
// entry thereby checks where the one before it led.
constexpr Step kRoundTrip[] = {
    {kOptionTagHud, kGameUp},
    {kOptionPosition, kGameDown},
    {kOptionTagHud, kGameDown},
    {kOptionResetScreen, kGameUp},
};

// Phases 1 to 4 are the entries of kRoundTrip, hence the index less one. Phase 5 checks that the
// cursor has come back and reports it, and 6 stays quiet. A wrong row never advances the phase, so
// the PASS line doesn't appear.
void checkOrder(i32 *phase)
{
    constexpr i32 kEnd = 5;
    if (*phase < kEnd) {
        const Step &step = kRoundTrip[*phase - 1];
        if (gOption->cursor != step.row)
            return;
        move(step.direction);
    } else if (*phase > kEnd || gOption->cursor != kOptionTagHud) {
        return;
    } else {
        std::fputs("tag hud menu: open cancel up down reset navigation PASS\n", stderr);
    }
    ++*phase;
}

// Finds the row and reports it once. Kinds 'o' and 'v' then press cross a single time, and 'v'
// goes on to checkOrder on later calls.
void openHudEditor(char kind)
{
    constexpr i32 kCapture = 40;
    static i32 sPhase;
    static bool sReported;
    if (kind == 'v' && sPhase > 0)
        return checkOrder(&sPhase);
    if (gOption->cursor != kOptionTagHud)
        return move(kGameDown);
    if (!sReported) {
        std::fputs("tag hud menu: Screen fourth row selected\n", stderr);
        Port_TagUiCapture(kCapture);
    }
    sReported = true;
    if ((kind != 'o' && kind != 'v') || sPhase)
        return;
    press(kGameCross);
    sPhase = 1;
}

// A finished recording is left with triangle, whatever the mode; otherwise the mode tells how far
// the way has come.
void goToHudEditor(char kind)
{
    if (Port_GetEnv("KLX_TAG_LONG_VIDEO") && TagHudEditor_RecordDone())
        press(kGameTriangle);
    else if (gOption->mode == kOptionTop)
        pressOn(kOptionScreen);
    else if (gOption->mode == kOptionScreen)
        openHudEditor(kind);
}

} // namespace

void Option_PlayTest()
{
    static i32 sFrame;
    // Lets the 15th, 30th and so on through, which leaves the screen time to react to one press
    // before the next.
    if (++sFrame % kPressEvery)
        return;
    if (Port_GetTestEnv("KLX_SCREEN_POSITION_TEST"))
        openPosition();
    if (const char *kind = Port_GetTestEnv("KLX_HUD_MENU_TEST"))
        goToHudEditor(*kind);
}
