/*
 * Drives a list of plates and the detail view behind each, for screens that embed a PlateMenu and
 * describe their differences in a PlateStyle. The owner calls UbScreen_Init first, since
 * PlateMenu_Init reads the sprites it provides. In each frame, PlateMenu_BeginInput must agree
 * before PlateMenu_Input passes the pad to the list or the detail view, depending on `view`. The
 * returned PlateChoice tells the owner what happened, so that it can note or store its own
 * selection. Drawing is bracketed by PlateMenu_BeginDraw and PlateMenu_EndDraw, with the owner's
 * clip changes in between.
 */
#include "modes/ultimate/missions/plates.h"

#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "sys/files/archive.h"
#include "sys/pads/pad.h"

namespace {

enum TalkStep : i32 {
    kGreeting = 1,
    kIdle = 2,
};
constexpr i32 kIdleLine = 53;

// Plates count from 0 and clips from 1: plate 0 is "mc_window_plate01".
ClipName plateClip(i32 plate)
{
    return Clip_Number("mc_window_plate%02d", plate + 1);
}

void sendPlate(PlateMenu *menu, const char *label)
{
    Clip_Goto(&menu->screen.player, nullptr, plateClip(menu->cursor).text, label);
}

// Fills the plate's number into one of the style's labels. With firstNumber 1 and the cursor on 2,
// "fl_mission_%02d_in" becomes "fl_mission_03_in".
void jump(PlateMenu *menu, const char *format)
{
    const ClipName label = Clip_Number(format, menu->cursor + menu->style->firstNumber);
    Flash_GotoLabel(&menu->screen.player, label.text, 1);
}

void moveCursor(PlateMenu *menu, i32 step)
{
    const i32 plates = menu->style->plates;
    sendPlate(menu, "fl_off_start");
    // Adding the number of plates keeps the remainder from going negative: with five plates, a
    // step of -1 from 0 gives 4. The old plate is switched off before this and the new one on
    // after it, as sendPlate uses the cursor.
    menu->cursor = (menu->cursor + step + plates) % plates;
    sendPlate(menu, "fl_on_start");
    PlateMenu_PlayMove(menu);
}

PlateChoice listInput(PlateMenu *menu, i32 *result)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        // Up wins when both directions are held.
        moveCursor(menu, pad.gameRepeat & kGameUp ? -1 : 1);
    } else if (pad.gamePressed & kGameCross) {
        sendPlate(menu, "fl_rank_out");
        // Switches `view`, so the next input goes to detailInput.
        PlateMenu_OpenDetail(menu);
        menu->screen.idleFrames = 0;
        Screen_PlaySound(kScreenConfirm);
        return kPlateOpened;
    } else if (pad.gamePressed & kGameTriangle) {
        UbScreen_Cancel(result);
        Flash_GotoLabel(&menu->screen.player, menu->style->cancel, 1);
        return kPlateCancelled;
    } else if (UbScreen_IsIdle(&menu->screen)) {
        // The guide's idle remark belongs to the list; the detail view starts none.
        menu->screen.talk.step = kIdle;
    }
    return kPlateNothing;
}

PlateChoice detailInput(PlateMenu *menu)
{
    const u32 pressed = gPad[0].gamePressed;
    if (pressed & kGameCross) {
        UbScreen_Leave(&menu->screen);
        Screen_PlaySound(kScreenConfirm);
        return kPlateConfirmed;
    }
    // Undoes what opening did: the view returns to the list, the rank comes back in, and the
    // style's closing label for the same plate is played. The cursor hasn't moved in the meantime,
    // so the number matches.
    if (pressed & kGameTriangle) {
        menu->view = kPlateList;
        sendPlate(menu, "fl_rank_in");
        jump(menu, menu->style->close);
        Screen_PlaySound(kScreenCancel);
    }
    return kPlateNothing;
}

} // namespace

// Leaves the cursor alone; the owner sets it, as MisSel_Init does from the stored progress.
void PlateMenu_Init(PlateMenu *menu, const PlateStyle *style, FlashTextures textures)
{
    const u8 *sprites = menu->screen.sprites;
    menu->style = style;
    UbScreen_Play(&menu->screen, style->animation, style->background, textures);
    if (style->lipTable)
        menu->screen.lipTable = Archive_GetEntry(sprites, style->lipTable);
    IconWin_Init(Archive_GetEntry(sprites, style->iconWindow), Archive_BindTextures(sprites, style->icons));
    IconWin_Open();
}

void PlateMenu_Term(PlateMenu *menu)
{
    IconWin_Term();
    UbScreen_Term(&menu->screen);
}

void PlateMenu_UpdateTalk(PlateMenu *menu)
{
    // Built anew in each call because the greeting's line comes from the style. Both steps are
    // followed by 0, so neither leads to another.
    const UbTalkStep steps[] = {{kGreeting, menu->style->greeting, 0}, {kIdle, kIdleLine, 0}, {}};
    UbTalk_Update(&menu->screen.talk, steps, menu->screen.lipTable);
}

bool PlateMenu_BeginInput(PlateMenu *menu)
{
    if (!(menu->screen.player.flags & FlashPlayer::kPad))
        return false;
    // The step set here is picked up by PlateMenu_UpdateTalk.
    if (UbScreen_IsFirstInput(&menu->screen)) {
        menu->screen.talk.step = kGreeting;
        sendPlate(menu, "fl_on_start");
    }
    return true;
}

PlateChoice PlateMenu_Input(PlateMenu *menu, i32 *result)
{
    return menu->view == kPlateList ? listInput(menu, result) : detailInput(menu);
}

void PlateMenu_PlayMove(PlateMenu *menu)
{
    menu->screen.idleFrames = 0;
    Screen_PlaySound(kScreenMove);
}

void PlateMenu_OpenDetail(PlateMenu *menu)
{
    menu->view = kPlateDetail;
    jump(menu, menu->style->open);
}

void PlateMenu_BeginDraw(PlateMenu *menu)
{
    Port_MenuPage(menu->style->menuPage);
    Screen_DrawBackground(menu->screen.background);
    UbGuide_Animate(&menu->screen.player, &menu->screen.guide, 0, true);
}

void PlateMenu_EndDraw(PlateMenu *menu)
{
    Flash_Draw(&menu->screen.player);
    IconWin_Draw();
    Port_MenuPage(0);
}

// The rank picks a column in both pictures: rank 2 lies at x = 64 among the small letters and at x
// = 128 among the large ones. The large letter exists once on the screen and belongs to the plate
// under the cursor.
void PlateMenu_DrawPlate(PlateMenu *menu, i32 plate, i32 titleLine, TextBox *title, i32 rank)
{
    constexpr i32 kSmall = 32, kLarge = 64;
    FlashPlayer *player = &menu->screen.player;
    const ClipName name = plateClip(plate);
    Clip_SetLine(player, name.text, "mc_window_text1_0", titleLine, title);
    Clip_SetCell(player, name.text, "mc_rankmoji", {kSmall * rank, 0, kSmall, kSmall});
    if (plate == menu->cursor)
        Clip_SetCell(player, nullptr, "mc_rank", {kLarge * rank, 0, kLarge, kLarge});
}

void PlateMenu_DrawBest(PlateMenu *menu, const u8 best[4], i32 score)
{
    constexpr i32 kDigit = 32;
    FlashPlayer *player = &menu->screen.player;
    // Runs from seconds to hours, two digits each: unit 0 draws best[3] from digit 0, unit 1
    // best[2] from digit 2, unit 2 best[1] from digit 4. The rank in best[0] isn't drawn here.
    for (i32 unit = 0; unit < 3; unit++)
        Num_Draw(player, "mc_time_suji%02d", 2 * unit, 2, best[3 - unit], kDigit, kDigit, kZerosShown);
    Clip_SetCell(player, nullptr, "mc_time_text02", {0, 32, 256, 32});
    // Scores are kept in hundreds: 1234 is shown as 123400.
    Num_Draw(player, "mc_score_suji%02d", 0, 9, score * 100, kDigit, kDigit, kZerosHidden);
}
