// What fast flights have in common: those at the target, those that the stick steers, and those up and down.
#pragma once

#include "actions/movement/moves.h"

// Their motions.
enum BtlDashMotion : i32 {
    kDashTurns = 21, // into another dash, or out of this one
    kDashStarts = 24,
    kDashFlies = 25,
    kDashEnds = 26,
    kDashStartsLow = 45,
};

void BtlDash_ShowStart(BtlChar *fighter);
void BtlDash_TakeOff(BtlChar *fighter); // the camera hurries, and dust rises
void BtlDash_Shake(BtlChar *fighter);   // his pad
void BtlDash_Ram(BtlChar *fighter);     // in this frame he breaks walls and knocks ki blasts away

bool BtlDash_SpendKi(BtlChar *fighter, i32 cost); // a frame's; true when he can't go on

// The word of a dash's own work that counts the frames in which he was slower than a speed. True when there were more.
constexpr i32 kSlowFrames = 2;
bool BtlDash_IsStalled(BtlChar *fighter, Real speed, i32 frames);

void BtlDash_PlayEnd(BtlChar *fighter);        // the motion; then he stands
void BtlDash_End(BtlChar *fighter);            // at half his speed
void BtlDash_StopAtOpponent(BtlChar *fighter); // if the target's body is in his way
