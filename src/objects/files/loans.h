// What fighters borrow from others, and what the balance of the game changes in their parameters.
#pragma once

#include "platform/types.h"

struct BtlObjFiles;
struct BtlParamPack;

struct MoveLoans {
    i32 character;
    // Whom he borrows from, counted from 1; 0 for nobody.
    i32 skill;     // his first one
    i32 technique; // the one with the number below
    i32 combo;
    i32 throwing;
    i32 techniqueNumber;

    i32 finish;         // of his rush: 1 takes the other finish away, what is higher stands for itself - 2
    i32 rushOptions[4]; // from 1; 0 keeps his own

    bool changesRush() const { return rushOptions[0] || rushOptions[1] || rushOptions[2] || rushOptions[3]; }
};

const MoveLoans *MoveLoans_Get(i32 character);

// The character's own parameters, or a copy with the changes, which is made once for the battle.
BtlParamPack *MoveLoans_GetParameters(i32 character);
void MoveLoans_FreeParameters();

// Puts the borrowed motions, effects and cameras among his own.
void MoveLoans_Bind(BtlObjFiles *files, i32 character);
