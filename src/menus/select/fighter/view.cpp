// What the fighter select draws.
#include "gs/placement/placement.h"
#include "menus/select/fighter_select.h"

void CharSel_Draw()
{
    CharSelWork *work = gCharSel;
    FighterPicker *sides = work->sides;
    // The order decides what lies on top: the main animation first, then both reels, then both
    // panels.
    FlashPlayer *movies[] = {&work->player, &sides[0].reel.player, &sides[1].reel.player, &sides[0].panel.player,
                             &sides[1].panel.player};
    Port_MenuPage(kPageFighters);
    // The stage picture is drawn ahead of the movies, so it lies behind them.
    StagePicture_Draw(&work->loaders.stage);
    DuelScreen_PrepareSide(work, &sides[0], true);
    // With one pad the second side gets its turn only when the first is done; with two pads both
    // have one from the start.
    DuelScreen_PrepareSide(work, &sides[1], !work->hasOnePad() || sides[0].state == kPickerDone);
    StagePicker_Prepare(&work->stage);
    DuelScreen_DrawMovies(work, movies, 5);
    DuelScreen_DrawWindows(work);
    Port_MenuPage(0);
}
