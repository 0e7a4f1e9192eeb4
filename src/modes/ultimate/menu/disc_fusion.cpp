/*
 * Lets the player choose between two discs, the ladder and the courses, while the guide describes
 * the one under the cursor. DiscFusion_Run builds the screen, hands its steps to the shared loop
 * and takes it down again; it returns 1 for a choice and 0 for a cancel, and the choice itself
 * goes to subMenuPosition. The input asks for a script through talk.step, the talk step plays it,
 * and the update adds the description once the greeting has been spoken.
 */
#include "modes/ultimate/menu/disc_fusion.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <iterator>

Ref<DiscFusionWork> gDiscFusion;

namespace {

constexpr const char *kPlateClip = "mc_disk_plate%02d";

constexpr ScreenPicture kPictures[] = {
    {3, 0},  {3, 1},  {3, 8}, {3, 7}, {3, 13}, {3, 14}, {3, 15}, {3, 9},  {},
    {3, 11}, {3, 10}, {3, 6}, {9, 0}, {9, 1},  {9, 3},  {3, 16}, {3, 17}, {3, 18},
};
constexpr ScreenPicture kFrontPictures[] = {{3, 5}, {3, 3}, {3, 4}, {3, 2}};

// Step 4 is taken too: it is kDescription + 1, for the second plate.
constexpr i32 kGreeting = 2, kDescription = 3, kIdle = 5;
constexpr i32 kGreetingLine = 65;
constexpr UbTalkStep kScripts[] = {
    {kGreeting, kGreetingLine, 0}, {kDescription, 82, 0}, {kDescription + 1, 83, 0}, {kIdle, 70, 0}, {},
};

void sendPlate(const char *label)
{
    Clip_Goto(&gDiscFusion->screen.player, nullptr, Clip_Number(kPlateClip, gDiscFusion->cursor).text, label);
}

// Plate 0 gives step 3, plate 1 step 4. While the step is not 0, UbScreen_Run calls no input.
void describePlate()
{
    gDiscFusion->screen.talk.step = kDescription + gDiscFusion->cursor;
}

void moveCursor()
{
    sendPlate("fl_off_start");
    // With two plates, up and down do the same: 0 becomes 1 and 1 becomes 0. The labels go to the
    // plate under the cursor, so one is sent before this and one after.
    gDiscFusion->cursor ^= 1;
    sendPlate("fl_on_start");
    describePlate();
    Screen_PlaySound(kScreenMove);
}

void drawPlates(FlashPlayer *player)
{
    constexpr i32 kIconSize = 64;
    for (i32 i = 0; i < DiscFusionWork::kPlates; i++)
        Clip_SetLine(player, Clip_Number(kPlateClip, i).text, "mc_disk_text", kUbTextDiscs + i, &gDiscFusion->texts[i]);
    // Cell 0 is passed over: plate 0 shows the cell at y 64, plate 1 the one at 128.
    const i32 icon = gDiscFusion->cursor + 1;
    Clip_SetCell(player, nullptr, "mc_icon_play1", {0, kIconSize * icon, kIconSize, kIconSize});
}

} // namespace

i32 DiscFusion_Run(i32 member)
{
    DiscFusion_Init(member);
    const i32 result = UbScreen_Run(&gDiscFusion->screen,
                                    {DiscFusion_Update, DiscFusion_UpdateTalk, DiscFusion_Draw, DiscFusion_Input});
    DiscFusion_Term();
    return result;
}

void DiscFusion_Init(i32 member)
{
    gDiscFusion = Heap_New<DiscFusionWork>();
    DiscFusionWork *work = gDiscFusion;
    UbScreen_Init(&work->screen, member);
    const u8 *sprites = work->screen.sprites;
    Screen_BindPictures(sprites, kPictures, std::size(kPictures), work->textures);
    Screen_BindPictures(sprites, kFrontPictures, std::size(kFrontPictures), work->frontTextures);
    UbScreen_Play(&work->screen, 1, 8, work->textures);
    Flash_Create(&work->front, Archive_GetEntry(sprites, 2), work->frontTextures);
    Flash_Play(&work->front, 1);
    work->messages = Archive_GetEntry<const TextTable>(sprites, 10);
    work->screen.lipTable = Archive_GetEntry(sprites, 11);
    IconWin_Init(Archive_GetEntry(sprites, 6), Archive_BindTextures(sprites, 4));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 7), work->messages, 0);
    MsgWin_Open();
    for (TextBox &text : work->texts)
        TextBox_Init(&text, Archive_GetEntry<const TextTable>(sprites, 12), 0);
    // Entering the screen opens both, even if the player then cancels.
    gProgress->ub.flags |= kLadderOpen | kCoursesOpen;
}

void DiscFusion_Term()
{
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gDiscFusion->front);
    // Frees the sprites, so the windows and the front animation made from them must be gone
    // before.
    UbScreen_Term(&gDiscFusion->screen);
    Heap_Free(gDiscFusion);
    gDiscFusion = nullptr;
}

void DiscFusion_Update()
{
    UbScreen *screen = &gDiscFusion->screen;
    // Follows the greeting with the description of the plate when the voice has ended, but not
    // while leaving, or the guide would begin a new line during the fade-out.
    if (screen->talk.line == kGreetingLine && Voice_IsStopped(0) && !(screen->flags & kScreenLeaving))
        describePlate();
    UbScreen_Update(screen);
    Flash_Advance(&gDiscFusion->front);
}

void DiscFusion_UpdateTalk()
{
    UbTalk_Update(&gDiscFusion->screen.talk, kScripts, gDiscFusion->screen.lipTable);
}

void DiscFusion_Draw()
{
    UbScreen *screen = &gDiscFusion->screen;
    Port_MenuPage(kPageDiscFusion);
    Screen_DrawBackground(screen->background);
    UbGuide_Animate(&screen->player, &screen->guide, 0, true);
    drawPlates(&screen->player);
    Flash_Draw(&screen->player);
    IconWin_Draw();
    MsgWin_Draw(screen->talk.line);
    // Drawn last, so that it lies over the windows.
    Flash_Draw(&gDiscFusion->front);
    Port_MenuPage(0);
}

void DiscFusion_Input(i32 *result)
{
    UbScreen *screen = &gDiscFusion->screen;
    if (!(screen->player.flags & FlashPlayer::kPad))
        return;
    if (UbScreen_IsFirstInput(screen)) {
        // The pad is still read in this frame, so a move made at once replaces the greeting with a
        // description.
        screen->talk.step = kGreeting;
        sendPlate("fl_on_start");
    }
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        moveCursor();
    } else if (pad.gamePressed & kGameCross) {
        UbScreen_Leave(screen);
        // UbResult_Init reads this later as isCourse; the result itself stays 1 for either disc.
        gProgress->subMenuPosition = gDiscFusion->cursor;
        Screen_PlaySound(kScreenConfirm);
    } else if (pad.gamePressed & kGameTriangle) {
        UbScreen_Cancel(result);
        Flash_GotoLabel(&screen->player, "fl_window_out", 1);
    } else {
        if (UbScreen_IsIdle(screen))
            screen->talk.step = kIdle;
        return;
    }
    screen->idleFrames = 0;
}
