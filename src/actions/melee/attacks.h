// Attacks out of the table that all fighters share: what those that strike, dash and shoot have in common.
#pragma once

#include "platform/types.h"

struct BtlAtkSetup;
struct BtlChar;

// Of an attack's attr.
enum BtlAtkAttr : u32 {
    kAtkThenDash = 1 << 0, // what may follow a hit
    kAtkThenVanish = 1 << 1,
    kAtkThenRush = 1 << 2,
    kAtkThenQuickRush = 1 << 3,
    kAtkThenFinish = 3 << 8,
    kAtkKeepsCut = 1 << 4,
    kAtkEndsCutOnHit = 1 << 6,
    kAtkSnapsCamera = 1 << 7,
    kAtkIdlesAfterMiss = 1 << 10,
};

void BtlAttack_ShowStart(BtlChar *fighter); // and that he comes out of the air, if he does
void BtlAttack_ShowCut(BtlChar *fighter);
void BtlAttack_EndCutOnHit(BtlChar *fighter);

void BtlAct_DecideAttackFollow(BtlChar *fighter, BtlAtkSetup *attack);
void BtlAct_RequestAttackEnd(BtlChar *fighter, const BtlAtkSetup *attack);
