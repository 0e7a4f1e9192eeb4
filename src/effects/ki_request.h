// A ki blast, ki object, bomb or disc that a fighter fires.
#pragma once

#include "core/math/types.h"

struct EftKiReq {
    Vec4 direction; // of length 1
    i16 fighter;    // who fired it
    i16 owner;      // whose it is now: blasts can be turned back
    i16 node;       // of the body, from which it starts
    i16 zone;       // of the stage
    u16 record;     // BtlKiBlastKind
    u8 type;
    u8 hitKind;
    i16 frames; // life
    i16 turner; // who turns it back, if anybody does
    Real speed;
    Real turnRate; // radians a frame
    Real size, secondSize;
    i32 strength; // 0 to 3
    i32 word52;   // 1
    i32 hits;     // 1
    i32 homes;
    u8 volley; // how many the motion fires: they share the damage
    u8 unused65;
    u8 unused66[14];
};
static_assert(sizeof(EftKiReq) == 80);
