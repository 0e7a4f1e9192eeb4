// A text that rises over the screen while it is read out: what a chapter is about, and how a saga ends.
#pragma once

#include "core/real.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

enum NarrationStep : i32 {
    kNarrationWaits = 0, // for the animation's signal
    kNarrationPauses,
    kNarrationSpeaks,
    kNarrationOver,
};

struct Narration {
    static constexpr i32 kShownLines = 3, kDelays = 6;

    // As the saga's file has it.
    struct Text {
        i32 lines, firstLine;
        i32 delays[kDelays]; // in frames, before each of the first lines is read
    };

    Text text;
    TextBox boxes[kShownLines];
    Real scroll, scrollEnd;
    i32 isScrolling;
    NarrationStep step;
    i32 line, timer;
};

void Narration_Init(Narration *narration, const TextTable *texts);

// `chapter` counts from 0; the text behind the last one's tells how the saga ends. `room` is how far the last line
// rises beyond the first one's place.
void Narration_Begin(Narration *narration, const u8 *sagaData, i32 chapter, i32 room);

// Once a frame each. Speaking begins with the animation's signal and is over with the last line.
void Narration_Scroll(Narration *narration, Real speed);
NarrationStep Narration_Speak(Narration *narration, const FlashPlayer *player);
void Narration_Draw(Narration *narration, FlashPlayer *player);
