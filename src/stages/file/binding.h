// Makes a stage's file ready where it was loaded: turns its offsets into addresses and its heights upside down.
//
// Players add stages of their own, so a list that leaves the file's memory ends the program.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "stages/file/record.h"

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

void BtlStage_Relocate(void *base); // the record of gBtlStage

// The file's other members, once after it was loaded.
void BtlStage_BindFile(BtlStageRecord *stage);
void BtlStage_BindData(BtlStageRecord *stage, StgInfo *info);
