// How a player builds his team.
#include "menus/select/sounds.h"
#include "menus/select/team/side.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

// Labels of the plate's movie. A plate is sent off before the slot changes and on after it, since
// TeamSide_SendPlate works on the current slot.
constexpr const char *kOn = "fl_on_start", *kOff = "fl_off_start", *kOk = "fl_ok";

// The face of the member under the cursor; the first one stands for the whole team.
void showFace(const TeamSide &side)
{
    // kTeamFinish is 5, one past the last pick, so it has to be replaced before picks is indexed.
    const TeamPick &pick = side.picks[side.slot == kTeamFinish ? 0 : side.slot];
    FacePicture_Request(side.picker.loaders, side.picker.side, pick.fighter);
}

TeamEvent leaveGrid(TeamSide *side)
{
    // Without members there is no team plate to go back to, so the caller gets the event and the
    // side stays as it is.
    if (side->memberCount == 0)
        return kTeamEmptyBack;
    Picker_SendChip(&side->picker, kOff);
    *side->picker.pick = side->saved;
    // changeMember left this member's cost out of the sum; now that he is restored, it is counted
    // again.
    TeamSide_SumCost(side, false);
    Flash_GotoLabel(&side->picker.reel.player, "fl_out", 1);
    TeamSide_OpenPlate(side, "fl_in");
    showFace(*side);
    return kTeamNothing;
}

void takeFighter(TeamSide *side)
{
    Flash_GotoLabel(&side->picker.reel.player, "fl_out", 1);
    TeamSide_SendPlate(side, kOff);
    // A slot equal to the count is the next free place, so the team grows; a changed member leaves
    // count and slot alone. With 5 places and 4 members, slot 4 makes the count 5 and the cursor
    // goes to kTeamFinish.
    if (side->slot == side->memberCount) {
        side->memberCount++;
        TeamSide_SetSlot(side, side->memberCount < side->places ? side->memberCount : kTeamFinish);
    }
    TeamSide_ShowMembers(side);
    TeamSide_OpenPlate(side, "fl_in");
    if (side->slot == kTeamFinish)
        showFace(*side);
}

TeamEvent pickFighter(TeamSide *side, const PadState *pad)
{
    const PickerEvent event = Picker_Input(&side->picker, pad);
    if (event == kPickBack)
        return leaveGrid(side);
    if (event == kPickTaken)
        takeFighter(side);
    return kTeamNothing;
}

// Over the members, the next free place and the plate that ends the team.
i32 nextSlot(const TeamSide &side, i32 step)
{
    // With 2 members and 5 places, last is 2: steps to the right go 0, 1, 2, 5, 0. To the left, 0
    // gives -1 and thus 5, and 5 gives 4, which is cut to 2.
    const i32 slot = side.slot + step, last = std::min(side.memberCount, side.places - 1);
    if (step < 0)
        return slot < 0 ? kTeamFinish : std::min(slot, last);
    if (slot > kTeamFinish)
        return 0;
    return slot > last ? kTeamFinish : slot;
}

void moveCursor(TeamSide *side, i32 step)
{
    TeamSide_SendPlate(side, kOff);
    TeamSide_SetSlot(side, nextSlot(*side, step));
    TeamSide_SendPlate(side, kOn);
    showFace(*side);
    Select_Play(kSoundMove);
}

TeamEvent finish(TeamSide *side)
{
    if (side->memberCount == 0)
        return Select_Play(kSoundRefused), kTeamNothing;
    Flash_GotoLabel(&side->player, "fl_out", 1);
    TeamSide_SendPlate(side, kOk);
    side->state = kTeamReady;
    Select_Play(kSoundConfirm);
    return kTeamFinished;
}

void changeMember(TeamSide *side)
{
    // The member's own cost must not count against his replacement.
    TeamSide_SumCost(side, true);
    TeamSide_SendPlate(side, kOk);
    TeamSide_EditMember(side);
    Select_Play(kSoundConfirm);
}

// Needs two members or more, which usePlate checks. TeamSide_RemoveMember leaves the count alone,
// so the comparison below still sees the old one.
void removeMember(TeamSide *side)
{
    const i32 last = side->memberCount - 1;
    TeamSide_SendPlate(side, kOff);
    // From the free place or the finish plate the last member goes: with 3 members, slots 3 and 5
    // both become 2.
    TeamSide_RemoveMember(side, std::min(side->slot, last));
    // A cursor on the free place follows it down, from 3 to 2 with 3 members. In a full team the
    // count equals kTeamFinish, and there the cursor stays on the plate.
    if (side->slot == side->memberCount && side->slot != kTeamFinish)
        TeamSide_SetSlot(side, last);
    side->memberCount = last;
    TeamSide_ShowMembers(side);
    TeamSide_SendPlate(side, kOn);
    showFace(*side);
    Select_Play(kSoundBack);
}

// His cursor stays where it was.
void removeOnlyMember(TeamSide *side)
{
    TeamSide_SendPlate(side, kOk);
    // The count drops to 0 before the grid opens, so going back from there now reports
    // kTeamEmptyBack.
    side->memberCount = 0;
    TeamSide_ShowMembers(side);
    TeamSide_SetSlot(side, 0);
    TeamSide_EditMember(side);
    Select_Play(kSoundBack);
}

TeamEvent usePlate(TeamSide *side, const PadState &pad)
{
    // Directions come first, so a button pressed in the same frame as a move is ignored; left wins
    // over right.
    if (pad.gameRepeat & (kGameLeft | kGameRight))
        moveCursor(side, pad.gameRepeat & kGameLeft ? -1 : 1);
    else if (pad.gamePressed & kGameCross && side->slot == kTeamFinish)
        return finish(side);
    else if (pad.gamePressed & kGameCross)
        changeMember(side);
    else if (pad.gamePressed & kGameTriangle && side->memberCount > 1)
        removeMember(side);
    else if (pad.gamePressed & kGameTriangle && side->memberCount == 1)
        removeOnlyMember(side);
    return kTeamNothing;
}

void waitForOther(TeamSide *side, const PadState &pad)
{
    if (!(pad.gamePressed & kGameTriangle))
        return;
    TeamSide_OpenPlate(side, "fl_fast_in");
    Select_Play(kSoundBack);
}

} // namespace

TeamEvent TeamSide_Input(TeamSide *side, const PadState *pad)
{
    switch (side->state) {
    case kTeamPicks:
        return pickFighter(side, pad);
    case kTeamPlate:
        return usePlate(side, *pad);
    default:
        return waitForOther(side, *pad), kTeamNothing;
    }
}
