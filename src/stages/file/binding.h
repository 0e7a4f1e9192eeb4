// Makes a stage's file ready where it was loaded: turns its offsets into addresses and its heights upside down.
//
// Players add stages of their own, so a list that leaves the file's memory ends the program.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "stages/file/record.h"
#include "sys/files/file.h"

// A table of further data.
struct StgOfsTable {
    u32 unused[2];
    i32 count;
    i32 isBound;
    Ref<u8> entries[]; // in the file, bytes from the table's start
};

// Where steam, smoke and geysers rise.
struct StgFxRes {
    static constexpr i32 kKinds = 3;

    struct Place {
        Vec3 position;
        u32 rest[9];
    };
    struct List {
        i32 count;
        Ref<Place> places;
    };

    char magic[4]; // "MEF0"
    u32 unused;
    List lists[kKinds];
};
static_assert(sizeof(StgFxRes::Place) == 48);

extern Ref<StgFxRes> gBtlStageFxRes;

// Null when the loaded stage has no such member.
u8 *StgFile_GetMember(i32 member);

// How much of the file's memory is left from an address on.
inline u32 StgFile_GetRoom(const void *data)
{
    return File_GetRoom(data);
}

void BtlStage_Relocate(void *base); // the record of gBtlStage, once after it was loaded

// The file's other members. They are bound when the record doesn't know its info yet.
void BtlStage_BindFile(BtlStageRecord *stage);
void BtlStage_BindData(BtlStageRecord *stage, StgInfo *info);

void StgOfsTable_Relocate(StgOfsTable *table);
u8 *StgOfsTable_Get(const StgOfsTable *table, i32 index); // null outside
i32 StgOfsTable_GetCount(const StgOfsTable *table);
