/*
 * Runs the team select as one blocking loop and owns its work record from allocation to release.
 * Each frame updates the loaders, both sides and the stage picker, draws them, and only then gives
 * the player his turn. The starting picks and the kind of limit come from gProgress, and the
 * chosen teams are stored there again. The helpers reach everything through gTeamSel, so they work
 * only between TeamSel_Init and TeamSel_Term.
 */
#include "menus/select/team_select.h"

#include "menus/screen.h"
#include "menus/select/item_panel.h"
#include "menus/select/tag_select.h"
#include "modes/duel/duel.h"
#include "sys/dma.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<TeamSelWork> gTeamSel;

namespace {

// Pictures of the cost; without them its clips show nothing.
constexpr ScreenPicture kCostDigits = {16, 2};
constexpr i32 kReelCostPicture = 9, kTeamCostPicture = 2;
constexpr i32 kFirstLimitPicture = 5;
constexpr ScreenPicture kLimitPictures[] = {{13, 0}, {14, 0}, {14, 1}};

TeamParts chooseParts()
{
    // A local copy, so that adding the cost pictures leaves kDuelPickerParts unchanged for others.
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

// The rules receive nothing but the picker; its side number leads back to the team.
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
    // Levels 0, 1 and 2 give limits of 10, 15 and 20; a level outside that range gives 0.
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
    DuelScreen_LoadFace(gTeamSel, side->picker);
}

void store()
{
    for (i32 side = 0; side < 2; side++)
        std::copy_n(gTeamSel->sides[side].picks, kTeamSize, gProgress->teams[side]);
    StagePicker_Store(&gTeamSel->stage);
}

void takeTurn(i32 *result)
{
    // While input is held, neither the pad nor the leave countdown is handled here.
    if (gProgress->flags & ProgressRecord::kInputHeld)
        return;
    const ScreenTurn turn = Screen_GetTurn(gTeamSel->flags, &gTeamSel->leaveCountdown);
    if (turn == kTurnPlayer)
        TeamSel_Input(result);
    else if (turn == kTurnChosen)
        store();
}

} // namespace

i32 TeamSel_Run(i32 member)
{
    // Stays 1 unless TeamSel_Input changes it through the pointer.
    i32 result = 1;
    TeamSel_Init(member);
    Screen_FadeIn();
    // A finished fade is not enough: the loop also waits for the loaders, so that nothing is
    // released during a load.
    while (!ColorFade_IsOutDone() || !Loaders_AreIdle(&gTeamSel->loaders)) {
        Screen_BeginFrame();
        Loaders_Update(&gTeamSel->loaders);
        TeamSel_Update();
        TeamSel_Draw();
        Font_FlushAll();
        Screen_EndFrame();
        takeTurn(&result);
    }
    const TeamSide *sides = gTeamSel->sides;
    // The picks lie inside the work record, so the battle must be set up before TeamSel_Term frees
    // it.
    if (result)
        DuelScreen_SetUpBattle(gTeamSel, {sides[0].picks, sides[1].picks},
                               {sides[0].memberCount, sides[1].memberCount});
    TeamSel_Term();
    Dma_ResetBuffers();
    return result;
}

void TeamSel_Init(i32 member)
{
    gTeamSel = Heap_New<TeamSelWork>();
    TeamSelWork *work = gTeamSel;
    DuelScreen_Init(work, kSlotDuel, member);
    work->limited = gProgress->duelKind == kDuelPoints;
    work->limitLevel = gProgress->duelPoints;
    // Fills the screen's textures 5, 6 and 7.
    if (work->limited)
        Screen_BindPictures(work->pack, kLimitPictures, 3, &work->textures[kFirstLimitPicture]);
    // initSide reads the pack, limited and limitLevel, so all three must be set by now.
    initSide(0);
    initSide(1);
    DuelScreen_InitStages(work);
}

void TeamSel_Term()
{
    for (TeamSide &side : gTeamSel->sides)
        TeamSide_Term(&side);
    DuelScreen_Term(gTeamSel);
    Heap_Free(gTeamSel);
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
