// The guides of the ultimate modes, and what they say: scripts of voice lines one after another.
//
// While a script runs, the player's buttons do nothing but skip the line that is spoken.
#pragma once

#include "platform/types.h"

struct FlashPlayer;

constexpr i32 kUbVoices = 34661;

struct UbTalkStep {
    i32 step;
    i32 line; // kNoLine: what was said last stays to be read
    i32 next; // 0 ends the script; its line goes on while the player plays
    i32 guide = 0;
};

struct UbTalk {
    static constexpr i32 kNoLine = -1;

    i32 step;      // to be performed; 0 for none
    i32 performed; // the script waits here for its line's end
    i32 skip;
    i32 line;  // spoken last
    i32 guide; // who spoke it
};

// The steps end with step 0. The lip table may be null. Returns 1 in the frame in which the player skips a line.
i32 UbTalk_Update(UbTalk *talk, const UbTalkStep *steps, const void *lipTable);

// A line outside of scripts.
void UbTalk_Say(UbTalk *talk, i32 line, i32 guide, const void *lipTable);

struct UbGuide {
    i32 blink, mouth;
};
void UbGuide_Init(UbGuide *guide);

// The number counts from 0.
void UbGuide_Animate(FlashPlayer *player, UbGuide *guide, i32 number, bool speaks);
