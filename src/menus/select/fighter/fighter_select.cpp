/*
 * Runs the fighter select as one loop around gCharSel, which exists from CharSel_Init to
 * CharSel_Term and is read without a check in between. The players change copies in picks, and
 * these go back to gProgress when the choice is made. A frame updates, draws and only then takes
 * input, so a press shows in the next frame.
 */
#include "menus/select/fighter_select.h"

#include "menus/screen.h"
#include "menus/select/item_panel.h"
#include "modes/duel/duel.h"
#include "sys/dma.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

Ref<CharSelWork> gCharSel;

namespace {

bool isTraining()
{
    return gProgress->step == kStepTrainingSelect;
}

// Picker_Init works on the copy through a pointer, so whatever it changes there is written back to
// gProgress at once. The face comes last because it depends on the cursor that the picker has set
// up.
void initSide(i32 side)
{
    CharSelWork *work = gCharSel;
    TeamPick *stored = gProgress->teams[side];
    work->picks[side] = *stored;
    FighterPicker *picker = &work->sides[side];
    Picker_Init(picker, work->pack, kDuelPickerParts, side, &work->loaders, &work->picks[side]);
    *stored = work->picks[side];
    DuelScreen_LoadFace(work, *picker);
}

void store()
{
    for (i32 side = 0; side < 2; side++)
        gProgress->teams[side][0] = gCharSel->picks[side];
    StagePicker_Store(&gCharSel->stage);
}

} // namespace

i32 CharSel_Run(i32 member)
{
    i32 result = 1;
    CharSel_Init(member);
    Screen_FadeIn();
    // Goes on after the fade until the loaders are idle, so that CharSel_Term does not free the
    // screen under a running load.
    while (!ColorFade_IsOutDone() || !Loaders_AreIdle(&gCharSel->loaders)) {
        Screen_BeginFrame();
        CharSel_ReportPicture();
        Loaders_Update(&gCharSel->loaders);
        CharSel_Update();
        CharSel_Draw();
        Font_FlushAll();
        Screen_EndFrame();
        const ScreenTurn turn = Screen_GetTurn(gCharSel->flags, &gCharSel->leaveCountdown);
        if (turn == kTurnPlayer)
            CharSel_Input(&result);
        else if (turn == kTurnChosen)
            store();
    }
    // Has to come before CharSel_Term, which frees the picks and the stage picker that are read
    // here.
    if (result)
        DuelScreen_SetUpBattle(gCharSel, {&gCharSel->picks[0], &gCharSel->picks[1]}, {1, 1});
    CharSel_Term();
    Dma_ResetBuffers();
    return result;
}

void CharSel_Init(i32 member)
{
    gCharSel = Heap_New<CharSelWork>();
    // Must be set before DuelScreen_Init copies it into playMode. Training thus has one pad that
    // chooses both sides.
    if (isTraining())
        gProgress->duelOpponent = kDuelAgainstComputer;
    DuelScreen_Init(gCharSel, isTraining() ? kSlotTraining : kSlotDuel, member);
    initSide(0);
    initSide(1);
    DuelScreen_InitStages(gCharSel);
    CharSel_ReportStages();
}

void CharSel_Term()
{
    for (FighterPicker &side : gCharSel->sides)
        Picker_Term(&side);
    DuelScreen_Term(gCharSel);
    Heap_Free(gCharSel);
    gCharSel = nullptr;
}

void CharSel_Update()
{
    Flash_Advance(&gCharSel->player);
    StagePicker_Update(&gCharSel->stage);
    for (i32 side = 0; side < 2; side++) {
        Picker_Update(&gCharSel->sides[side]);
        ItemPanel_Update(side);
    }
}
