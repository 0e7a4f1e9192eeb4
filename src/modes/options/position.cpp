// The place of the picture on the display, which moves while the player changes it.
#include "menus/windows.h"
#include "modes/options/parts.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

namespace {

constexpr i32 kFarthest = 16;

// The first direction that there is room for.
bool move(u32 directions)
{
    // A direction as a button, the coordinate it changes and the sign of the change.
    struct Step {
        u32 button;
        i32 SaveData::*axis;
        i32 step;
    };
    constexpr Step kSteps[] = {
        {kGameLeft, &SaveData::screenPosX, -1},
        {kGameRight, &SaveData::screenPosX, 1},
        {kGameUp, &SaveData::screenPosY, -1},
        {kGameDown, &SaveData::screenPosY, 1},
    };
    for (const Step &step : kSteps) {
        i32 &place = gSaveData->*step.axis;
        // Multiplying by the step turns both edges into one test. At -16, left gives 16 and is
        // refused, while right gives -16 and is allowed.
        if (!(directions & step.button) || place * step.step >= kFarthest)
            continue;
        // One step on one axis per call. With left and up held together left wins, until the left
        // edge is reached and up gets its turn.
        place += step.step;
        return true;
    }
    return false;
}

void close()
{
    Option_GotoLabel("fl_layout_out");
    IconWin_Open();
    MsgWin_Open();
    Option_Return();
}

} // namespace

// Keeps the place to go back to, since moving writes straight into the save record.
void Option_OpenPosition()
{
    gOption->posXAtEntry = gSaveData->screenPosX;
    gOption->posYAtEntry = gSaveData->screenPosY;
    IconWin_Close();
    MsgWin_Close();
    Option_GotoLabel("fl_layout_in");
}

void Option_InputPosition()
{
    const PadState &pad = gPad[0];
    // A frame that moves the picture ignores the other buttons.
    if (move(pad.gameRepeat))
        return;
    if (pad.gamePressed & kGameStart) {
        // The question returns to this mode without opening the editor anew, so the place at entry
        // is kept and triangle can still bring it back after a reset.
        gOption->mode = kOptionResetPosition;
    } else if (pad.gamePressed & kGameCross) {
        Option_MarkIf(gSaveData->screenPosX != gOption->posXAtEntry || gSaveData->screenPosY != gOption->posYAtEntry);
        close();
        Screen_PlaySound(kScreenConfirm);
    } else if (pad.gamePressed & kGameTriangle) {
        gSaveData->screenPosX = gOption->posXAtEntry;
        gSaveData->screenPosY = gOption->posYAtEntry;
        close();
        Screen_PlaySound(kScreenCancel);
        Option_SpeakRow();
    }
}
