// Tests and recordings that go through the main menu on their own.
#include "core/environment.h"
#include "core/files/profile.h"
#include "main/progress.h"
#include "menus/main_menu/main_menu.h"
#include "menus/main_menu/parts.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "modes/options/hud_editor.h"
#include "sys/pads/pad.h"

#include <cstdio>

namespace {

constexpr i32 kFirstPress = 90;
constexpr i32 kPressEvery = 18;

bool isWanted(const char *test)
{
    return Port_GetTestEnv(test);
}

bool isPressFrame(i32 frame)
{
    // True on frames 90, 108, 126 and so on.
    return frame >= kFirstPress && frame % kPressEvery == 0;
}

void pressDown()
{
    // Added to the real pad's state, so a player's own presses still work during a test.
    gPad[0].gameRepeat |= kGameDown;
}

void pressCross()
{
    gPad[0].gamePressed |= kGameCross;
}

// Takes a picture of the tag-team entry and goes into it.
void showTagTeam(i32 frame)
{
    constexpr i32 kCapture = 399, kConfirm = 429;
    if (frame == kCapture)
        gPortTagUiCaptureRequest = 1;
    if (frame == kConfirm && Port_GetEnv("KLX_TAG_MENU_CAPTURE"))
        pressCross();
}

// Takes a picture of the online entry.
void reviewOnline(i32 frame)
{
    constexpr i32 kWait = 60;
    // The frame on which the entry was reached, or 0 before that; frames count from 1, so 0 is
    // free for this.
    static i32 sReached;
    if (MainMenu_GetHighlighted() != kEntryOnline) {
        if (!sReached && isPressFrame(frame))
            pressDown();
        return;
    }
    if (!sReached)
        sReached = frame;
    // Equality rather than "at least" makes the capture happen once, 60 frames after arrival.
    if (frame != sReached + kWait)
        return;
    gPortTagUiCaptureRequest = 1;
    std::fprintf(stderr, "main menu review: online selected, description=%d, English=%d\n",
                 kOnlineMessages + gMainMenu->guide, Port_GameProfileEnglish());
}

// Goes round the menu for a video, and into an entry when it comes by for the fourth time.
void playForVideo(i32 frame)
{
    constexpr i32 kRounds = 4;
    static i32 sRounds;
    if (!isPressFrame(frame))
        return;
    const bool options = Port_GetEnv("KLX_TAG_RECORD_HUD") && !TagHudEditor_RecordDone();
    // The count rises only on a press frame with the wanted entry highlighted. The first three
    // times the menu moves on; the fourth falls through to the confirmation.
    if (MainMenu_GetHighlighted() != (options ? kEntryOptions : kEntryOnline) || ++sRounds < kRounds)
        return pressDown();
    pressCross();
    // The count outlives this visit to the menu, so it starts afresh for the next.
    sRounds = 0;
    std::fprintf(stderr, "tag video: main menu chose %s\n", options ? "Options" : "Mirovane Talvesh Online");
}

} // namespace

void MainMenu_PrepareTest()
{
    // placeCarousel reads this afterwards and highlights the tag-team entry.
    if (isWanted("KLX_MAINMENU_TAG_TEST"))
        gProgress->mainMenuEntry = kEntryTagTeam;
}

void MainMenu_ReportEntries()
{
    if (!isWanted("KLX_MAINMENU_REVIEW"))
        return;
    std::fputs("main menu entries:", stderr);
    for (i32 i = 0; i < gMainMenu->entryCount; i++)
        std::fprintf(stderr, " %d", gMainMenu->entries[i]);
    std::fputs("\n", stderr);
}

void MainMenu_PlayTest()
{
    // Never reset, so both go on counting over later visits. sFrame counts every call, sInputFrame
    // only those after the screen has come in.
    static i32 sFrame, sInputFrame;
    sFrame++;
    if (isWanted("KLX_MAINMENU_TAG_TEST"))
        showTagTeam(sFrame);
    if (!Screen_HasCome(gMainMenu->player))
        return;
    sInputFrame++;
    if (isWanted("KLX_MAINMENU_REVIEW"))
        reviewOnline(sInputFrame);
    if (isWanted("KLX_TAG_VIDEO_TEST"))
        playForVideo(sInputFrame);
}
