// The disc files that battle objects are made from. Each object has a slot with its own.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct BtlResFile {
    static constexpr i32 kNone = -1;
    static constexpr i32 kKeep = -99; // leaves a file as it is

    Ref<u8> data; // null for none
    i32 size;     // in whole sectors
    i32 id;
    Ref<u8> buffer; // of a file that is exchanged with others; it stays here
};

struct BtlResFiles {
    BtlResFile model, motion, extra;
};
static_assert(sizeof(BtlResFiles) == 48);

struct BtlResSlot : BtlResFiles {
    static constexpr u32 kTaken = 1, kQueued = 2;

    u32 use;
    i32 key;
};

struct BtlResWork {
    static constexpr i32 kSlots = 12;

    BtlResSlot slots[kSlots];
    BtlResSlot fixed[2]; // the first two fighters', which change their form
    BtlResFile staging[3];
    Ref<BtlResFile> pendingSource; // gets the model that is reloaded
    i32 pendingKey;                // -1 for none
    u32 hasFixed;
};

void BtlRes_Init(i32 withFixed);
void BtlRes_Term();

// These queue loads; File_UpdateRequests carries them out. They return the slot's key, or -1 when none is free.
i32 BtlObj_RequestCharaModel(i32 side, i32 character, i32 costume, i32 alternateForm);
i32 BtlRes_Request(i32 fixed, i32 model, i32 motion, i32 extra);

// Null when no slot has the key.
BtlResSlot *BtlRes_GetSlot(i32 key);
void BtlRes_Free(i32 key);

// Loads a fighter's new files while his old ones are in use. Once all is loaded, a commit exchanges them; the fighter's
// object is then made anew.
void BtlRes_Reload(i32 key, i32 model, i32 motion, i32 extra);
i32 BtlRes_CommitReload();
void BtlRes_DropReload(); // of a model alone: the other files are loaded over the old ones

// A model for a caller's own record. `fresh` clears the record first, else the model goes into the buffer that is
// there.
void BtlRes_LoadSingle(i32 fresh, BtlResFiles *files, i32 model);
void BtlRes_FreeSingle(BtlResFiles *files);
