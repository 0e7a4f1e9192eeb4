// Fades of the whole picture from and to a colour, in three independent slots.
#pragma once

#include "core/math/types.h"
#include "core/real.h"
#include "platform/types.h"
#include "sys/ramp.h"

enum FadePlace : i32 {
    kFadePicture, // opens and closes what the game shows
    kFadeScene,   // a story's second one, over that
    kFadeStage,   // under the battle's later layers
};

enum FadeDirection : i32 { kFadeToColour, kFadeToPicture };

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

void Fade_Start(i32 slot, i32 direction, Real seconds);
void Fade_GoOn(i32 slot, i32 direction, Real seconds); // from the colour that the picture has now

// 1 for an idle slot too.
i32 Fade_IsDone(i32 slot);

void Fade_UpdateAll();
void Fade_DrawScreen();
void Fade_DrawSlot2();
void FadeSlot_Update(FadeSlot *slot);
void Fade_DrawRect(const FadeSlot *slot);
