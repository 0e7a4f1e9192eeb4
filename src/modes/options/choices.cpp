// Editors in which the player chooses one of two or three.
#include "modes/options/parts.h"
#include "modes/save/card_flow.h"
#include "modes/save/save_data.h"
#include "sound/options.h"
#include "sys/pads/pad.h"

namespace {

constexpr i32 kScreenTypes = 3;

i32 textsOf(i32 mode)
{
    switch (mode) {
    case kOptionShake:
        return kTextsShake;
    case kOptionStereo:
        return kTextsStereo;
    case kOptionVoices:
        return kTextsVoices;
    default:
        return kTextsCard;
    }
}

// Gives the stored setting as the index of its choice, 0 or 1. Voices are inverted: the flag clear
// gives 1, the flag set gives 0, and store() turns it round the same way. The card has no stored
// value, so its choice starts at 0, which is saving.
i32 getStored(i32 mode)
{
    switch (mode) {
    case kOptionShake:
        return gSaveData->screenShake != 0;
    case kOptionStereo:
        return gSaveData->soundMono != 0;
    case kOptionVoices:
        return !(gSaveData->optFlags & SaveData::kSecondVoices);
    default:
        return 0;
    }
}

// The last two branches serve the voices without testing for them, so a further mode needs a
// branch before them. The card never gets here, since confirm() returns first.
void store(i32 mode, i32 choice)
{
    if (mode == kOptionShake) {
        gSaveData->screenShake = choice;
    } else if (mode == kOptionStereo) {
        gSaveData->soundMono = choice;
        SndOpt_Apply();
    } else if (choice) {
        gSaveData->optFlags &= ~SaveData::kSecondVoices;
    } else {
        gSaveData->optFlags |= SaveData::kSecondVoices;
    }
}

void close()
{
    Option_GotoLabel("fl_value_out");
    Option_Return();
}

// The plate's number is taken from the selection, so the old one must be dimmed before the
// selection changes and the new one lit after it.
void choose(i32 choice)
{
    Option_Dim(kPlateChoice);
    gOption->selection = choice;
    Option_Light(kPlateChoice);
}

// Nothing reaches the save before this point. The card only starts its flow here, 0 to save and 1
// to load, and marks no change.
void confirm()
{
    const i32 mode = gOption->mode, choice = gOption->selection;
    Option_Press(kPlateChoice);
    Screen_PlaySound(kScreenConfirm);
    if (mode == kOptionCard)
        return Option_StartCard(choice ? kFlowLoad : kFlowSave);
    // Confirming the voices counts as a change even when the choice is the one from entry.
    Option_MarkIf(choice != gOption->valueAtEntry || mode == kOptionVoices);
    store(mode, choice);
    close();
}

void closeScreenType()
{
    Option_GotoLabel("fl_type_out");
    Option_Return();
}

// Adding kScreenTypes keeps the remainder from going negative: from type 0, a step of -1 gives (0
// - 1 + 3) % 3 = 2.
void moveScreenType(i32 step, const char *label)
{
    gOption->typePrevious = gOption->typeChoice;
    gOption->typeChoice = (gOption->typeChoice + step + kScreenTypes) % kScreenTypes;
    Option_GotoLabel(label);
    Screen_PlaySound(kScreenMove);
}

} // namespace

// The mode must already be that of the confirmed row, since both the texts and the stored value
// depend on it. All picker plates are dimmed first, so that only the plate of the stored choice
// ends up lit.
void Option_OpenChoice()
{
    const i32 mode = gOption->mode;
    gOption->selectTextSet = textsOf(mode);
    gOption->valueAtEntry = getStored(mode);
    Option_GotoLabel("fl_value_in");
    Option_DimPickers();
    choose(gOption->valueAtEntry);
}

void Option_InputChoice()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & (kGameLeft | kGameRight)) {
        choose(gOption->selection ^ 1);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameCross) {
        confirm();
    } else if (pad.gamePressed & kGameTriangle) {
        // Cancelling has nothing to undo in the save. It only puts the light back on the value
        // from entry before the picker goes out.
        Screen_PlaySound(kScreenCancel);
        choose(gOption->valueAtEntry);
        close();
        Option_SpeakRow();
    }
}

void Option_OpenScreenType()
{
    gOption->typeChoice = gOption->typePrevious = gOption->valueAtEntry = gSaveData->screenType;
    Option_GotoLabel("fl_type_in");
}

// The choice stays in gOption while the types are turned through and is written to the save only
// on cross, so triangle can simply close.
void Option_InputScreenType()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & kGameLeft) {
        moveScreenType(-1, "fl_type_right");
    } else if (pad.gamePressed & kGameRight) {
        moveScreenType(1, "fl_type_left");
    } else if (pad.gamePressed & kGameCross) {
        Option_MarkIf(gOption->typeChoice != gOption->valueAtEntry);
        gSaveData->screenType = gOption->typeChoice;
        closeScreenType();
        Screen_PlaySound(kScreenConfirm);
    } else if (pad.gamePressed & kGameTriangle) {
        closeScreenType();
        Screen_PlaySound(kScreenCancel);
        Option_SpeakRow();
    }
}
