// Grabs and throws. Thrower and victim play motions that belong together, and the victim follows the thrower's hand.
#pragma once

#include "actions/units.h"
#include "battle/fighter/movement.h"

struct BtlChar;

void BtlActThrow_SetupDamage(BtlChar *fighter, i32 extraHit); // what the victim will lose, and when
void BtlActThrow_TurnByRootYaw(BtlChar *fighter);             // as the motion begins
void BtlActThrow_SetReleaseHeading(BtlChar *fighter);         // in which the victim leaves

// Of both.
void BtlActThrow_Play(BtlChar *fighter, i32 motion); // blends, unless the grab was quick
void BtlActThrow_Protect(BtlChar *fighter);
void BtlActThrow_Suffer(BtlChar *fighter); // a victim's frame
