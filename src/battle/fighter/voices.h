// What fighters say and shout. A voice slot has some variants and rests for a while after each.
#pragma once

#include "platform/types.h"

struct BtlChar;
struct BtlVoiceRow;

const BtlVoiceRow *BtlChar_GetVoiceEntry(i32 slot); // null without a table
void BtlChar_PlayVoice(BtlChar *fighter, i32 slot);
void BtlChar_PlayVoiceSingle(BtlChar *fighter, i32 slot); // ends the sound of a slot without variants
void BtlChar_StopVoiceOnFlag(BtlChar *fighter);
void BtlChar_TickVoiceTimers(BtlChar *fighter);
