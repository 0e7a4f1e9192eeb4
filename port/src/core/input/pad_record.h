// PadRecord: what the game gets when it reads a controller. Recordings and online peers exchange these bytes.
#pragma once

#include "platform/types.h"

enum PadButton : u16 {
    kPadSelect = 0x0001,
    kPadL3 = 0x0002,
    kPadR3 = 0x0004,
    kPadStart = 0x0008,
    kPadUp = 0x0010,
    kPadRight = 0x0020,
    kPadDown = 0x0040,
    kPadLeft = 0x0080,
    kPadL2 = 0x0100,
    kPadR2 = 0x0200,
    kPadL1 = 0x0400,
    kPadR1 = 0x0800,
    kPadTriangle = 0x1000,
    kPadCircle = 0x2000,
    kPadCross = 0x4000,
    kPadSquare = 0x8000,
};

// Sticks run from 0 (left, up) over 0x80 to 255.
struct PadRecord {
    u16 buttons; // a clear bit is a pressed button
    u8 rightX, rightY;
    u8 leftX, leftY;
    u8 pressures[10]; // always 0
    u8 emote;         // 1 to 27, 0 none
    u8 tagTarget;     // 0x80 targeting, | 1 up, 2 down, 3 left, 4 right; 0x10 by stick, 0x20 by D-pad
};
static_assert(sizeof(PadRecord) == 18);

constexpr PadRecord kNeutralPad = {0xFFFF, 0x80, 0x80, 0x80, 0x80, {}, 0, 0};
