// Programs of our own for the second vector unit, as large as the game's, with the same data in the same places. So the
// renderer takes them for these and draws the same by itself.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeVu1Prog0();                 // models: a lit picture, and a second layer by the light
Bytes writeVu1Prog1();                 // glow: the same, with a layer that mirrors
Bytes writeVu1Prog2(u32 instructions); // shadows, in one colour
Bytes writeVu1Prog4();                 // the stage
Bytes writeVu1Prog6();                 // ground, with the shadow's picture on it
Bytes writeVu1Prog7();                 // debris
Bytes writeVu1Prog8();                 // animated parts of the stage
