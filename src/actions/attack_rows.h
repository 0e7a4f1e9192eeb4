// The attacks that all fighters share: a row in the common battle pack for each of the actions 112 to 173.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlAtkRow {
    static constexpr i32 kCount = 62;
    static constexpr u8 kAlwaysKnown = 0x80; // in skillSel

    u8 approachSpeed;  // km/h
    u8 leadIn;         // the action before it, 0 to 9
    u8 inputPredicate; // 1 is kAskPressStrike; 0 for none
    u8 atkRecord;
    i8 motionCount;
    u8 counterKind; // 0 for a plain attack
    u16 motion;
    Real cancelAt;                // progress
    i8 stepTenths;                // 0 or less: 10
    i8 firstFollow, secondFollow; // attacks counted from 0; negative for none
    i8 firstPoweredFollow, secondPoweredFollow;
    i8 firstCut, secondCut; // of the camera; negative for none
    u8 skillSel;            // the bit of the parameters' feats and poweredFeats that he needs
    u16 attr;
    u8 unused22[2];
};
static_assert(sizeof(BtlAtkRow) == 24);
