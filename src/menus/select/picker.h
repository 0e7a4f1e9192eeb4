// How one side picks a fighter on a select screen: on the grid, among his forms or the stored custom characters, then
// an item set and a costume.
//
// The screen owns one for each side and the loaders of its pictures, says in PickerParts where its archive has what the
// picker shows, and goes on where Picker_Input tells that a fighter is taken:
//
//     Picker_Init(&work->picker, sprites, kParts, 0, &work->loaders, &work->pick);
//     ...
//     switch (Picker_Input(&work->picker, &gPad[0])) {
//     case kPickBack:  ...                           // from the grid
//     case kPickTaken: ...          // pick->fighter, costume and items are set
//     }
#pragma once

#include "core/ref.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/custom_panel.h"
#include "menus/select/grids.h"
#include "menus/select/loaders.h"
#include "menus/select/reel.h"
#include "menus/text_box.h"
#include "platform/types.h"

struct FighterPicker;
struct PadState;

enum PickerState : i32 {
    kPickerGrid,
    kPickerForms,
    kPickerPlates,
    kPickerItems,
    kPickerHelp,
    kPickerCostumes,
    kPickerStored,
    kPickerDone, // until the screen calls Picker_Resume or Picker_Restart
};

enum PickerEvent : i32 {
    kPickNothing,
    kPickBack, // on the grid; its sound has played
    kPickTaken,
};

// Entries of the screen's archive.
struct PickerParts {
    ScreenPicture reelPictures[kReelPictures];
    ScreenPicture panelPictures[kCustomPictures];
    u8 reel[2], panel[2]; // animations, by side
    u8 grid, icons, names, forms;
    u8 costumeNames; // 0: the panel shows numbers
};

using FighterRule = bool(const FighterPicker *picker, i32 fighter);

struct FighterPicker {
    static constexpr u32 kFormsOpen = 0x40;
    static constexpr u32 kStoredOpen = 0x80;
    static constexpr u32 kItemsOpen = 0x800;

    i32 side;
    Ref<TeamPick> pick; // that is being made; a team's screen moves this on
    u32 flags;
    i32 state;
    i32 maxPlates;           // 4; 1 where nobody carries items
    i32 helpItem;            // counted from 0
    i32 stepsToItems;        // with the sound of a step, besides the item panel's own
    Ref<FighterRule> fits;   // into the team's cost; asked before his forms open, too. May be null
    Ref<FighterRule> isFree; // not in the team yet. May be null

    i32 cellCount, rows;
    i32 storedCount;
    GridCell cells[GridCell::kRoom];
    GridCell stored[GridCell::kCustomCells];

    FighterReel reel;
    CustomPanel panel;
    Ref<SelectLoaders> loaders;
    Ref<const u8> costumeNames;
    TextBox name, form, costume;
};

// Also repairs the pick. The grid's row is on the reel then; the face isn't loaded yet.
void Picker_Init(FighterPicker *picker, const void *sprites, const PickerParts &parts, i32 side, SelectLoaders *loaders,
                 TeamPick *pick);
void Picker_Term(FighterPicker *picker);
void Picker_Update(FighterPicker *picker); // its animations

PickerEvent Picker_Input(FighterPicker *picker, const PadState *pad);

// A stored pick whose cell can't be chosen any more starts anew, on the side's first open cell.
void Picker_RepairPick(const FighterPicker *picker, TeamPick *pick);

// Back to where the fighter was chosen, or to the grid with everything closed. Both light the chip.
void Picker_Resume(FighterPicker *picker);
void Picker_Restart(FighterPicker *picker);

void Picker_SendChip(FighterPicker *picker, const char *label); // the one under the cursor
void Picker_ShowFace(FighterPicker *picker);                    // of the fighter under the cursor

i32 Picker_GetCursorFighter(const FighterPicker *picker);
const GridCell &Picker_GetCell(const FighterPicker *picker);
bool Picker_LeadsToItems(const FighterPicker *picker); // from the plates with item sets

// To be called before the screen's animation, the reel and the panel are drawn.
void Picker_ShowNames(FighterPicker *picker, FlashPlayer *player);
void Picker_Prepare(FighterPicker *picker, i32 owner, bool arrows);
void Picker_DimChips(FighterPicker *picker); // of fighters whom the rules refuse
