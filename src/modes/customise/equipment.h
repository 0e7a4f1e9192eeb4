// The equipment screen: what a fighter carries in each of his three item sets, his password, and levels for money.
//
// All changes go straight into the save.
#pragma once

#include "core/ref.h"
#include "menus/select/grids.h"
#include "menus/select/loaders.h"
#include "menus/select/reel.h"
#include "menus/text_box.h"
#include "modes/customise/item_list.h"
#include "modes/data_center/status.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct CharacterRecord;
struct ItemSet;
struct TexRecord;
struct TexSet;

enum EvoZState : i32 {
    kEvoZGrid = 0,
    kEvoZMenu = 1,
    kEvoZSet = 3, // the places of an item set
    kEvoZPassword = 4,
    kEvoZPurchase = 5,
    kEvoZTransfer = 6,
    kEvoZLevelUp = 7, // the money may still be running
    kEvoZHelp = 9,
    kEvoZItems = 10, // the items to choose from
};

enum EvoZPlate : i32 {
    kPlateSet,
    kPlatePassword,
    kPlateExperience,
    kEvoZPlates,
};

enum EvoZCommand : i32 {
    kCommandEquip,
    kCommandHelp,
    kCommandRemove,
    kCommandRemoveAll,
    kEvoZCommands,
};

enum EvoZQuestion : i32 {
    kAskToBuy = 0,
    kAskToRemoveAll = 1,
};

enum EvoZDialogState : i32 {
    kDialogNone,
    kDialogAsks,
    kDialogCloses,
};

struct EvoZWork {
    static constexpr u32 kChipLit = 0x04;
    static constexpr u32 kHelpFromSet = 0x08;
    static constexpr u32 kTransferRuns = 0x20;
    static constexpr u32 kSwitching = 0x80; // from the set to the items, or back
    static constexpr u32 kReelHidden = 0x100;

    static constexpr i32 kSlots = 8, kAiSlot = 7;
    static constexpr i32 kSets = 3;
    static constexpr i32 kPortrait = 42;

    Ref<u8> sprites;
    Ref<u8> backgroundFile;
    Ref<const TexSet> background;
    FlashPlayer player, listPlayer;
    Ref<TexRecord> textures[43];
    Ref<TexRecord> listTextures[26];
    FighterReel reel;
    SelectLoaders loaders;

    u32 flags;
    i32 state;
    i32 plate;
    i32 set;
    i32 slot;
    i32 command;
    i32 showsItems; // in place of the set
    i32 helpItem;   // counted from 0
    i32 itemTab;    // for the regular slots

    i32 column, row;
    i32 cellCount, rows;
    GridCell cells[GridCell::kRoom];
    i32 character;

    i32 used;   // of the level, by the current set
    i32 usable; // so many slots from the first
    DcStatus status;

    i32 digit; // that up and down change: 0 the units
    i32 amount;
    i32 transferTick;

    i32 dialogState;
    i32 question;
    i32 answer;
    i32 answerDelay;

    ItemList items;
    TextBox name, form;
    TextBox slotItem; // above the items
    TextBox slotNames[kSlots];
};
extern Ref<EvoZWork> gEvoZ;

i32 EvoZ_Run(i32 member); // always 0
void EvoZ_Init(i32 member);
void EvoZ_Term();
void EvoZ_Update(EvoZWork *work);
void EvoZ_Draw(EvoZWork *work);
void EvoZ_Input(EvoZWork *work);

void EvoZ_Ask(EvoZWork *work, EvoZQuestion question);
void EvoZ_UpdateDialog(EvoZWork *work);

// Of the character under the cursor.
CharacterRecord *EvoZ_GetRecord(const EvoZWork *work);
ItemSet *EvoZ_GetSet(const EvoZWork *work);
i32 EvoZ_GetLevel(const EvoZWork *work);

// To be called after each change of character, set, items or level. Items that the level doesn't bear are dropped.
void EvoZ_RefreshStatus(EvoZWork *work);
i32 EvoZ_CanEquip(const EvoZWork *work, i32 item); // counted from 0, into the selected slot
void EvoZ_RemoveItem(EvoZWork *work);
void EvoZ_RemoveAll(EvoZWork *work);
void EvoZ_ToggleList(EvoZWork *work);

enum EvoZClip : i32 {
    kClipChip,
    kClipPlate,
    kClipSelector,
    kClipSlot,
    kClipDigit,
};
void EvoZ_ClipGoto(EvoZWork *work, EvoZClip clip, const char *label); // the one under its cursor
