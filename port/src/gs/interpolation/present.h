// Shows a picture, and finds out how many of them this machine manages.
#pragma once

#include "platform/types.h"

// Pictures in a tick of two vertical blanks: what the player wants, and what the machine can show.
i32 interp_wanted_pictures();
i32 interp_possible_pictures();

constexpr i32 kInterpUnlimited = 4; // the level

// The kind of picture in the log (KLW_PRESENT_LOG).
enum InterpPicture : char {
    kPictureAlone = 'S', // the only one of its tick
    kPictureBetween = 'B',
    kPictureReal = 'R', // the last one of its tick
    kPictureAgain = 'D',
};
void interp_present(InterpPicture kind);

// What the duration of a picture says about the machine.
void interp_cost(u64 ns);
