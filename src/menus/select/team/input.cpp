// What the players do on the team select.
#include "menus/screen.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "sys/pads/pad.h"

namespace {

// A single pad makes the second team after the first one, and comes back to that.
void passPad(i32 side)
{
    // TeamSel_Input counts its sides from here, so pad 0 now serves this one.
    gTeamSel->activeSide = side;
    if (side == 0)
        return TeamSide_OpenPlate(&gTeamSel->sides[0], "fl_fast_in");
    // The second team goes straight to its grid, whereas the first one is returned to with its
    // plate open.
    gTeamSel->sides[1].state = kTeamPicks;
    Picker_SendChip(&gTeamSel->sides[1].picker, "fl_on_start");
}

void leaveEmptyGrid(TeamSide *side, i32 *result)
{
    // With one pad, stepping back from the second team's grid leads to the first team. In the
    // other cases it leaves the screen, which *result = 0 tells the caller.
    if (gTeamSel->hasOnePad() && gTeamSel->activeSide == 1) {
        Picker_SendChip(&side->picker, "fl_off_start");
        return passPad(0);
    }
    Screen_FadeOut();
    *result = 0;
}

void useSide(i32 number, const PadState *pad, i32 *result)
{
    TeamSide *side = &gTeamSel->sides[number];
    // Looked at before the input, so the map opens in a call after the one in which the second
    // side became ready.
    if (side->state == kTeamReady && gTeamSel->sides[1 - number].state == kTeamReady)
        return TeamSel_OpenMap();
    const TeamEvent event = TeamSide_Input(side, pad);
    if (event == kTeamEmptyBack)
        leaveEmptyGrid(side, result);
    else if (event == kTeamFinished && gTeamSel->hasOnePad() && gTeamSel->activeSide == 0)
        passPad(1);
}

void closeMap()
{
    gTeamSel->flags &= ~TeamSelWork::kMapOpen;
    // A single pad is still with the side it served last, and activeSide doesn't change here, so
    // the first team's plate stays closed.
    if (!gTeamSel->hasOnePad())
        TeamSide_OpenPlate(&gTeamSel->sides[0], "fl_fast_in");
    TeamSide_OpenPlate(&gTeamSel->sides[1], "fl_fast_in");
}

void useMap()
{
    Pad_HelpOut(0);
    // The stage is chosen with gPad[0], even when two pads are in use.
    const StagePickerEvent event = StagePicker_Input(&gTeamSel->stage, &gPad[0]);
    if (event == kStageMoved)
        return DuelScreen_ReportStage(gTeamSel, "team map");
    if (event == kStageBack)
        return closeMap();
    if (event != kStageChosen)
        return;
    gTeamSel->flags |= TeamSelWork::kStageChosen;
    DuelScreen_Leave(gTeamSel);
}

// Takes effect once, in the first call that accepts input. With one pad the second side's chip is
// left out; passPad sends it when that team's turn comes.
void beginInput(i32 pads)
{
    if (gTeamSel->flags & TeamSelWork::kInputBegun)
        return;
    gTeamSel->flags |= TeamSelWork::kInputBegun;
    for (i32 side = 0; side < pads; side++)
        Picker_SendChip(&gTeamSel->sides[side].picker, "fl_on_start");
}

} // namespace

// From the next TeamSel_Input on, the flag sends the input to useMap instead of the sides.
void TeamSel_OpenMap()
{
    gTeamSel->flags |= TeamSelWork::kMapOpen;
    StagePicker_Open(&gTeamSel->stage);
}

void TeamSel_Input(i32 *result)
{
    // The draft brings its own tests, whose presses would mix with these.
    if (!sTagSelectActive)
        TeamSel_PlayTest();
    // Nothing is accepted until the movie of the screen has set kPad.
    if (!(gTeamSel->player.flags & FlashPlayer::kPad))
        return;
    const i32 pads = gTeamSel->hasOnePad() ? 1 : 2;
    beginInput(pads);
    if (gTeamSel->flags & TeamSelWork::kMapOpen)
        return useMap();
    for (i32 pad = 0; pad < pads; pad++) {
        // With two pads activeSide has to be 0, or the second one would get side 2. passPad keeps
        // to this, as it is called for a single pad alone.
        const i32 side = gTeamSel->activeSide + pad;
        if (gTeamSel->sides[side].picker.flags & FighterPicker::kItemsOpen)
            Pad_HelpOut(pad); // the other player has to wait for him
        // While the other side has its items open, this side's input is skipped.
        if (!(gTeamSel->sides[1 - side].picker.flags & FighterPicker::kItemsOpen))
            useSide(side, &gPad[pad], result);
    }
}
