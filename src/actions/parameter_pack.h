// The pack with a fighter's parameters: entry 2 of his character file.
#pragma once

#include "actions/attack_records.h"
#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "actions/skills.h"
#include "actions/super/records.h"

struct BtlParamPack {
    BtlParamBlock parameters;
    BtlAtkRecord attacks[BtlAtkRecord::kCount];
    u8 unused8080[688];
    BtlKiBlastRecord kiBlasts[BtlKiBlastRecord::kCount];
    u8 unused9444[28];
    BtlMoveParams moves;
    u8 talks[260][4]; // by the opponent's character
    BtlSuperBlock techniques;
    u8 unused11308[36];
    BtlSkillBlock skills;
    u8 computer[512]; // how the computer plays him
    u8 cuts[176];
};
static_assert(sizeof(BtlParamPack) == 12288);

// For a fighter whose file has none: he stands there and can be beaten. Says so, once for each character.
const BtlParamPack *BtlParam_GetEmptyPack(i32 character);
