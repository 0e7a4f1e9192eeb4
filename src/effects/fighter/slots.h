// The effects of which a fighter has only one that can be stopped: the last one.
#pragma once

#include "platform/types.h"

struct BtlTask;

enum EftCharSlot : i32 { kSlotCharge, kSlotRushBurst, kSlotCharacter, kSlotAbsorb, kSlotStun, kCharSlots };

BtlTask *EftCharSlot_Get(EftCharSlot slot, i32 fighter); // null for none
void EftCharSlot_Set(EftCharSlot slot, i32 fighter, BtlTask *effect);
void EftCharSlot_Clear(EftCharSlot slot, i32 fighter, const BtlTask *effect); // unless a newer one is there

// Sets a flag of the effect's record (EftSetEffect), if it still runs.
void EftCharSlot_Tell(EftCharSlot slot, i32 fighter, u32 flag);
