// The pictures that gauges, timer and team panel share.
#pragma once

#include "platform/types.h"

enum HudPicture : i32 {
    kHudDigits, // cells of 32, four a row; the next two have their colours for the last seconds
    kHudTimerFrame = 3,
    kHudCountLabel,
    kHudTimerMark,
    kHudPanel, // around a fighter's gauges
    kHudPanelShape,
    kHudBars,
    kHudBlastDigits = 14,
    kHudSmallFrames,
    kHudFlames,
    kHudLamps,
    kHudBlastGlow,
    kHudStatIcons, // four
    kHudCard = 23,
    kHudCardBars,
    kHudPictures,
};

// The bars' colours, as the distance from their picture to the one with the palette.
enum HudBarColour : i32 {
    kBarOwn,   // covers, and the shade over the bar below
    kBarThird, // also the fourth, and ki
    kBarTrail,
    kBarFirst,
    kBarSecond,
    kBarFifth, // and all above, and max power
};
