// The stored characters: who they are, what they carry, and their passwords.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/select/loaders.h"
#include "menus/text_box.h"
#include "modes/data_center/data_center.h"
#include "modes/data_center/slots.h"
#include "modes/data_center/status.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum DcListState : i32 {
    kListSlots = 0,
    kListDetails = 1,
    kListItems = 2,
    kListItemHelp = 3,
    kListPassword = 4,
    kListDelete = 5,
    kListDeleted = 6, // until the guide has said so
};

struct DcListWork {
    static constexpr u32 kEntered = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr u32 kLeaving = 0x10;

    static constexpr i32 kItems = 8; // the last one steers a computer fighter

    Ref<u8> sprites;
    FlashPlayer player, itemPage;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[38];
    Ref<TexRecord> itemTextures[17];
    SelectLoaders loaders;
    MenuGuide guide;
    TextBox name, form;         // of the details
    TextBox itemName, itemForm; // above the items
    TextBox itemNames[kItems];
    Ref<const ItemTblEntry> itemTable;
    i32 state;
    i32 answeredState; // follows when the question has closed
    i32 plate;         // of the details: 0 items, 1 password, 2 deleting
    i32 item;
    DcSlots slots;
    StoredCharacter stored; // the one that was opened last
    DcStatus status;
    u32 flags;
    Real sky;
};
extern Ref<const DcListWork> gDcList; // while the screen runs

i32 DcList_Run(i32 member); // always 0
void DcList_Init(DcListWork *list, i32 member);
void DcList_Term(DcListWork *list);
void DcList_Update(DcListWork *list);
void DcList_Draw(DcListWork *list);
void DcList_Input(DcListWork *list);

void DcList_SendPlate(DcListWork *list, const char *label);
void DcList_SendItem(DcListWork *list, const char *label);

// Whether the items page skips the place.
bool DcList_IsSkipped(const DcListWork *list, i32 item);
