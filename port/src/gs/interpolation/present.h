// Shows a picture, and finds out how many of them this machine manages.
#pragma once

#include "platform/types.h"

// Pictures in a tick of two vertical blanks: what the player wants, and what the machine can show.
i32 Interp_WantedPictures();
i32 Interp_PossiblePictures();

constexpr i32 kInterpUnlimited = 4; // the level

// The kind of picture in the log (KLW_PRESENT_LOG).
enum InterpPicture : char {
    kPictureAlone = 'S', // the only one of its tick
    kPictureBetween = 'B',
    kPictureReal = 'R', // the last one of its tick
    kPictureAgain = 'D',
};
void Interp_Present(InterpPicture kind);

// What the duration of a picture says about the machine.
void interp_cost(u64 ns);
