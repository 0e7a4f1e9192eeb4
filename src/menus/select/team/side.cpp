/*
 * Keeps one team of the team select: its picks, the plate with the members' pictures and costs,
 * and the picker that edits one pick at a time. TeamSide_Init sets everything up; after that,
 * TeamSide_SetSlot points the picker at a pick, TeamSide_EditMember opens the grid for it and
 * TeamSide_OpenPlate goes back to the plate. memberCount says how many picks count, and the
 * pictures, costs and checks disregard the slots behind it. The picker holds a pointer into the
 * side's own picks, so a side must stay at its address while it is in use.
 */
#include "menus/select/team/side.h"

#include "menus/clips.h"
#include "menus/roster.h"
#include "sys/files/archive.h"

#include <algorithm>

namespace {

// The index is the slot, the value its place in TeamSide::textures.
constexpr i32 kMemberPictures[kTeamSize] = {1, 4, 5, 6, 7}; // bitmaps of the team plate

// An empty pick alone won't do: fighter 0 would pass for a member, as the checks here take ids
// from 0 on as fighters.
void clearPick(TeamPick *pick)
{
    *pick = {};
    pick->fighter = -1;
}

// Places that the team hasn't got are closed.
TexRecord *pictureOf(const TeamSide &side, i32 slot)
{
    // With 3 places and 2 members, slots 0 and 1 show faces, slot 2 shows nothing, and slots 3 and
    // 4 show the icon of kEmpty.
    const i32 nobody = slot < side.places ? -1 : GridCell::kEmpty;
    const i32 fighter = slot < side.memberCount ? side.picks[slot].fighter : nobody;
    return fighter < 0 ? nullptr : Reel_GetIcon(side.picker.reel.icons, fighter);
}

void showCost(FlashPlayer *player, i32 number, i32 fighter)
{
    constexpr i32 kSize = 32, kColumns = 4;
    const ClipName clip = Clip_Number("mc_dp_num_%03d", number);
    // The special ids from kRandom to kEmpty have no cost, so their number is hidden.
    const bool hasCost = fighter >= 0 && (fighter < GridCell::kRandom || fighter > GridCell::kEmpty);
    Clip_Show(player, nullptr, clip.text, hasCost);
    if (!hasCost)
        return;
    const i32 cost = ChrTbl_GetCost(fighter);
    // The cost is the index of its cell in a sheet four cells wide: 6 is column 2 of row 1, at 64,
    // 32.
    Clip_SetCell(player, nullptr, clip.text, {cost % kColumns * kSize, cost / kColumns * kSize, kSize, kSize});
}

} // namespace

void TeamSide_Init(TeamSide *side, const void *sprites, const TeamParts &parts, i32 number, SelectLoaders *loaders,
                   TeamPick *stored)
{
    *side = {};
    side->places = kTeamSize;
    side->costLimit = TeamSide::kNoLimit;
    // The stored picks are repaired in the side and written back. Afterwards the side forgets the
    // fighters, so the team starts empty while the rest of each pick remains.
    std::copy_n(stored, kTeamSize, side->picks);
    Picker_Init(&side->picker, sprites, parts.picker, number, loaders, side->picks);
    for (TeamPick &pick : side->picks)
        Picker_RepairPick(&side->picker, &pick);
    // Must happen before the loop below, or the fighters would be lost in the stored picks too.
    std::copy_n(side->picks, kTeamSize, stored);
    for (TeamPick &pick : side->picks)
        pick.fighter = -1;

    // Fills the textures that the movie is created with in the next line.
    Screen_BindPictures(sprites, parts.pictures, kTeamPictures, side->textures);
    Flash_Create(&side->player, Archive_GetEntry(sprites, parts.animations[number]), side->textures);
    Flash_Play(&side->player, 1);
}

void TeamSide_Term(TeamSide *side)
{
    Flash_Destroy(&side->player);
    Picker_Term(&side->picker);
}

void TeamSide_Update(TeamSide *side)
{
    Flash_Advance(&side->player);
    Picker_Update(&side->picker);
}

void TeamSide_Prepare(TeamSide *side)
{
    constexpr i32 kWidth = 64, kHeight = 72, kColumns = 4;
    for (i32 slot = 0; slot < kTeamSize; slot++) {
        // The sheet holds five plates for side 0, then five for side 1. Slot 2 of side 1 is cell
        // 7: column 3 of row 1, at 192, 72.
        const i32 cell = slot + side->picker.side * kTeamSize;
        Clip_SetCell(&side->player, nullptr, Clip_Number("mc_team_plate_%d", slot).text,
                     {cell % kColumns * kWidth, cell / kColumns * kHeight, kWidth, kHeight});
        // Slots without a member get -1, which hides both their cost and their plate.
        const i32 fighter = slot < side->memberCount ? side->picks[slot].fighter : -1;
        showCost(&side->player, slot, fighter);
        Clip_Show(&side->player, nullptr, Clip_Number("mc_dp_plate_%03d", slot).text, fighter >= 0);
    }

    FighterReel *reel = &side->picker.reel;
    Picker_DimChips(&side->picker);
    // The reel shows costs when there is a limit. Clips from kReelPlaces on belong to the fighters
    // it showed before.
    for (i32 i = 0; side->costLimit != TeamSide::kNoLimit && i < kReelPlaces; i++) {
        showCost(&reel->player, i, reel->ids[i]);
        showCost(&reel->player, i + kReelPlaces, reel->previous[i]);
    }
}

void TeamSide_SetSlot(TeamSide *side, i32 slot)
{
    side->slot = slot;
    // After the last member the slot is kTeamSize, one past the picks. The pointer then stays on
    // the last pick instead of leaving the array.
    side->picker.pick = &side->picks[std::min(slot, kTeamSize - 1)];
}

void TeamSide_SendPlate(TeamSide *side, const char *label)
{
    const ClipName member = Clip_Number("mc_team_%d", side->slot);
    // The slot kTeamFinish has no member clip and stands for the menu plate.
    Clip_Goto(&side->player, nullptr, side->slot == kTeamFinish ? "mc_menu_plate" : member.text, label);
}

void TeamSide_EditMember(TeamSide *side)
{
    TeamPick *pick = side->picker.pick;
    // Saved before the repair, so it holds the pick exactly as it was before editing.
    side->saved = *pick;
    Picker_RepairPick(&side->picker, pick);
    Flash_GotoLabel(&side->player, "fl_out", 1);
    Flash_GotoLabel(&side->picker.reel.player, "fl_in", 1);
    // Needs the repaired pick, since the picker starts from its position.
    Picker_Restart(&side->picker);
    side->state = kTeamPicks;
}

void TeamSide_OpenPlate(TeamSide *side, const char *label)
{
    Flash_GotoLabel(&side->player, label, 1);
    TeamSide_SendPlate(side, "fl_on_start");
    side->state = kTeamPlate;
}

void TeamSide_ShowMembers(TeamSide *side)
{
    for (i32 slot = 0; slot < kTeamSize; slot++)
        side->textures[kMemberPictures[slot]] = pictureOf(*side, slot);
    // The pictures may belong to other members now, so the sum is made anew with all of them.
    TeamSide_SumCost(side, false);
}

// Leaving out the current slot gives the cost of the others, which is what TeamSide_Fits needs
// when that member is to be replaced.
void TeamSide_SumCost(TeamSide *side, bool leaveOutCurrent)
{
    side->cost = 0;
    for (i32 slot = 0; slot < side->memberCount; slot++) {
        const i32 fighter = side->picks[slot].fighter;
        if (fighter >= 0 && !(leaveOutCurrent && slot == side->slot))
            side->cost += ChrTbl_GetCost(fighter);
    }
}

void TeamSide_RemoveMember(TeamSide *side, i32 slot)
{
    TeamPick *picks = side->picks;
    clearPick(&picks[slot]);
    // A slot behind the members is just cleared; nothing has to move up.
    if (slot >= side->memberCount)
        return;
    // With 4 members and slot 1, picks 2 and 3 move to 1 and 2, and pick 3 is cleared below.
    // memberCount stays as it is, so lowering it is up to the caller.
    std::move(picks + slot + 1, picks + side->memberCount, picks + slot);
    clearPick(&picks[side->memberCount - 1]);
}

// Relies on side->cost, so TeamSide_SumCost must have run since the last change. Reaching the
// limit exactly still fits: with a limit of 10 and a cost of 7, a fighter of 3 may join and one of
// 4 may not.
bool TeamSide_Fits(const TeamSide *side, i32 character)
{
    if (side->costLimit == TeamSide::kNoLimit || character == GridCell::kRandom || character == GridCell::kCustom)
        return true;
    return side->cost + ChrTbl_GetCost(character) <= side->costLimit;
}

bool TeamSide_IsFree(const TeamSide *side, i32 character)
{
    for (i32 slot = 0; slot < side->memberCount; slot++) {
        const i32 member = side->picks[slot].fighter;
        // The current slot is skipped, so a member may be replaced by himself or by someone
        // related to him.
        if (slot != side->slot && member >= 0 && ChrTbl_IsRelated(character, member))
            return false;
    }
    return true;
}
