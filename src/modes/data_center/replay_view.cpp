// What the replay menu draws.
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/select/reel.h"
#include "modes/data_center/replay_menu.h"
#include "modes/save/card_flow.h"

namespace {

constexpr const char *kPlate = "mc_menu_play_plate", *kNoData = "mc_no_data";

FlashPlayer *player()
{
    return &gReplayMenu->player;
}

// Place 0 has the ones and place 1 the tens. The digits lie four in a row on the sheet, so 7 is at
// column 3 and row 1, which is x 96 and y 32. Below ten the tens show a 0.
void drawNumber(i32 number)
{
    constexpr i32 kColumns = 4, kSize = 32;
    for (i32 place = 0; place < 2; place++) {
        const i32 digit = place ? number / 10 : number % 10;
        Clip_SetCell(player(), nullptr, Clip_Number("mc_list_num_%d", place).text,
                     {digit % kColumns * kSize, digit / kColumns * kSize, kSize, kSize});
    }
}

// The replay may have been made by another program, or damaged since.
i32 getShownFighter(i32 fighter)
{
    // With this, Reel_GetIcon is given only numbers from 0 to kNoFighter, whatever the slot holds.
    return 0 <= fighter && fighter < ReplaySlot::kNoFighter ? fighter : ReplaySlot::kNoFighter;
}

void drawChips()
{
    constexpr i32 kTeam = 5;
    const ReplaySlot &slot = gProgress->replays[gReplayMenu->cursor];
    for (i32 chip = 0; chip < ReplayMenuWork::kChips; chip++) {
        // Chips 0 to 4 are the first team, 5 to 9 the second: chip 7 is fighter 2 of team 1. Its
        // texture is number 16, behind the menu's nine pictures.
        const i32 fighter = getShownFighter(slot.fighters[chip / kTeam][chip % kTeam]);
        gReplayMenu->textures[ReplayMenuWork::kPictures + chip] = Reel_GetIcon(gReplayMenu->chipTable, fighter);
        Clip_SetTex(player(), nullptr, Clip_Number("mc_chara_base_%d", chip).text, slot.flags & ReplaySlot::kUsed);
    }
}

} // namespace

void ReplayMenu_Draw()
{
    constexpr i32 kLastSlot = 6, kWidth = 256, kHeight = 32;
    ReplayMenuWork *menu = gReplayMenu;
    Clip_ShowArrows(player(), menu->cursor > 0, menu->cursor < kLastSlot);
    drawNumber(menu->cursor + 1);
    // The plate has two words below each other, the lower one for saving.
    const ClipCell word = {0, ReplayMenu_IsSaving() ? kHeight : 0, kWidth, kHeight};
    Clip_SetText(player(), kPlate, "mc_menu_text1", word);
    drawChips();

    Port_MenuPage(kPageReplays);
    Screen_DrawBackground(menu->background);
    Flash_Draw(player());
    // The flow is updated here so that what it shows lies over the menu. The step it returns is
    // what input and card watching go by later in the same frame.
    menu->flowStep = McFlow_Update();
    Port_MenuPage(0);
}

// kHasReplay remembers what is on show, and only a difference from the slot starts an animation
// for coming or going. Between two empty slots the sign goes out and in again; between two used
// ones nothing is needed, as the chips are set in each draw.
void ReplayMenu_RefreshSlot()
{
    ReplayMenuWork *menu = gReplayMenu;
    const bool hasReplay = gProgress->replays[menu->cursor].flags & ReplaySlot::kUsed;
    const bool hadReplay = menu->flags & ReplayMenuWork::kHasReplay;
    if (hasReplay == hadReplay) {
        if (!hasReplay)
            ReplayMenu_PlayNoData("fl_no_data_out_in");
        return;
    }
    ReplayMenu_PlayNoData(hasReplay ? "fl_no_data_out" : "fl_no_data_in");
    menu->flags ^= ReplayMenuWork::kHasReplay;
    // When saving, the plate stays lit, since an empty slot can be chosen too.
    if (!ReplayMenu_IsSaving())
        ReplayMenu_LightPlate(hasReplay);
}

void ReplayMenu_PlayNoData(const char *label)
{
    Clip_Goto(player(), nullptr, kNoData, label);
}

void ReplayMenu_LightPlate(i32 on)
{
    Clip_Goto(player(), nullptr, kPlate, on ? "fl_on_start" : "fl_off_start");
}

void ReplayMenu_ConfirmPlate()
{
    Clip_Goto(player(), nullptr, kPlate, "fl_ok");
}
