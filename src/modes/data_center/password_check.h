// Which characters the game allows that a password describes, and what one of the game before becomes.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct CharPassRecord;
struct OldPassRecord;

// Tables of the disc. Old items are counted from 1, old characters from 0.
struct PassChkTables {
    struct OldCharacter {
        u16 itemClasses;
        u16 exists;
    };
    struct OldItem {
        u8 flags;
        u8 itemClass;
    };

    Ref<const u8> oldItemStats; // four bytes for each of 265
    Ref<const i32> oldCharMap;
    Ref<const i32> presetSets; // of seven items, counted from 0: three in each of six classes
    Ref<const OldCharacter> oldCharRules;
    Ref<const OldItem> oldItemRules;
};
extern Ref<PassChkTables> gPassChk;

void PassChk_Init(const void *resource);
void PassChk_Term();

// An item for the highest level sets the record's level to it.
i32 PassChk_IsValid(CharPassRecord *record);
i32 PassChk_IsOldValid(const OldPassRecord *record);
CharPassRecord *PassChk_ConvertOld(CharPassRecord *out, const OldPassRecord *in);
