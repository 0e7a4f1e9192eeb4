// What the selects for fighters share: all of them pick with the same picker.
#include "menus/select/picker.h"

#include "net/session.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static std::string readText(const FighterPicker &picker, const Pick &pick)
{
    switch (pick.state) {
    case kPickerGrid:
    case kPickerForms:
    case kPickerStored:
        return chara_name(picker.name.table, picker.form.table, pick.character);
    case kPickerPlates:
        // Set 0 stands for no items, so the sets need no shift: item 1 is "Item set 1".
        return pick.item ? phrase("Item set %d", pick.item) : phrase("No items");
    case kPickerItems:
        return phrase("Item panel");
    case kPickerCostumes:
        return phrase("Costume %d", pick.item + 1);
    case kPickerDone:
        return phrase("Ready");
    default:
        return "";
    }
}

// Takes a snapshot of the picker that callers compare with the last one said. said serves only to
// decide whether the row is worth telling; storing the new pick is left to the caller.
PickLine readPick(const FighterPicker &picker, const Pick &said)
{
    const TeamPick &at = *picker.pick;
    // The place in the list, and the list's length; the grid tells its rows instead.
    const std::pair<i32, i32> places[] = {
        {at.column, 0},
        {at.form, Picker_GetCell(&picker).formCount},
        {at.plate, picker.panel.plates},
        {0, 0},
        {0, 0},
        {at.costume, picker.panel.costumes},
        {at.customColumn + GridCell::kColumns * at.customRow, picker.storedCount},
        {0, 0},
    };
    // The state is the index, so places must keep the order of the picker's states, with an entry
    // for each. A count of 0 marks a state without a list.
    const auto [item, count] = places[picker.state];
    const Pick pick = {picker.state, item, at.row, Picker_GetCursorFighter(&picker)};
    PickLine line = {pick, count, readText(picker, pick)};
    // The row is told on entering the grid and on changing rows, not on each step sideways. A grid
    // with a single row never tells it.
    if (pick.state == kPickerGrid && picker.rows >= 2 && (pick.state != said.state || pick.row != said.row))
        line.text += phrase(", row %d of %d", at.row + 1, picker.rows);
    return line;
}

// When a side gains its turn, its stored pick and slot are wiped, so the current pick is read out
// even if it is the same as before. Returns hasTurn unchanged, for use in a condition.
bool PickSpeech::followTurn(i32 side, bool hasTurn)
{
    if (!std::exchange(hadTurn[side], hasTurn) && hasTurn) {
        said[side] = {};
        slots[side] = -1;
    }
    return hasTurn;
}

// Returns true while the stage map is open, which tells the caller to leave the fighters alone in
// that call.
bool PickSpeech::sayScreen(const char *heading, const StagePicker &stage, bool isMap)
{
    if (!std::exchange(isOpen, true))
        Narration_SayHeading(Port_NetSpectating() ? phrase("You are watching. %s", phrase(heading).c_str())
                                                  : phrase(heading));
    const bool wasMap = std::exchange(isMapOpen, isMap);
    if (isMap && !wasMap)
        forgetStagePick();
    else if (wasMap && !isMap)
        said[0].state = said[1].state = -1;
    if (isMap)
        stage_pick(stage);
    return isMap;
}

// The player is named only when the speaking side changes: two picks in a row by player 1 give
// "Player 1: ..." and then just the text.
void PickSpeech::say(i32 side, const char *format, const std::string &text)
{
    const i32 before = std::exchange(lastSide, side);
    if (before == side)
        return say_item(text);
    const std::string line = phrase(format, side + 1, text.c_str());
    if (before == kNobody)
        return say_item(line);
    // Spoken without kSayInterrupts, as the line before it belongs to the other side.
    PortA11y_Say(line.c_str(), 0);
    gNarration.isAfterHeading = false;
}
