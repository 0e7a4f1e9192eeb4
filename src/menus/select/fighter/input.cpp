// What the players do on the fighter select.
#include "menus/select/fighter_select.h"
#include "menus/select/sounds.h"
#include "net/session.h"
#include "sys/pads/pad.h"

namespace {

constexpr const char *kOn = "fl_on_start", *kOff = "fl_off_start";
constexpr i32 kRevealFrames = 36;

void showReel(i32 side)
{
    Flash_GotoLabel(&gCharSel->sides[side].reel.player, "fl_in", 1);
}

// With one pad, back on the second side returns to the first. Otherwise it fades out with result
// 0, unless the pad belongs to a lobby's guest, for whom nothing happens.
void goBack(i32 side, i32 pad, i32 *result)
{
    if (gCharSel->hasOnePad() && side == 1) {
        Picker_SendChip(&gCharSel->sides[1], kOff);
        gCharSel->activeSide = 0;
        showReel(0);
        Picker_Resume(&gCharSel->sides[0]);
    } else if (!CharSel_PortLobbyHold(pad)) {
        Screen_FadeOut();
        *result = 0;
    }
}

bool isRandom(const FighterPicker &picker)
{
    return Picker_GetCell(&picker).id == GridCell::kRandom;
}

// With one pad, taking the first side's fighter hands the pad to the second side. With two pads,
// or on the second side, the picker just stays done and useSide goes on to wait.
void takeFighter(i32 side)
{
    FighterPicker &picker = gCharSel->sides[side];
    Flash_GotoLabel(&picker.reel.player, "fl_out", 1);
    // Online both players see who it is.
    if (Port_NetSession() && isRandom(picker)) {
        // The cell under the cursor only says random, so the face is requested by the fighter that
        // the pick holds.
        FacePicture_Request(&gCharSel->loaders, side, picker.pick->fighter);
        gCharSel->holdFrames[side] = kRevealFrames;
    }
    if (!gCharSel->hasOnePad() || side == 1)
        return;
    gCharSel->activeSide = 1;
    Picker_Resume(&gCharSel->sides[1]);
}

void withdraw(i32 side)
{
    showReel(side);
    // Frames left from a random fighter would otherwise still delay the stages after a known one
    // is taken instead.
    gCharSel->holdFrames[side] = 0;
    Picker_Restart(&gCharSel->sides[side]);
    Select_Play(kSoundBack);
}

// With one pad the first side has no turn any more when the second one is done.
void countHoldFrames()
{
    for (i32 side = 0; side < 2; side++) {
        i32 *frames = &gCharSel->holdFrames[side];
        if (*frames > 0 && gCharSel->sides[side].state == kPickerDone)
            --*frames;
    }
}

// A fighter can be withdrawn only while the other side is still choosing. Once both are done,
// triangle has no effect here, and the stages open as soon as both hold counts are 0.
void waitForOther(i32 side, const PadState &pad)
{
    const i32 *hold = gCharSel->holdFrames;
    if (gCharSel->sides[1 - side].state != kPickerDone) {
        if (pad.gamePressed & kGameTriangle)
            withdraw(side);
    } else if (hold[0] == 0 && hold[1] == 0) {
        StagePicker_Open(&gCharSel->stage);
    }
}

void useSide(i32 side, i32 padNumber, i32 *result)
{
    FighterPicker *picker = &gCharSel->sides[side];
    const PadState &pad = gPad[padNumber];
    // The picker is asked before its input, so the press that finishes a side is not also read as
    // one made while waiting.
    if (picker->state == kPickerDone)
        return waitForOther(side, pad);
    const PickerEvent event = Picker_Input(picker, &pad);
    if (picker->state == kPickerHelp)
        gCharSel->helpItem = picker->helpItem;
    if (event == kPickBack)
        goBack(side, padNumber, result);
    else if (event == kPickTaken)
        takeFighter(side);
}

void reopenSide(i32 side)
{
    FighterPicker *picker = &gCharSel->sides[side];
    showReel(side);
    Picker_Resume(picker);
    // After a reveal the face shows the fighter that was drawn. When the side is back on the
    // random cell, the random picture is requested again, so the face agrees with the cursor.
    const bool revealed =
        Port_NetSession() && !gCharSel->hasOnePad() && picker->state == kPickerGrid && isRandom(*picker);
    if (revealed)
        FacePicture_Request(&gCharSel->loaders, side, GridCell::kRandom);
}

void useStages()
{
    Pad_HelpOut(0);
    // Only the first pad chooses the stage, also when two players have picked.
    const StagePickerEvent event = StagePicker_Input(&gCharSel->stage, &gPad[0]);
    if (event == kStageMoved) {
        DuelScreen_ReportStage(gCharSel, "map");
    } else if (event == kStageChosen) {
        DuelScreen_Leave(gCharSel);
    } else if (event == kStageBack) {
        // With two pads both sides are open again. With one pad only the second is, and from there
        // goBack leads to the first.
        if (!gCharSel->hasOnePad())
            reopenSide(0);
        reopenSide(1);
    }
}

// The flag makes this happen once for the life of the screen. With one pad only side 0 gets its
// chip switched on here.
void beginInput(i32 pads)
{
    if (gCharSel->flags & CharSelWork::kInputBegun)
        return;
    gCharSel->flags |= CharSelWork::kInputBegun;
    for (i32 side = 0; side < pads; side++)
        Picker_SendChip(&gCharSel->sides[side], kOn);
}

} // namespace

void CharSel_Input(i32 *result)
{
    CharSel_PlayTest();
    // Until the main animation sets this flag no input counts, and the chips stay off as well.
    if (!(gCharSel->player.flags & FlashPlayer::kPad))
        return;
    const i32 pads = gCharSel->hasOnePad() ? 1 : 2;
    beginInput(pads);
    if (gCharSel->stage.open)
        return useStages();
    countHoldFrames();
    // With one pad, pad 0 works on activeSide, which is 0 or 1. With two pads activeSide has to be
    // 0, since 1 + 1 would be a side that does not exist.
    const i32 first = gCharSel->activeSide;
    for (i32 pad = 0; pad < pads; pad++) {
        const i32 side = first + pad;
        if (gCharSel->sides[side].flags & FighterPicker::kItemsOpen)
            Pad_HelpOut(pad); // the other player has to wait for him
        // The flag is read anew for each pad, so items that side 0 opens in this frame already
        // hold up side 1.
        if (!(gCharSel->sides[1 - side].flags & FighterPicker::kItemsOpen))
            useSide(side, pad, result);
    }
}

i32 CharSel_PortLobbyHold(i32 pad)
{
    // Without a session the owner is -1 and nobody is held. With owner 0, pad 1 gives 1 and pad 0
    // gives 0.
    const i32 owner = Port_NetSession() ? Port_NetLobbyOwnerSide() : -1;
    return owner >= 0 && owner != pad;
}
