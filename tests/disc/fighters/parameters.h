// The sample fighters' parameters: one fighter who can do everything, in small variations.
#pragma once

#include "actions/parameter_pack.h"

BtlParamPack makeFighterParameters(i32 character);

// Records of the attacks that all fighters share (battle_tables.cpp).
constexpr u8 kSharedAttack = 108, kLaunchingAttack = 109, kEvasionAttacks = 117; // four

// Techniques of single fighters that aren't like those of all the others.
struct SpecialShot {
    enum Kind : i8 { kVolley = 1, kSweep = 3, kCage, kDiscs, kOnBody = 7, kRush = 9 };

    i32 character;
    i32 technique; // 0 to 2
    Kind kind;
    i8 balls;
};
const SpecialShot *findSpecialShot(i32 character, i32 technique); // null for the usual one

bool throwsBombs(i32 character); // instead of charged ki blasts
