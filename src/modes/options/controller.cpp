// What each player chooses for his controller: its layout, and whether it vibrates.
#include "modes/options/parts.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

constexpr i32 kNotChanging = -1;

// The save's layouts: those that battles use, then the players' own.
constexpr i32 kOwnLayouts = 2;

// What differs between the two pickers. The functions below read it through setting() and so serve
// both vibration and layout.
struct Setting {
    i32 row;
    i32 choiceMode;
    i32 plate;
    u32 flag; // the first player's
    i32 onLine, offLine;
    const char *in, *out;
};
constexpr Setting kSettings[] = {
    {kOptionVibration, kOptionVibrationChoice, kPlateVibration, SaveData::kVibration, 39, 40, "fl_value_in",
     "fl_value_out"},
    {kOptionLayout, kOptionLayoutChoice, kPlateLayout, SaveData::kOwnLayout, 31, 30, "fl_ctrl_in", "fl_ctrl_out"},
};

// The index is set by Option_OpenPlayers: 0 for vibration, 1 for the layout. The order of
// kSettings has to match.
const Setting &setting()
{
    return kSettings[gOption->pickerKind];
}

// The second player's flag is the bit above the first player's, so both bits must stay next to
// each other in optFlags.
u32 flagOfPlayer()
{
    return setting().flag << gOption->player;
}

bool isOn()
{
    return gSaveData->optFlags & flagOfPlayer();
}

void speakChoice()
{
    Option_Speak(isOn() ? setting().onLine : setting().offLine);
}

// Both plates take their number from the player or the selection, so they are dimmed while the old
// values still stand. Here the selection is the player; once enterChoice() has run, it is the on
// or off state.
void choosePlayer(i32 player)
{
    Option_Dim(setting().plate);
    Option_Dim(kPlateChoice);
    gOption->selection = gOption->player = player;
    Option_Light(kPlateChoice);
    Option_Press(setting().plate);
}

void enterChoice()
{
    // Must come before the selection is overwritten. For the second player it presses plate 2,
    // whereas a setting that is off would make the selection 0 and lead to plate 1.
    Option_Press(kPlateChoice);
    Option_Light(setting().plate);
    gOption->selection = gOption->valueAtEntry = isOn();
    gOption->mode = setting().choiceMode;
    Screen_PlaySound(kScreenConfirm);
    speakChoice();
}

// Writes to the save at once, with no confirmation. The plate's number depends on the flag, so the
// flag is flipped between dimming the old plate and lighting the new one.
void switchChoice()
{
    Option_Dim(setting().plate);
    gOption->selection ^= 1;
    gSaveData->optFlags ^= flagOfPlayer();
    Option_Light(setting().plate);
    Screen_PlaySound(kScreenMove);
    speakChoice();
}

void leaveChoice()
{
    const bool isLayout = gOption->mode == kOptionLayoutChoice;
    // A layout always counts as changed, because the copy below rewrites the buttons that battles
    // use.
    Option_MarkIf(isLayout || gOption->selection != gOption->valueAtEntry);
    // Has to run while the mode is still the layout choice and the selection still means on or
    // off, since Option_GetShownLayout decides by both.
    if (isLayout)
        std::copy_n(Option_GetShownLayout(), kOptionButtons, gSaveData->buttonMap[gOption->player]);
    Option_Press(setting().plate);
    // The selection becomes the player again, which Option_InputPlayers relies on and which gives
    // the plate lit below its number.
    gOption->selection = gOption->player;
    gOption->mode = setting().row;
    Option_Light(kPlateChoice);
    Screen_PlaySound(kScreenCancel);
}

i32 *ownLayout()
{
    return gSaveData->buttonMap[kOwnLayouts + gOption->player];
}

// Cursor and button must agree from the start: place 2 of the cursor is button 3 in the table of
// moveKeyCursor().
void openKeys()
{
    Option_Press(kPlateLayout);
    gOption->mode = kOptionKeys;
    gOption->keyEditing = 1;
    gOption->keyIndex = 3;
    gOption->keyCursor = 2;
    Option_SetKeyMark(gOption->keyIndex);
    Screen_PlaySound(kScreenConfirm);
}

// Counts as a change even if no action was altered. The new actions are already in the player's
// own layout; leaveChoice() later copies them to the one for battles.
void closeKeys()
{
    gOption->changed = 1;
    gOption->keyEditing = 0;
    gOption->mode = kOptionLayoutChoice;
    Option_Light(kPlateLayout);
    Screen_PlaySound(kScreenCancel);
}

// Two columns of four buttons, which the cursor doesn't leave upwards or downwards.
void moveKeyCursor(u32 pressed)
{
    // Gives the button at each cursor place: 0 to 3 run down the left column, 4 to 7 down the
    // right. It has to agree with the positions in Option_SetKeyMark.
    constexpr i32 kRows = 4, kButtons[kOptionButtons] = {5, 4, 3, 2, 7, 6, 0, 1};
    if (!(pressed & (kGameLeft | kGameRight | kGameUp | kGameDown)))
        return;
    // From place 2, column 0 and row 2, a sideways press gives column 1, place 6 and so button 0.
    // Up from row 0 gives (0 + 3) % 4 = 3, the bottom row of the same column.
    i32 column = gOption->keyCursor / kRows, row = gOption->keyCursor % kRows;
    if (pressed & (kGameLeft | kGameRight))
        column ^= 1;
    else
        row = (row + (pressed & kGameUp ? kRows - 1 : 1)) % kRows;
    gOption->keyCursor = column * kRows + row;
    gOption->keyIndex = kButtons[gOption->keyCursor];
    Option_SetKeyMark(gOption->keyIndex);
    Screen_PlaySound(kScreenMove);
}

// Only the actions of the first four can be chosen.
void changeAction(u32 pressed)
{
    constexpr i32 kLast = 3;
    i32 &action = ownLayout()[gOption->keyIndex];
    // Remembers the action from before the first change. It is taken once per hold, so several
    // steps in one hold still swap with the original action.
    if (gOption->heldAction == kNotChanging)
        gOption->heldAction = action;
    if (pressed & kGameLeft)
        action = action == 0 ? kLast : action - 1;
    else if (pressed & kGameRight)
        action = action >= kLast ? 0 : action + 1;
    if (pressed & (kGameLeft | kGameRight))
        Screen_PlaySound(kScreenMove);
}

// The button that had the new action takes the old one, so that none is lost.
void finishChange()
{
    i32 *layout = ownLayout();
    const i32 changed = gOption->keyIndex;
    // If button 3 went from action 1 to 2 and button 5 had 2, button 5 now gets 1. Without another
    // button of that action nothing is swapped.
    for (i32 button = 0; button < kOptionButtons; button++) {
        if (button == changed || layout[button] != layout[changed])
            continue;
        layout[button] = gOption->heldAction;
        break;
    }
    gOption->heldAction = kNotChanging;
}

} // namespace

void Option_OpenPlayers()
{
    // Must be set first, since setting() depends on it for the labels and plates that follow.
    gOption->pickerKind = gOption->mode == kOptionLayout;
    gOption->selectTextSet = kTextsPlayers;
    Option_GotoLabel(setting().in);
    Option_DimPickers();
    choosePlayer(0);
}

void Option_InputPlayers()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & (kGameLeft | kGameRight)) {
        choosePlayer(gOption->selection ^ 1);
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameDown) {
        enterChoice();
    } else if (pad.gamePressed & kGameTriangle) {
        Option_GotoLabel(setting().out);
        Option_Return();
        Screen_PlaySound(kScreenCancel);
        Option_SpeakRow();
    }
}

// Cross leads on to the buttons only for a layout that is the player's own; the default one can't
// be edited.
void Option_InputPlayerChoice()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & (kGameLeft | kGameRight))
        switchChoice();
    else if (pad.gamePressed & kGameUp)
        leaveChoice();
    else if (pad.gamePressed & kGameCross && gOption->mode == kOptionLayoutChoice && isOn())
        openKeys();
}

void Option_InputKeys()
{
    const PadState &pad = gPad[0];
    const bool isHeld = pad.gameHeld & kGameCross;
    gOption->crossHeld = isHeld;
    // While a change is under way the cursor stays put and triangle is ignored, so finishChange()
    // still finds the same button when cross is released.
    if (gOption->heldAction == kNotChanging) {
        if (pad.gamePressed & kGameTriangle)
            return closeKeys();
        moveKeyCursor(pad.gamePressed);
    }
    if (isHeld)
        changeAction(pad.gamePressed);
    else if (gOption->heldAction != kNotChanging)
        finishChange();
}

// Returns the key unchanged. One outside the table leaves the mark where it was.
i32 Option_SetKeyMark(i32 key)
{
    struct Mark {
        i32 x, y;
    };
    constexpr Mark kMarks[kOptionButtons] = {{180, 80}, {180, 120}, {0, 120},  {0, 80},
                                             {0, 40},   {0, 0},     {180, 40}, {180, 0}};
    if (0 <= key && key < kOptionButtons) {
        gOption->keyMarkX = kMarks[key].x;
        gOption->keyMarkY = kMarks[key].y;
    }
    return key;
}

// While the layout is being chosen, the selection decides; on the controller page and in its
// choice of player, the saved flag does. In other modes, such as the editing of buttons, the
// player's own layout is shown.
const i32 *Option_GetShownLayout()
{
    const i32 mode = gOption->mode;
    const bool isDefault = mode == kOptionLayoutChoice
                               ? !gOption->selection
                               : (mode == kOptionController || mode == kOptionLayout) &&
                                     !(gSaveData->optFlags & SaveData::kOwnLayout << gOption->player);
    return isDefault ? kDefaultLayout : ownLayout();
}
