// Aids for clashes: flicking the stick or pressing Square in place of turning the stick.
#pragma once

#include "platform/types.h"

i32 Port_ClashStick();
void Port_ClashStickSet(i32 on);

i32 Port_ClashSquare();
void Port_ClashSquareSet(i32 on);

// How much each press of Square counts: 4, 6, 7, 8 or 9.
i32 Port_ClashSquareX();
void Port_ClashSquareXSet(i32 speed);

// fromInput: a point that the player scored; else the end of the clash.
void Port_ClashLog(i32 player, const char *what, i32 fromInput, i32 total, i32 frame);
