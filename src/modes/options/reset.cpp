// The question whether to restore defaults, which each page and the picture's position have.
#include "modes/options/parts.h"
#include "modes/save/save_data.h"
#include "sound/options.h"
#include "sys/files/archive.h"
#include "sys/screen/dialog.h"

#include <algorithm>

namespace {

// Option_UpdateReset takes at most one of these steps per call. A refusal skips kResetApply.
enum ResetStep : i32 {
    kResetOpen,
    kResetAsk,
    kResetApply,
    kResetClose,
    kResetWait,
};

void restore(i32 *value, i32 to)
{
    Option_MarkIf(*value != to);
    *value = to;
}

// Clears first and sets second, so a bit in both masks ends up set. The flags are compared as a
// whole, before they are written.
void restoreFlags(u32 off, u32 on)
{
    const u32 flags = (gSaveData->optFlags & ~off) | on;
    Option_MarkIf(flags != gSaveData->optFlags);
    gSaveData->optFlags = flags;
}

void restorePosition()
{
    restore(&gSaveData->screenPosX, 0);
    restore(&gSaveData->screenPosY, 0);
}

void restoreScreen()
{
    restorePosition();
    restore(&gSaveData->screenType, 0);
    restore(&gSaveData->screenShake, 0);
}

void restoreSound()
{
    constexpr i32 kFull = 9;
    restore(&gSaveData->soundMono, 0);
    restore(&gSaveData->musicVolume, kFull);
    restore(&gSaveData->effectVolume, kFull);
    restoreFlags(0, SaveData::kSecondVoices);
    // Comes after the fields are written, so that the sound takes up the defaults and not the old
    // values.
    SndOpt_Apply();
}

void restoreController()
{
    constexpr u32 kBothPlayers = 3;
    // A flag times 3 is its bit and the next one up, one bit for each player. Both players lose
    // their own layout and get vibration.
    restoreFlags(SaveData::kOwnLayout * kBothPlayers, SaveData::kVibration * kBothPlayers);
    for (auto &layout : gSaveData->buttonMap) {
        // Has to be compared before the copy, which makes the two equal.
        Option_MarkIf(!std::ranges::equal(layout, kDefaultLayout));
        std::ranges::copy(kDefaultLayout, layout);
    }
}

// Ties a mode that asks the question to what it restores and to the mode that follows, whether the
// answer was yes or no. Position goes back to its editor, the others to their page.
struct Reset {
    i32 mode;
    void (*apply)();
    i32 nextMode;
};
constexpr Reset kResets[] = {
    {kOptionResetScreen, restoreScreen, kOptionScreen},
    {kOptionResetPosition, restorePosition, kOptionPosition},
    {kOptionResetSound, restoreSound, kOptionSound},
    {kOptionResetController, restoreController, kOptionController},
};

void ask()
{
    // The memory card's dialogues leave theirs in another state.
    Dialog_Term();
    Dialog_Init(Archive_GetEntry(gOption->resource, 35), gOption->dialogMessages, 0);
    Dialog_SetCursor(1);
    Dialog_SetMsg(0);
    Dialog_SetChoices(1);
    Dialog_Start(kDialogOpen);
}

void close()
{
    Dialog_SetChoices(0);
    Dialog_Start(kDialogClose);
}

} // namespace

// Called while the mode is one of those in kResets; the search has no answer for another. The step
// lives in gOption, so the question carries on from one call to the next.
void Option_UpdateReset()
{
    const Reset &reset = *std::ranges::find(kResets, gOption->mode, &Reset::mode);
    i32 &step = gOption->resetStep;
    if (step == kResetOpen) {
        ask();
        step = kResetAsk;
    } else if (step == kResetAsk) {
        // Zero means that the player hasn't decided yet, a positive answer restores, a negative
        // one only closes.
        const i32 answer = Dialog_Input(1);
        if (answer)
            step = answer > 0 ? kResetApply : kResetClose;
    } else if (step == kResetApply) {
        reset.apply();
        step = kResetClose;
    } else if (step == kResetClose) {
        close();
        step = kResetWait;
    } else if (Dialog_IsClosed()) {
        // Made ready for the next question, as nothing else here sets the first step.
        step = kResetOpen;
        gOption->mode = reset.nextMode;
        // The reset row is the bottom plate of a page. The position editor has no row to light
        // again.
        if (reset.mode != kOptionResetPosition)
            Option_Light(kPlateBottom);
    }
}
