// Fades of the whole picture from and to a colour, in three independent slots.
//
// Slots 0 and 1 lie over everything, slot 2 under the battle's later layers.
#pragma once

#include "core/math/types.h"
#include "core/real.h"
#include "platform/types.h"
#include "sys/ramp.h"

struct FadeSlot {
    static constexpr i32 kEnded = 4;

    Vec4 color;
    Vec4 from;
    Vec4 to;
    Vec4 delta;
    Ramp ramp;
    i32 state; // 0 idle, else 1 plus the direction
};

extern FadeSlot gFade[3];
extern Vec4 gFadeColors[6]; // the first and second colour of each slot

void Fade_Init();
void Fade_ResetAll();
void Fade_Reset(i32 slot);

// Direction 0 runs from the slot's first colour to its second, direction 1 back.
void Fade_Start(i32 slot, i32 direction, Real seconds);
void Fade_GoOn(i32 slot, i32 direction, Real seconds); // from the colour that the picture has now

// 1 for an idle slot too.
i32 Fade_IsDone(i32 slot);

void Fade_UpdateAll();
void Fade_DrawScreen();
void Fade_DrawSlot2();
void FadeSlot_Update(FadeSlot *slot);
void Fade_DrawRect(const FadeSlot *slot);
