/*
 * Turns one side's pad input into steps through a state machine that leads from the grid, the
 * forms or the stored characters to the item plates, the costumes and a taken fighter.
 * Picker_Input hands the pad to the handler of the current state, and the handlers change that
 * state, the cursor in the shared TeamPick and the clips that show it. The flags for open forms
 * and stored characters outlive the state, so stepping back from the plates finds the reel the
 * fighter was chosen on. A chip is looked up from the cursor, so its off label has to be sent
 * before the cursor moves and the on label afterwards.
 */
#include "menus/roster.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/select/picker.h"
#include "menus/select/sounds.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>

namespace {

constexpr i32 kRowLength = GridCell::kColumns;
constexpr i32 kStoredRows = GridCell::kCustomCells / kRowLength;
constexpr i32 kStoredPlates = 2, kRandomCostumes = 2;

constexpr const char *kOff = "fl_off_start", *kOn = "fl_on_start", *kOk = "fl_ok";

// The cells that the cursor moves over.
struct Field {
    // The column and row point into the TeamPick, so moving them moves the pick's own cursor. The
    // grid and the stored characters have a cursor each, and opening one leaves the other's in
    // place.
    const GridCell *cells;
    i32 *column, *row;
    i32 rows;
};

Field fieldOf(FighterPicker *picker)
{
    TeamPick *pick = picker->pick;
    if (picker->flags & FighterPicker::kStoredOpen)
        return {picker->stored, &pick->customColumn, &pick->customRow, kStoredRows};
    return {picker->cells, &pick->column, &pick->row, picker->rows};
}

const GridCell &fieldCell(FighterPicker *picker)
{
    // Cells lie row by row, seven to a row: column 2 in row 3 is cell 2 + 7 * 3 = 23.
    const Field field = fieldOf(picker);
    return field.cells[*field.column + kRowLength * *field.row];
}

void fillReel(FighterPicker *picker)
{
    // Open forms go first, because both flags can be set at once. The forms are then those of the
    // stored cell, since fieldOf still looks at kStoredOpen.
    const Field field = fieldOf(picker);
    if (picker->flags & FighterPicker::kFormsOpen)
        Reel_ShowForms(&picker->reel, fieldCell(picker));
    else
        Reel_ShowRow(&picker->reel, field.cells, *field.row);
}

void stepAcross(FighterPicker *picker, bool left)
{
    const Field field = fieldOf(picker);
    Picker_SendChip(picker, kOff);
    (left ? ChrGrid_MoveLeft : ChrGrid_MoveRight)(field.cells, field.column, *field.row);
    Picker_SendChip(picker, kOn);
    Picker_ShowFace(picker);
    Select_Play(kSoundColumn);
}

void changeRow(FighterPicker *picker, bool up)
{
    const Field field = fieldOf(picker);
    // With a single row there is nothing to scroll to, so the press passes without a sound.
    if (field.rows < 2)
        return;
    Reel_Scroll(&picker->reel, up ? "fl_reel_down" : "fl_reel_up");
    Picker_SendChip(picker, kOff);
    (up ? ChrGrid_MoveUp : ChrGrid_MoveDown)(field.cells, field.column, field.row, field.rows);
    Picker_SendChip(picker, kOn);
    // Must run once for each change and after the cursor has moved: every fill pushes what the
    // reel showed into the chips that scroll out.
    fillReel(picker);
    Picker_ShowFace(picker);
    Select_Play(up ? kSoundRowUp : kSoundRowDown);
}

// The reel turns to the forms, to the stored characters or back to the grid.
void turnReel(FighterPicker *picker, u32 flags)
{
    // Goes out under the old flags, which tell whether the lit chip is a form or a column.
    // Picker_Resume then reads the new ones to set the state and light the new chip.
    Picker_SendChip(picker, kOff);
    picker->flags = flags;
    Reel_Scroll(&picker->reel, "fl_form");
    Picker_Resume(picker);
    fillReel(picker);
    Picker_ShowFace(picker);
    Select_Play(kSoundReelTurns);
}

void openStored(FighterPicker *picker)
{
    if (picker->storedCount == 0)
        return Select_Play(kSoundRefused);
    TeamPick *pick = picker->pick;
    // Has to come before the reel turns, which lights the chip and fills the row by this cursor.
    ChrGrid_FixCursor(picker->stored, &pick->customColumn, &pick->customRow, kStoredRows);
    turnReel(picker, picker->flags | FighterPicker::kStoredOpen);
}

void openForms(FighterPicker *picker, i32 count)
{
    // The form is left over from whoever's forms were open last. Form 4 becomes 0 for a fighter
    // with three forms, while form 2 stays.
    if (picker->pick->form >= count)
        picker->pick->form = 0;
    turnReel(picker, picker->flags | FighterPicker::kFormsOpen);
}

bool fits(const FighterPicker *picker, i32 fighter)
{
    return !picker->fits || picker->fits(picker, fighter);
}

bool isFree(const FighterPicker *picker, i32 fighter)
{
    return !picker->isFree || picker->isFree(picker, fighter);
}

void openPlates(FighterPicker *picker, i32 costumes)
{
    TeamPick *pick = picker->pick;
    const bool stored = picker->flags & FighterPicker::kStoredOpen;
    // A stored character has two plates at most. With maxPlates 4 he gets min(4, 2) = 2, and a
    // plate 3 left from another fighter falls back to 0; with maxPlates 1 only plate 0 is left.
    picker->panel.plates = std::min(picker->maxPlates, stored ? kStoredPlates : kCustomPlates);
    if (pick->plate >= picker->panel.plates)
        pick->plate = 0;
    picker->panel.costumes = costumes;
    if (pick->costume >= costumes)
        pick->costume = 0;
    Flash_GotoLabel(&picker->panel.player, "fl_custom_in", 1);
    // The chip keeps this label while the panel is open; Picker_Resume lights it again if the
    // player steps back.
    Picker_SendChip(picker, kOk);
    CustomPanel_SendPlate(&picker->panel, pick->plate, kOn);
    picker->state = kPickerPlates;
    Select_Play(kSoundConfirm);
}

void chooseFighter(FighterPicker *picker)
{
    // Both rules are asked before anything changes, so a refusal leaves the state, the flags and
    // the cursor as they were.
    const i32 fighter = Picker_GetCursorFighter(picker);
    if (!fits(picker, fighter) || !isFree(picker, fighter))
        return Select_Play(kSoundRefused);
    openPlates(picker, ChrTbl_WrapCostume(fighter, &picker->pick->costume));
}

void chooseCell(FighterPicker *picker)
{
    const GridCell &cell = fieldCell(picker);
    // Only the cost rule is asked before forms open. Whether a fighter is free depends on the
    // form, so that waits until chooseFighter is called for the one chosen.
    if (cell.formCount > 0 && fits(picker, cell.id))
        openForms(picker, cell.formCount);
    else
        chooseFighter(picker);
}

// Random fighters are those of the disc's own range.
constexpr i32 kLastRandomFighter = 160;

bool hasFree(const FighterPicker *picker, const GridCell &cell)
{
    // Leaves out the same cells as drawFighter, so that canDraw never promises a fighter whom the
    // draw passes over.
    if (cell.id > kLastRandomFighter)
        return false;
    if (cell.formCount == 0)
        return isFree(picker, cell.id);
    return std::any_of(cell.forms, cell.forms + cell.formCount, [picker](i32 form) { return isFree(picker, form); });
}

bool canDraw(const FighterPicker *picker)
{
    // Guards the loops in drawFighter, which end only if at least one cell has a fighter to give.
    return std::any_of(picker->cells, picker->cells + picker->cellCount,
                       [picker](const GridCell &cell) { return hasFree(picker, cell); });
}

void chooseOnGrid(FighterPicker *picker)
{
    switch (Picker_GetCell(picker).id) {
    case GridCell::kCustom:
        return openStored(picker);
    case GridCell::kRandom:
        // No fighter is drawn yet: that happens in takeFighter, once the plate and the costume are
        // chosen. Until then the panel offers two costumes, whoever it will be.
        return canDraw(picker) ? openPlates(picker, kRandomCostumes) : Select_Play(kSoundRefused);
    case GridCell::kLocked:
    case GridCell::kEmpty:
        return Select_Play(kSoundRefused);
    default:
        return chooseCell(picker);
    }
}

PickerEvent inputField(FighterPicker *picker, const PadState &pad)
{
    // The grid and the stored characters share this handler and differ only in what cross and
    // triangle do. One action is taken per call, with left and right ahead of up and down, and
    // those ahead of the buttons.
    const bool onGrid = picker->state == kPickerGrid;
    if (pad.gameRepeat & (kGameLeft | kGameRight))
        stepAcross(picker, pad.gameRepeat & kGameLeft);
    else if (pad.gameRepeat & (kGameUp | kGameDown))
        changeRow(picker, pad.gameRepeat & kGameUp);
    else if (pad.gamePressed & kGameCross)
        onGrid ? chooseOnGrid(picker) : chooseCell(picker);
    else if (pad.gamePressed & kGameTriangle && !onGrid)
        turnReel(picker, picker->flags & ~FighterPicker::kStoredOpen);
    else if (pad.gamePressed & kGameTriangle) {
        // Nothing is left to close here, so the screen is told and the picker's state stays the
        // same.
        Select_Play(kSoundBack);
        return kPickBack;
    }
    return kPickNothing;
}

void inputForms(FighterPicker *picker, const PadState &pad)
{
    if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        // The step goes over the ids on the reel, where Reel_ShowForms has put kEmpty behind the
        // last form.
        Picker_SendChip(picker, kOff);
        (pad.gameRepeat & kGameLeft ? ChrGrid_PrevForm : ChrGrid_NextForm)(picker->reel.ids, &picker->pick->form);
        Picker_SendChip(picker, kOn);
        Picker_ShowFace(picker);
        Select_Play(kSoundColumn);
    } else if (pad.gamePressed & kGameCross) {
        chooseFighter(picker);
    } else if (pad.gamePressed & kGameTriangle) {
        // Leaves kStoredOpen alone, so the forms of a stored character lead back to the stored
        // characters and not to the grid.
        turnReel(picker, picker->flags & ~FighterPicker::kFormsOpen);
    }
}

void openItems(FighterPicker *picker)
{
    const TeamPick &pick = *picker->pick;
    const bool stored = picker->flags & FighterPicker::kStoredOpen;
    const Field field = fieldOf(picker);
    // Plate 0 carries no items, so plate 1 stands for set 0 in the call below. inputPlates comes
    // here only with a plate above 0. A stored character has one set, passed as 0.
    CustomPanel_SendPlate(&picker->panel, pick.plate, kOk);
    ItemPanel_SetChara(picker->side, Picker_GetCursorFighter(picker), *field.column + kRowLength * *field.row,
                       stored ? 0 : pick.plate - 1, stored);
    ItemPanel_Show(picker->side);
    picker->flags |= FighterPicker::kItemsOpen;
    picker->state = kPickerItems;
    if (picker->stepsToItems)
        Select_Play(kSoundMove);
}

i32 wrap(i32 place, i32 count)
{
    // Adding the count keeps a step back from the first place positive: (-1 + 4) % 4 = 3. A count
    // of 0 gives 0 and avoids dividing by it.
    return count > 0 ? (place + count) % count : 0;
}

void changePlate(FighterPicker *picker, i32 step)
{
    i32 *plate = &picker->pick->plate;
    CustomPanel_SendPlate(&picker->panel, *plate, kOff);
    *plate = wrap(*plate + step, picker->panel.plates);
    CustomPanel_SendPlate(&picker->panel, *plate, kOn);
    Select_Play(kSoundMove);
}

void inputPlates(FighterPicker *picker, const PadState &pad)
{
    const TeamPick &pick = *picker->pick;
    CustomPanel *panel = &picker->panel;
    // The direction is mirrored by side: side 0 presses right to reach the items, the other side
    // left.
    const u32 towardItems = picker->side == 0 ? kGameRight : kGameLeft;
    const bool hasItems = pick.plate > 0 && Picker_LeadsToItems(picker);
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        if (panel->plates > 1)
            changePlate(picker, pad.gameRepeat & kGameUp ? -1 : 1);
    } else if (pad.gamePressed & towardItems && hasItems) {
        openItems(picker);
    } else if (pad.gamePressed & kGameCross) {
        Flash_GotoLabel(&panel->player, "fl_color_in", 1);
        CustomPanel_SendPlate(panel, pick.plate, kOk);
        CustomPanel_SendCostume(panel, pick.costume, kOn);
        picker->state = kPickerCostumes;
        Select_Play(kSoundConfirm);
    } else if (pad.gamePressed & kGameTriangle) {
        // Closes the panel, then returns to the reel that the flags still name, with its chip lit
        // again.
        Flash_GotoLabel(&panel->player, "fl_custom_cansel", 1);
        CustomPanel_SendPlate(panel, pick.plate, kOff);
        Picker_Resume(picker);
        Select_Play(kSoundBack);
    }
}

void inputItems(FighterPicker *picker, const PadState &pad)
{
    // A positive result is an item counted from 1, so 3 opens the help for item 2. A negative one
    // leaves the panel, and 0 stays in it.
    const i32 result = ItemPanel_Input(picker->side, &pad);
    if (result > 0) {
        ItemHelp_Open();
        picker->helpItem = result - 1;
        picker->state = kPickerHelp;
    } else if (result < 0) {
        ItemPanel_Hide(picker->side);
        picker->flags &= ~FighterPicker::kItemsOpen;
        // openItems had sent this plate the confirmed label, so it has to be lit again as the
        // cursor's place.
        CustomPanel_SendPlate(&picker->panel, picker->pick->plate, kOn);
        picker->state = kPickerPlates;
    }
}

void inputHelp(FighterPicker *picker, const PadState &pad)
{
    // Either button closes the help. The item panel is still open beneath it, so kItemsOpen stays
    // set.
    if (!(pad.gamePressed & (kGameCross | kGameTriangle)))
        return;
    ItemHelp_Close();
    picker->state = kPickerItems;
    Select_Play(kSoundBack);
}

void changeCostume(FighterPicker *picker, i32 step)
{
    i32 *costume = &picker->pick->costume;
    CustomPanel_SendCostume(&picker->panel, *costume, kOff);
    *costume = wrap(*costume + step, picker->panel.costumes);
    CustomPanel_SendCostume(&picker->panel, *costume, kOn);
    Select_Play(kSoundMove);
}

ItemSet itemsOf(const FighterPicker *picker, i32 cell)
{
    // Plate 0 means no items. A stored character's set is found by his own cursor, whatever cell
    // is passed. For the others plate 1 is equipment[0], as in openItems, and a cell beyond the
    // character slots has no record and gives an empty set.
    const TeamPick &pick = *picker->pick;
    if (pick.plate == 0)
        return {};
    if (picker->flags & FighterPicker::kStoredOpen)
        return gSaveData->storedChars[pick.customColumn + kRowLength * pick.customRow].items;
    return cell < SaveData::kCharacterSlots ? gSaveData->charRecords[cell].equipment[pick.plate - 1] : ItemSet{};
}

// Online both players draw the same numbers, so how often counts. Returns the cell.
i32 drawFighter(FighterPicker *picker)
{
    i32 *fighter = &picker->pick->fighter;
    i32 cell;
    // The inner loop passes over cells that hold no fighter to draw; the outer one starts again
    // with a new cell if the fighter or form is in the team already.
    do {
        do
            cell = static_cast<i32>(Rand_Range(picker->cellCount));
        while (picker->cells[cell].id > kLastRandomFighter);
        const GridCell &drawn = picker->cells[cell];
        *fighter = drawn.formCount > 0 ? drawn.forms[Rand_Range(drawn.formCount)] : drawn.id;
    } while (!isFree(picker, *fighter));
    // The costume was chosen before the fighter was known, so it is fitted to him only now.
    ChrTbl_WrapCostume(*fighter, &picker->pick->costume);
    return cell;
}

PickerEvent takeFighter(FighterPicker *picker)
{
    TeamPick *pick = picker->pick;
    CustomPanel *panel = &picker->panel;
    picker->reel.moving = 0;
    Flash_GotoLabel(&panel->player, "fl_color_ok", 1);
    CustomPanel_SendCostume(panel, pick->costume, kOk);
    CustomPanel_SendPlate(panel, pick->plate, kOff);

    const bool onGrid = !(picker->flags & (FighterPicker::kFormsOpen | FighterPicker::kStoredOpen));
    // Equipment is kept by grid cell, not by fighter, so all forms of a cell share its sets. A
    // random pick replaces this with the cell that was drawn, and the items come from there.
    i32 cell = pick->column + kRowLength * pick->row;
    pick->fighter = onGrid ? Picker_GetCell(picker).id : Picker_GetCursorFighter(picker);
    if (pick->fighter == GridCell::kRandom)
        cell = drawFighter(picker);
    pick->items = itemsOf(picker, cell);
    Picker_SendChip(picker, kOff);
    // Picker_Input has no case for this state, so the pad does nothing until Picker_Resume or
    // Picker_Restart.
    picker->state = kPickerDone;
    Select_Play(kSoundConfirm);
    return kPickTaken;
}

PickerEvent inputCostumes(FighterPicker *picker, const PadState &pad)
{
    if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        changeCostume(picker, pad.gameRepeat & kGameLeft ? -1 : 1);
    } else if (pad.gamePressed & kGameCross) {
        return takeFighter(picker);
    } else if (pad.gamePressed & kGameTriangle) {
        Flash_GotoLabel(&picker->panel.player, "fl_color_cansel", 1);
        CustomPanel_SendCostume(&picker->panel, picker->pick->costume, kOff);
        // The plate had the confirmed label while the costumes were open; it is the cursor's place
        // again.
        CustomPanel_SendPlate(&picker->panel, picker->pick->plate, kOn);
        picker->state = kPickerPlates;
        Select_Play(kSoundBack);
    }
    return kPickNothing;
}

} // namespace

PickerEvent Picker_Input(FighterPicker *picker, const PadState *pad)
{
    switch (picker->state) {
    case kPickerGrid:
    case kPickerStored:
        return inputField(picker, *pad);
    case kPickerForms:
        inputForms(picker, *pad);
        break;
    case kPickerPlates:
        inputPlates(picker, *pad);
        break;
    case kPickerItems:
        inputItems(picker, *pad);
        break;
    case kPickerHelp:
        inputHelp(picker, *pad);
        break;
    case kPickerCostumes:
        return inputCostumes(picker, *pad);
    }
    return kPickNothing;
}

void Picker_Resume(FighterPicker *picker)
{
    // Forms are asked about first, since those of a stored character have both flags set.
    if (picker->flags & FighterPicker::kFormsOpen)
        picker->state = kPickerForms;
    else
        picker->state = picker->flags & FighterPicker::kStoredOpen ? kPickerStored : kPickerGrid;
    Picker_SendChip(picker, kOn);
}

void Picker_Restart(FighterPicker *picker)
{
    // Cleared first, because Picker_Resume and fillReel go by the flags. The cursor isn't touched,
    // so the grid opens on the cell where it was left.
    picker->flags &= ~(FighterPicker::kFormsOpen | FighterPicker::kStoredOpen);
    Picker_Resume(picker);
    fillReel(picker);
    Picker_ShowFace(picker);
}

void Picker_SendChip(FighterPicker *picker, const char *label)
{
    // The row plays no part, as the reel shows one row at a time: a chip's place is the form or
    // the column.
    const TeamPick &pick = *picker->pick;
    if (picker->flags & FighterPicker::kFormsOpen)
        Reel_SendChip(&picker->reel, pick.form, label);
    else
        Reel_SendChip(&picker->reel, *fieldOf(picker).column, label);
}
