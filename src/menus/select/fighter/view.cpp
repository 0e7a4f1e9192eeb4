// What the fighter select draws.
#include "gs/placement/placement.h"
#include "menus/select/fighter_select.h"
#include "modes/duel/duel.h"
#include "sys/flash/draw.h"

namespace {

constexpr i32 kPage = 3;

bool hasTurn(i32 side)
{
    return side == 0 || gCharSel->playMode == kDuelAgainstPlayer || gCharSel->sides[0].state == kPickerDone;
}

void drawMovies()
{
    FighterPicker *sides = gCharSel->sides;
    FlashPlayer *movies[] = {&gCharSel->player, &sides[0].reel.player, &sides[1].reel.player, &sides[0].panel.player,
                             &sides[1].panel.player};
    Flash_PortPortraits(gCharSel->textures[kFaceSlot[0]], gCharSel->textures[kFaceSlot[1]]);
    for (i32 i = 0; i < 5; i++) {
        Port_MenuMovie(i);
        Flash_Draw(movies[i]);
    }
    Port_MenuMovie(0);
    Flash_PortPortraits(nullptr, nullptr);
}

} // namespace

void CharSel_Draw()
{
    CharSelWork *work = gCharSel;
    Port_MenuPage(kPage);
    StagePicture_Draw(&work->loaders.stage);
    for (i32 side = 0; side < 2; side++)
        DuelSide_Prepare(&work->sides[side], work->playMode, hasTurn(side), &work->player, &work->stage);
    StagePicker_Prepare(&work->stage);
    drawMovies();
    DuelWindows_Draw(work->helpItem);
    Port_MenuPage(0);
}
