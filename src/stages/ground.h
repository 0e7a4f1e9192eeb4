// What a stage does to a fighter's body each frame.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlGround;
struct BtlObj;
struct ColBox;
struct Vec4;

// Pushes him out of its walls. `useBody`: as large as his body's parts; `grows`: his sphere regains its size.
void StgCol_UpdateFighter(BtlObj *object, i32 useBody, i32 grows);
void StgGround_UpdateFighter(BtlObj *object); // what lies below him

// The highest ground below a box and deeper than a limit, where `out` is. Returns whether anything is there.
i32 StgGround_Probe(i32 hint, const ColBox *box, BtlGround *out, Real limit);

// Breaks an object that he has run into, if he is one who does that now.
void StgCol_FighterBreakObj(BtlObj *fighter, i32 object, const Vec4 *motion);
