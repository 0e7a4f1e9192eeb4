/*
 * Plays a fixed script of pad presses, counted in frames, that opens the pause menu twice and
 * switches the display off and then on. Pictures are requested along the way, and after each visit
 * to the menu the state is checked. A wrong state ends the process with 6, the end of the script
 * with 0.
 */
#include "watch/selftests/hud_menu_scene.h"

#include "battle/work.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/port_screen.h"
#include "sys/pads/pad.h"
#include "ui/overlay.h"

#include <cstdio>

static void check(i32 isHidden)
{
    constexpr i32 kFailure = 6;

    const bool isMenuOpen = gBattleWork.flags & BattleWork::kMenuShown;
    std::fprintf(stderr, "HUD fixture: hidden=%d expected=%d menu=%d\n", PortHud_Hidden(), isHidden, isMenuOpen);
    if (PortHud_Hidden() != isHidden || isMenuOpen)
        Port_Exit(kFailure);
}

void HudMenuScene_Step()
{
    constexpr struct {
        i32 frame;
        u32 button;
    } kPresses[] = {{60, kGameStart},  {80, kGameDown},  {82, kGameDown},  {85, kGameCross},
                    {110, kGameStart}, {118, kGameDown}, {120, kGameDown}, {130, kGameCross}};
    constexpr i32 kPictures[] = {30, 70, 100, 122, 145}, kFirstPicture = 30;
    constexpr i32 kHidden = 100, kShown = 145, kLast = 155;
    static i32 frame;

    if (!Port_GetTestEnv("KLX_HUD_MENU_TEST"))
        return;
    frame++;
    // Cleared in each frame, so a scripted press lasts one frame and real presses don't disturb
    // the script.
    gPad[0].gamePressed = 0;
    for (const auto &press : kPresses)
        if (press.frame == frame)
            gPad[0].gamePressed = press.button;
    // Pictures are numbered by position, not by frame: frame 70 is entry 1 and gives number 31.
    for (i32 i = 0; i < std::ssize(kPictures); i++)
        if (kPictures[i] == frame)
            gPortTagUiCaptureRequest = kFirstPicture + i;
    if (frame == kHidden || frame == kShown)
        check(frame == kHidden);
    if (frame < kLast)
        return;
    std::fputs("HUD fixture: complete\n", stderr);
    Port_Exit(0);
}
