#include "menus/select/fighter_select.h"

#include "battle/setup.h"
#include "menus/select/battle_rules.h"
#include "menus/select/item_panel.h"
#include "modes/duel/duel.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

Ref<CharSelWork> gCharSel;

namespace {

constexpr i32 kDuelSlot = 5, kTrainingSlot = 6;

bool isTraining()
{
    return gProgress->step == kStepTrainingSelect;
}

void initSide(i32 side)
{
    CharSelWork *work = gCharSel;
    TeamPick *stored = gProgress->teams[side];
    work->picks[side] = *stored;
    FighterPicker *picker = &work->sides[side];
    Picker_Init(picker, work->pack, kDuelPickerParts, side, &work->loaders, &work->picks[side]);
    *stored = work->picks[side];
    FacePicture_Load(&work->loaders, side, Picker_GetCursorFighter(picker), &work->textures[kFaceSlot[side]]);
}

void store()
{
    for (i32 side = 0; side < 2; side++)
        gProgress->teams[side][0] = gCharSel->picks[side];
    StagePicker_Store(&gCharSel->stage);
}

void takeTurn(i32 *result)
{
    if (ColorFade_IsOutDone())
        return;
    if (ColorFade_IsFadingOut())
        return Bgm_FadeOutStep();
    if (!(gCharSel->flags & CharSelWork::kLeaving))
        return CharSel_Input(result);
    if (gCharSel->leaveCountdown-- != 0)
        return;
    ColorFade_StartOut(0, 0, 0, kScreenFade);
    store();
}

void setUpBattle()
{
    constexpr Real kFullHealth = 100.0_r;
    const i32 stage = StagePicker_DrawStage(&gCharSel->stage);
    const i32 music = StagePicker_DrawMusic(&gCharSel->stage);
    DuelRules_SetRule(gCharSel->playMode, stage, music);
    for (i32 side = 0; side < 2; side++)
        DuelRules_SetSide(gCharSel->playMode, side, 1);
    for (i32 side = 0; side < 2; side++) {
        const TeamPick &pick = gCharSel->picks[side];
        BattleSetup_SetMember(side, 0, pick.fighter, pick.costume, 0, DuelRules_GetCpuLevel(), kFullHealth,
                              &pick.items);
    }
    BattleSetup_Finish();
}

} // namespace

i32 CharSel_Run(i32 member)
{
    i32 result = 1;
    CharSel_Init(member);
    ColorFade_StartIn(0, 0, 0, kScreenFade);
    while (!ColorFade_IsOutDone() || !Loaders_AreIdle(&gCharSel->loaders)) {
        Screen_BeginFrame();
        CharSel_ReportPicture();
        Loaders_Update(&gCharSel->loaders);
        CharSel_Update();
        CharSel_Draw();
        Font_FlushAll();
        Screen_EndFrame();
        takeTurn(&result);
    }
    if (result)
        setUpBattle();
    CharSel_Term();
    Dma_ResetBuffers();
    return result;
}

void CharSel_Init(i32 member)
{
    gCharSel = Heap_New<CharSelWork>();
    CharSelWork *work = gCharSel;
    const u8 *packed = Archive_GetEntry(gMenuArc[isTraining() ? kTrainingSlot : kDuelSlot], member);
    work->pack = static_cast<u8 *>(Sprite_Unpack(packed, nullptr, nullptr));
    if (isTraining())
        gProgress->duelOpponent = kDuelAgainstComputer;
    work->playMode = gProgress->duelOpponent;

    Screen_BindPictures(work->pack, kDuelPicture, kDuelPictures, work->textures);
    Flash_Create(&work->player, Archive_GetEntry(work->pack, kDuelAnimation), work->textures);
    Flash_Play(&work->player, 1);
    DuelWindows_Init(work->pack);
    Loaders_Init(&work->loaders, 2, true);
    initSide(0);
    initSide(1);
    StagePicker_Init(&work->stage, work->pack, &work->player, work->textures, &work->loaders);
    CharSel_ReportStages();
}

void CharSel_Term()
{
    CharSelWork *work = gCharSel;
    StagePicker_Term();
    DuelWindows_Term();
    for (FighterPicker &side : work->sides)
        Picker_Term(&side);
    Flash_Destroy(&work->player);
    Loaders_Term(&work->loaders);
    Heap_Free(work->pack);
    Heap_Free(work);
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
