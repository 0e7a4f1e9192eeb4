// What a picker owns and shows; picker_input.cpp moves it.
#include "menus/select/picker.h"

#include "menus/clips.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"

namespace {

constexpr i32 kRowLength = GridCell::kColumns;

// The rows are rounded up, so a last row that isn't full counts too: 15 cells make 3 rows.
void buildGrid(FighterPicker *picker, std::span<const GridCell> source)
{
    ChrGrid_Build(&picker->cellCount, picker->cells, source, &picker->storedCount, picker->stored);
    picker->rows = (picker->cellCount + kRowLength - 1) / kRowLength;
}

// The column is checked by itself because column 7 of row 0 would pass as cell 7, the first of the
// next row. The check of the cell also catches rows outside the grid.
bool canStart(const FighterPicker *picker, const TeamPick &pick)
{
    const i32 cell = pick.column + kRowLength * pick.row;
    const bool inGrid = 0 <= pick.column && pick.column < kRowLength && 0 <= cell && cell < picker->cellCount;
    return inGrid && ChrGrid_IsSelectable(picker->cells, cell);
}

void initBox(TextBox *box, const TextTable *table, i32 preset)
{
    TextBox_Init(box, table, preset);
    TextBox_SetDeferred(box, 1);
}

// The costume box gets its table later, in showCostume, since it depends on the fighter. If
// parts.costumeNames is 0, costumeNames stays null and costumes are shown by number.
void initBoxes(FighterPicker *picker, const void *sprites, const PickerParts &parts)
{
    constexpr i32 kNamePreset = 1, kFormPreset = 3, kCostumePreset = 7;
    initBox(&picker->name, Archive_GetEntry<const TextTable>(sprites, parts.names), kNamePreset + picker->side);
    initBox(&picker->form, Archive_GetEntry<const TextTable>(sprites, parts.forms), kFormPreset + picker->side);
    initBox(&picker->costume, nullptr, kCostumePreset);
    if (parts.costumeNames)
        picker->costumeNames = Archive_GetEntry(sprites, parts.costumeNames);
}

// The fighter last given to the loaders, even if his picture is still on its way. Names and
// costume thus follow the face, not the cursor.
i32 faceFighter(const FighterPicker *picker)
{
    return picker->loaders->faces[picker->side].fighter;
}

// The clips of the left side end with l, those of the right side with r.
void attachLine(const FighterPicker *picker, FlashPlayer *player, const char *format, TextBox *box)
{
    Clip_SetLine(player, nullptr, Clip_Number(format, picker->side == 0 ? 'l' : 'r').text, faceFighter(picker), box);
}

void showCostume(FighterPicker *picker)
{
    if (!picker->costumeNames)
        return CustomPanel_ShowCostumeNumber(&picker->panel, picker->pick->costume);
    const i32 fighter = faceFighter(picker);
    // A fighter's table is the entry after his id: fighter 5 has entry 6. With nobody under the
    // cursor the box keeps its last table.
    if (fighter >= 0)
        picker->costume.table = Archive_GetEntry<const TextTable>(picker->costumeNames, fighter + 1);
    CustomPanel_ShowCostumeName(&picker->panel, picker->pick->costume, &picker->costume);
}

// Ids 161 to 164 are cells without a fighter, and ids from 512 have no rules, so neither are
// refused: 160 and 165 are put to the tests, 512 isn't. A test that the screen hasn't set refuses
// nobody.
bool isRefused(const FighterPicker *picker, i32 id)
{
    constexpr i32 kFirstWithoutRules = 512;
    const bool isFighter = (id < GridCell::kRandom || id > GridCell::kEmpty) && id < kFirstWithoutRules;
    if (!isFighter)
        return false;
    return (picker->fits && !picker->fits(picker, id)) || (picker->isFree && !picker->isFree(picker, id));
}

} // namespace

// The order matters: the grid must be built before the pick can be checked against it, and the
// pick repaired before the reel shows its row. The loaders and the pick are kept as pointers, so
// they must outlive the picker, and the pick may be changed here.
void Picker_Init(FighterPicker *picker, const void *sprites, const PickerParts &parts, i32 side, SelectLoaders *loaders,
                 TeamPick *pick)
{
    *picker = {};
    picker->side = side;
    picker->loaders = loaders;
    picker->pick = pick;
    picker->maxPlates = kCustomPlates;
    buildGrid(picker, Archive_GetList<GridCell>(sprites, parts.grid));
    Reel_Init(&picker->reel, sprites, parts.reelPictures, parts.reel[side], Archive_GetEntry(sprites, parts.icons));
    CustomPanel_Init(&picker->panel, sprites, parts.panelPictures, parts.panel[side]);
    initBoxes(picker, sprites, parts);
    Picker_RepairPick(picker, pick);
    Reel_ShowRow(&picker->reel, picker->cells, pick->row);
}

void Picker_Term(FighterPicker *picker)
{
    CustomPanel_Term(&picker->panel);
    Reel_Term(&picker->reel);
}

void Picker_Update(FighterPicker *picker)
{
    Reel_Update(&picker->reel);
    Flash_Advance(&picker->panel.player);
}

// A pick that can start is left alone. Otherwise all of it is reset, costume and form included,
// and the cursor goes to column 0 or 1 of the first row by side; if that cell can't be chosen,
// ChrGrid_FixCursor moves it.
void Picker_RepairPick(const FighterPicker *picker, TeamPick *pick)
{
    if (canStart(picker, *pick))
        return;
    *pick = {};
    pick->column = picker->side;
    if (!canStart(picker, *pick))
        ChrGrid_FixCursor(picker->cells, &pick->column, &pick->row, picker->rows);
}

// Open forms go before the open list of stored characters. The id comes from the reel and not from
// the grid, so the reel must already show the row or list that the cursor is in.
i32 Picker_GetCursorFighter(const FighterPicker *picker)
{
    const TeamPick &pick = *picker->pick;
    if (picker->flags & FighterPicker::kFormsOpen)
        return picker->reel.ids[pick.form];
    return picker->reel.ids[picker->flags & FighterPicker::kStoredOpen ? pick.customColumn : pick.column];
}

// There is no range check: the pick has to be inside the grid, as Picker_RepairPick leaves it.
const GridCell &Picker_GetCell(const FighterPicker *picker)
{
    return picker->cells[picker->pick->column + kRowLength * picker->pick->row];
}

// A grid may have more cells than there are records with item sets.
bool Picker_LeadsToItems(const FighterPicker *picker)
{
    const i32 id = Picker_GetCell(picker).id, number = picker->pick->column + kRowLength * picker->pick->row;
    // The custom cell leads to items wherever it stands, and the random cell doesn't. Any other
    // cell must have a number below that of the records.
    return id == GridCell::kCustom || (id != GridCell::kRandom && number < SaveData::kCharacterSlots);
}

// The names change with this call too, since they are looked up by the fighter requested here.
void Picker_ShowFace(FighterPicker *picker)
{
    FacePicture_Request(picker->loaders, picker->side, Picker_GetCursorFighter(picker));
}

void Picker_ShowNames(FighterPicker *picker, FlashPlayer *player)
{
    attachLine(picker, player, "mc_name_text_%c", &picker->name);
    attachLine(picker, player, "mc_form_text_%c", &picker->form);
}

void Picker_Prepare(FighterPicker *picker, i32 owner, bool arrows)
{
    // Arrows need a second row to go to, and the forms take the reel over while they are open.
    const bool canScroll = picker->rows > 1 && !(picker->flags & FighterPicker::kFormsOpen);
    Reel_Prepare(&picker->reel, owner, arrows && canScroll);
    CustomPanel_ShowPlates(&picker->panel, picker->side, Picker_LeadsToItems(picker));
    showCostume(picker);
}

void Picker_DimChips(FighterPicker *picker)
{
    constexpr Real kDim = 0.4_r;
    FighterReel *reel = &picker->reel;
    // The first kReelPlaces chips hold the current row and the next ones the previous row, so both
    // are dimmed alike. Chips that aren't refused are set back to 1, or they would keep the
    // dimming of an earlier fighter.
    for (i32 i = 0; i < 2 * kReelPlaces; i++) {
        const i32 id = i < kReelPlaces ? reel->ids[i] : reel->previous[i - kReelPlaces];
        const ClipName chip = Clip_Number("mc_chara_chip_%03d", i);
        Clip_SetColor(&reel->player, chip.text, Clip_Number("mc_chara_%03d", i).text,
                      isRefused(picker, id) ? kDim : 1.0_r);
    }
}
