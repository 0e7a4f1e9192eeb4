// The list of the stored characters. Three show at a time, and a fourth plate scrolls out of sight.
//
// The password screen has it, too, for choosing where a new character goes.
#pragma once

#include "menus/clips.h"
#include "menus/text_box.h"
#include "modes/save/save_data.h"
#include "platform/types.h"

struct FlashPlayer;

constexpr i32 kSlotPlates = 4;

struct DcSlots {
    i32 top, row;
    i32 leaving; // the slot on the fourth plate; -1 for none
    i32 characters[SaveData::kStoredCharacters];
    ClipWindow window; // of the list on the screen
    TextBox names[kSlotPlates], forms[kSlotPlates];
};

void DcSlots_Init(DcSlots *slots, const TextTable *names, const TextTable *forms, i32 bottom);

// Reads the save again.
void DcSlots_Load(DcSlots *slots);

// What the save holds there, without characters and items that don't exist.
StoredCharacter DcSlots_GetStored(i32 slot);

i32 DcSlots_GetCursor(const DcSlots *slots);
i32 DcSlots_GetCharacter(const DcSlots *slots); // under the cursor; StoredCharacter::kEmpty for none
void DcSlots_SendPlate(const DcSlots *slots, FlashPlayer *player, const char *label);

// These return whether the player has moved: by a slot, and by three.
bool DcSlots_Move(DcSlots *slots, FlashPlayer *player);
bool DcSlots_TurnPage(DcSlots *slots, FlashPlayer *player);

void DcSlots_Draw(DcSlots *slots, FlashPlayer *player);
