// The lag log (KLW_LAG_LOG): when each step between a button press and its picture happens.
#pragma once

#include "platform/types.h"

// W and V: start and end of the vertical blank; L and R: around the pad read; E, S, G: events, submission and end of a
// frame on the graphics card.
void Port_LagMark(char mark);
void Port_LagNote(char mark, u64 value);
