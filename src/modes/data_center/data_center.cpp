/*
 * Moves the player between the menu, passwords, list and replays, and holds the fade, guide, sky
 * and question that the screens share. Dc_Main picks a screen by gProgress->step, and the function
 * that runs it sets the step to follow and says whether to stay. The common archive is loaded
 * before the first screen and freed after the last.
 */
#include "modes/data_center/data_center.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/data_center/list.h"
#include "modes/data_center/menu.h"
#include "modes/data_center/password_entry.h"
#include "modes/data_center/replay_menu.h"
#include "modes/modes.h"
#include "sound/stream.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

namespace {

constexpr i32 kArchive = 11;
constexpr i32 kMusic = 2072;

enum Turn : i32 {
    kStay,
    kLeave,
    kBattle,
};

Turn runMenu()
{
    const i32 next = DcMenu_Run(kDcMenu);
    gProgress->step = next ? next : kStepMainMenu;
    return next ? kStay : kLeave;
}

Turn runPasswords()
{
    DcPass_Run(kDcPasswords);
    gProgress->step = kStepDataCenter;
    return kStay;
}

Turn runList()
{
    DcList_Run(kDcList);
    gProgress->step = kStepDataCenter;
    return kStay;
}

// The step stays when a battle is ready, so that it leads back here.
Turn runReplays()
{
    constexpr i32 kReady = 1;
    const i32 next = ReplayMenu_Run(kDcReplays);
    if (next == kReady)
        return kBattle;
    // A nonzero result other than kReady is itself the next step and ends the mode, while 0 goes
    // back to the menu.
    gProgress->step = next ? next : kStepDataCenter;
    return next ? kLeave : kStay;
}

} // namespace

i32 Dc_Main()
{
    // Indexed by the distance from kStepDataCenter, so the order must follow the steps. A step
    // outside the range ends the loop even if the turn is kStay.
    constexpr Turn (*kRun[])() = {runMenu, runPasswords, runList, runReplays};
    gProgress->dataCenterPlate = -1;
    gProgress->replayCursor = 0;
    Screen_LoadArchive(kSlotDataCenter, kArchive);
    Turn turn = kStay;
    while (turn == kStay && kStepDataCenter <= gProgress->step && gProgress->step <= kStepReplays) {
        Bgm_Play(kMusic);
        turn = kRun[gProgress->step - kStepDataCenter]();
        Adx_StopAll();
        sceGsSyncPath(0, 0);
    }
    Screen_FreeArchive(kSlotDataCenter);
    gProgress->dataCenterVisits++;
    return turn == kBattle;
}

i32 Dc_FadeOut()
{
    if (ColorFade_IsOutDone())
        return 1;
    // This runs again in every frame of the fade, so a new one is started only when none is under
    // way.
    if (!ColorFade_IsFadingOut())
        Screen_FadeOut();
    Voice_FadeOutStep(0);
    Bgm_FadeOutStep();
    return 0;
}

void Dc_InitGuide(MenuGuide *guide, const void *lipTable)
{
    constexpr i32 kVoices = 33688;
    MenuGuide_Init(guide, lipTable, kVoices);
    guide->blink = static_cast<i32>(Rand_Range(32));
}

void Dc_ScrollSky(FlashPlayer *player, Real *place)
{
    constexpr i32 kSky[4] = {0, 0, 64, 64};
    const FlashClipRef sky = Clip_Find(player, nullptr, "mc_compane_3");
    FlashAnim_Scroll(player, &sky, kSky, place, nullptr, -0.152380952_r, 0.0_r);
}

void Dc_Ask(i32 message)
{
    Dialog_SetMsg(message);
    Dialog_Start(kDialogOpen);
    Dialog_SetCursor(1);
    Dialog_SetChoices(2);
}

// To be polled once a frame after Dc_Ask. It gives kDcNone until the dialog reports an answer,
// whose number must match a DcAnswer.
DcAnswer Dc_GetAnswer()
{
    const i32 answer = Dialog_Input(0);
    if (answer) {
        Dialog_Start(kDialogClose);
        Dialog_SetChoices(0);
    }
    return static_cast<DcAnswer>(answer);
}
