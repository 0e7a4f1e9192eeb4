/*
 * Lets the player pick a team, if need be within a cost limit. TeamSide holds the picks and their
 * cost, the shared select runs the loop, and this code joins the two and adds the display of the
 * limit. The picks and the member count go to gProgress only when the select isn't backed out of.
 * The callbacks reach their state through gUbTeamSel, which is valid from UbTeamSel_Init to
 * UbTeamSel_Term.
 */
#include "modes/ultimate/select/team.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <algorithm>

Ref<UbTeamSelWork> gUbTeamSel;

namespace {

constexpr SelectTalk kTalk = {.guide = 0, .greeting = 54, .farewell = 55};

constexpr ScreenPicture kTeamPlatePictures[kTeamPictures] = {{18, 0}, {},      {},      {10, 0}, {},      {},     {},
                                                             {},      {19, 0}, {20, 0}, {19, 2}, {19, 1}, {20, 1}};
constexpr u8 kTeamAnimation = 21;

// Pictures of the cost; without them its clips show nothing.
constexpr ScreenPicture kCostDigits = {5, 2};
// Both slots are empty in their tables, so without a limit no digits are bound to them.
constexpr i32 kReelCostPicture = 9, kTeamCostPicture = 2;
constexpr i32 kFirstLimitPicture = 5;
constexpr ScreenPicture kLimitPictures[] = {{3, 0}, {4, 0}, {4, 1}};

// A costLimit of 0, or one outside 1 to 3, means that the team may cost anything.
bool isLimited()
{
    constexpr i32 kLimits = 3;
    return 1 <= gProgress->ub.costLimit && gProgress->ub.costLimit <= kLimits;
}

// Works on copies, so the digits added for a limited team don't reach kUltimatePickerParts, which
// the solo select uses too.
TeamParts partsOfTeam()
{
    TeamParts parts = {.picker = kUltimatePickerParts, .pictures = {}, .animations = {kTeamAnimation, 0}};
    std::copy_n(kTeamPlatePictures, kTeamPictures, parts.pictures);
    if (isLimited())
        parts.pictures[kTeamCostPicture] = parts.picker.reelPictures[kReelCostPicture] = kCostDigits;
    return parts;
}

void initLimit()
{
    constexpr i32 kLowest = 10, kStep = 5;
    UltimateSelect *select = &gUbTeamSel->select;
    if (!isLimited())
        return;
    // The levels 1, 2 and 3 give limits of 10, 15 and 20.
    gUbTeamSel->side.costLimit = kLowest + kStep * (gProgress->ub.costLimit - 1);
    Screen_BindPictures(select->screen.sprites, kLimitPictures, 3, &select->textures[kFirstLimitPicture]);
}

// Call it only when isLimited() holds, because level would otherwise fall outside the picture. The
// cells lie two to a row: level 0 is at (0, 0), level 1 at (64, 0) and level 2 at (0, 32).
void showLimit()
{
    constexpr i32 kWidth = 64, kHeight = 32;
    FlashPlayer *player = &gUbTeamSel->select.screen.player;
    const i32 level = gProgress->ub.costLimit - 1;
    Clip_SetCell(player, nullptr, "mc_dp_max_l", {level % 2 * kWidth, level / 2 * kHeight, kWidth, kHeight});
    Num_Draw(player, "mc_dp_total_l_%d", 0, 2, gUbTeamSel->side.cost, 32, 64, kZerosShown);
}

// The picker asks this and isFree about a fighter. Both pass over the picker they are given and
// ask the one team in gUbTeamSel.
bool fitsLimit(const FighterPicker *, i32 fighter)
{
    return TeamSide_Fits(&gUbTeamSel->side, fighter);
}

bool isFree(const FighterPicker *, i32 fighter)
{
    return TeamSide_IsFree(&gUbTeamSel->side, fighter);
}

} // namespace

i32 UbTeamSel_Run(i32 member)
{
    UbTeamSel_Init(member);
    const i32 result = UltimateSelect_Run(&gUbTeamSel->select, {UbTeamSel_Update, UbTeamSel_Draw, UbTeamSel_Input});
    if (result) {
        // Copies all kTeamSize places, filled or not; members then tells how many of them count.
        // This has to come before UbTeamSel_Term frees the side.
        std::copy_n(gUbTeamSel->side.picks, kTeamSize, gProgress->teams[0]);
        gProgress->ub.members = gUbTeamSel->side.memberCount;
    }
    UbTeamSel_Term();
    return result;
}

void UbTeamSel_Init(i32 member)
{
    gUbTeamSel = Heap_New<UbTeamSelWork>();
    UltimateSelect *select = &gUbTeamSel->select;
    TeamSide *side = &gUbTeamSel->side;
    UltimateSelect_Init(select, member, &kTalk);
    TeamSide_Init(side, select->screen.sprites, partsOfTeam(), 0, &select->loaders, gProgress->teams[0]);
    side->picker.fits = fitsLimit;
    side->picker.isFree = isFree;
    side->picker.stepsToItems = 1;
    // Keeps the places between 1 and kTeamSize, whatever members holds; a 0 becomes 1.
    side->places = std::clamp(gProgress->ub.members, 1, kTeamSize);
    // Needs the sprites from UltimateSelect_Init, and writes its limit into the side after
    // TeamSide_Init has set that up.
    initLimit();
    TeamSide_ShowMembers(side);
    UltimateSelect_ShowFirstFace(select, side->picker);
}

void UbTeamSel_Term()
{
    // The side goes before the select, whose sprites and loaders it was given.
    TeamSide_Term(&gUbTeamSel->side);
    UltimateSelect_Term(&gUbTeamSel->select);
    Heap_Free(gUbTeamSel);
    gUbTeamSel = nullptr;
}

void UbTeamSel_Update()
{
    TeamSide_Update(&gUbTeamSel->side);
}

void UbTeamSel_Draw()
{
    TeamSide *side = &gUbTeamSel->side;
    TeamSide_Prepare(side);
    if (isLimited())
        showLimit();
    UltimateSelect_Draw(&gUbTeamSel->select, kPageUltimateTeam, &side->picker, &side->player);
}

void UbTeamSel_Input(i32 *result)
{
    UltimateSelect *select = &gUbTeamSel->select;
    TeamSide *side = &gUbTeamSel->side;
    if (UbScreen_IsFirstInput(&select->screen))
        Picker_SendChip(&side->picker, "fl_on_start");
    const TeamEvent event = TeamSide_Input(side, &gPad[0]);
    if (event == kTeamEmptyBack) {
        Screen_FadeOut();
        *result = 0;
    } else if (event == kTeamFinished) {
        // The result stays 1, and the fade waits for the farewell, whereas backing out fades at
        // once.
        UltimateSelect_Finish(select);
    }
}
