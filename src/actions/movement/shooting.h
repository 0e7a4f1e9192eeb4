// What fighters who shoot ki blasts have in common. A blast itself leaves when the motion says so; where it flies then
// is what the fighter aims at in that frame.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

constexpr i32 kChest = 17; // a node of the body

i32 BtlAct_PlaySubAnim(BtlChar *fighter, i32 motion); // on the sub layer; returns the node

void BtlShoot_AimLevel(BtlChar *fighter, i32 node); // at most 36 degrees up or down, from a node to the target's
void BtlShoot_AimDown(BtlChar *fighter);
void BtlShoot_Stand(BtlChar *fighter); // he faces his target

void BtlShoot_Pay(BtlChar *fighter, i32 kind);
void BtlShoot_CountShots(BtlChar *fighter, i32 shots);
void BtlShoot_CountMotionsShots(BtlChar *fighter); // those of the motion that has just begun

// One who shoots only with one hand.
bool BtlShoot_HasOneHand(const BtlChar *fighter);

// A charged blast has three motions, one after the other. Holding the second one makes the blast stronger.
enum BtlChargeMotion : i32 { kChargeStarts, kChargeHolds, kChargeFires };
void BtlShoot_BeginCharge(BtlChar *fighter, i32 firstMotion);
void BtlShoot_PlayCharge(BtlChar *fighter, i32 firstMotion, i32 next); // the action follows at the end
void BtlShoot_DecideCharge(BtlChar *fighter, i32 firstMotion);
