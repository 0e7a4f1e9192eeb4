// The fighters of a battle, from its start to its end: what puts each one back when something was loaded or begins
// anew.
#pragma once

#include "battle/fighter/record.h"

void BtlChar_AllocAll(i32 count);
void BtlChar_FreeAll();

// Fighters are as at the battle's start. Returns how many there are.
i32 BtlChar_ResetAll();
void BtlChar_Reset(BtlChar *fighter);

// Takes over his side's battle object.
void BtlChar_BindObject(BtlChar *fighter);
void BtlChar_ResetObjWork(BtlChar *fighter);  // hair and cloth
void BtlChar_ShowCondition(BtlChar *fighter); // the alternate look, and what blows have left of it

// A change of form or member, a fusion: his new model has been loaded.
void BtlChars_OnModelLoaded(i32 actor);
void BtlChar_OnModelLoaded(BtlChar *fighter);

i32 BtlChars_OnStageLoaded(); // returns how many fighters there are
void BtlChar_OnStageLoaded(BtlChar *fighter);

void BtlChar_ResetRound(BtlChar *fighter);
