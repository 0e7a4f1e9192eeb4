// The gauges of a fighter's active team member.
#pragma once

#include "sys/types.h"

struct BtlChar;

struct BtlGauge {
    i32 health, maxHealth;
    i32 unused1;
    i32 ki, maxKi;
    i32 blast, maxBlast;
    i32 maxPower;
    i32 variant;
    i32 danger, dangerShown;
    i32 unused2;
    i32 commonTables;
    i32 fused;
    i32 lostBeamClash;
};
static_assert(sizeof(BtlGauge) == 60);

i32 BtlMember_GetChara(const BtlChar *fighter);
BtlGauge *BtlMember_GetActiveGauge(BtlChar *fighter);

// Returns the health that was really lost.
i32 BtlMember_Damage(BtlChar *fighter, i32 amount, u32 flags);
