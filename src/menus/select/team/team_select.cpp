#include "menus/select/team_select.h"

#include "battle/setup.h"
#include "menus/select/battle_rules.h"
#include "menus/select/item_panel.h"
#include "menus/select/tag_select.h"
#include "modes/duel/duel.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<TeamSelWork> gTeamSel;

namespace {

constexpr i32 kArchiveSlot = 5;

// Pictures of the cost; without them its clips show nothing.
constexpr ScreenPicture kCostDigits = {16, 2};
constexpr i32 kReelCostPicture = 9, kTeamCostPicture = 2;
constexpr i32 kFirstLimitPicture = 5;
constexpr ScreenPicture kLimitPictures[] = {{13, 0}, {14, 0}, {14, 1}};

TeamParts chooseParts()
{
    TeamParts parts = {
        .picker = kDuelPickerParts,
        .pictures = {{34, 0}, {}, {}, {23, 0}, {}, {}, {}, {}, {35, 0}, {36, 0}, {35, 2}, {35, 1}, {36, 1}},
        .animations = {37, 38}};
    if (gTeamSel->limited) {
        parts.picker.reelPictures[kReelCostPicture] = kCostDigits;
        parts.pictures[kTeamCostPicture] = kCostDigits;
    }
    return parts;
}

bool fits(const FighterPicker *picker, i32 fighter)
{
    return TeamSide_Fits(&gTeamSel->sides[picker->side], fighter);
}

bool isFree(const FighterPicker *picker, i32 fighter)
{
    return TeamSel_IsCharaFree(picker->side, fighter);
}

i32 costLimit()
{
    constexpr i32 kLowest = 10, kStep = 5, kLevels = 3;
    const i32 level = gTeamSel->limitLevel;
    return 0 <= level && level < kLevels ? kLowest + kStep * level : 0;
}

void initSide(i32 number)
{
    TeamSide *side = &gTeamSel->sides[number];
    TeamSide_Init(side, gTeamSel->pack, chooseParts(), number, &gTeamSel->loaders, gProgress->teams[number]);
    side->picker.fits = fits;
    side->picker.isFree = isFree;
    if (gTeamSel->limited) {
        side->costLimit = costLimit();
        side->picker.maxPlates = 1;
    }
    FacePicture_Load(&gTeamSel->loaders, number, Picker_GetCursorFighter(&side->picker),
                     &gTeamSel->textures[kFaceSlot[number]]);
}

void store()
{
    for (i32 side = 0; side < 2; side++)
        std::copy_n(gTeamSel->sides[side].picks, kTeamSize, gProgress->teams[side]);
    StagePicker_Store(&gTeamSel->stage);
}

void takeTurn(i32 *result)
{
    if (gProgress->flags & ProgressRecord::kInputHeld || ColorFade_IsOutDone())
        return;
    if (ColorFade_IsFadingOut())
        return Bgm_FadeOutStep();
    if (!(gTeamSel->flags & TeamSelWork::kLeaving))
        return TeamSel_Input(result);
    if (gTeamSel->leaveCountdown-- != 0)
        return;
    ColorFade_StartOut(0, 0, 0, kScreenFade);
    store();
}

void setUpSide(i32 number)
{
    constexpr Real kFullHealth = 100.0_r;
    const TeamSide &side = gTeamSel->sides[number];
    for (i32 slot = 0; slot < side.memberCount; slot++) {
        const TeamPick &pick = side.picks[slot];
        BattleSetup_SetMember(number, slot, pick.fighter, pick.costume, 0, DuelRules_GetCpuLevel(), kFullHealth,
                              &pick.items);
    }
}

void setUpBattle()
{
    const i32 stage = StagePicker_DrawStage(&gTeamSel->stage);
    const i32 music = StagePicker_DrawMusic(&gTeamSel->stage);
    DuelRules_SetRule(gTeamSel->playMode, stage, music);
    for (i32 side = 0; side < 2; side++)
        DuelRules_SetSide(gTeamSel->playMode, side, gTeamSel->sides[side].memberCount);
    for (i32 side = 0; side < 2; side++)
        setUpSide(side);
    BattleSetup_Finish();
}

} // namespace

i32 TeamSel_Run(i32 member)
{
    i32 result = 1;
    TeamSel_Init(member);
    ColorFade_StartIn(0, 0, 0, kScreenFade);
    while (!ColorFade_IsOutDone() || !Loaders_AreIdle(&gTeamSel->loaders)) {
        Screen_BeginFrame();
        Loaders_Update(&gTeamSel->loaders);
        TeamSel_Update();
        TeamSel_Draw();
        Font_FlushAll();
        Screen_EndFrame();
        takeTurn(&result);
    }
    if (result)
        setUpBattle();
    TeamSel_Term();
    Dma_ResetBuffers();
    return result;
}

void TeamSel_Init(i32 member)
{
    gTeamSel = Heap_New<TeamSelWork>();
    TeamSelWork *work = gTeamSel;
    work->pack = static_cast<u8 *>(Sprite_Unpack(Archive_GetEntry(gMenuArc[kArchiveSlot], member), nullptr, nullptr));
    work->playMode = gProgress->duelOpponent;
    work->limited = gProgress->duelKind == kDuelPoints;
    work->limitLevel = gProgress->duelPoints;

    Screen_BindPictures(work->pack, kDuelPicture, kDuelPictures, work->textures);
    if (work->limited)
        Screen_BindPictures(work->pack, kLimitPictures, 3, &work->textures[kFirstLimitPicture]);
    Flash_Create(&work->player, Archive_GetEntry(work->pack, kDuelAnimation), work->textures);
    Flash_Play(&work->player, 1);
    DuelWindows_Init(work->pack);
    Loaders_Init(&work->loaders, 2, true);
    initSide(0);
    initSide(1);
    StagePicker_Init(&work->stage, work->pack, &work->player, work->textures, &work->loaders);
}

void TeamSel_Term()
{
    TeamSelWork *work = gTeamSel;
    StagePicker_Term();
    DuelWindows_Term();
    for (TeamSide &side : work->sides)
        TeamSide_Term(&side);
    Flash_Destroy(&work->player);
    Loaders_Term(&work->loaders);
    Heap_Free(work->pack);
    Heap_Free(work);
    gTeamSel = nullptr;
}

void TeamSel_Update()
{
    Flash_Advance(&gTeamSel->player);
    StagePicker_Update(&gTeamSel->stage);
    for (i32 side = 0; side < 2; side++) {
        TeamSide_Update(&gTeamSel->sides[side]);
        ItemPanel_Update(side);
    }
}
