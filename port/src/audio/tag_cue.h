// The cue of tag-team battles that tells where a fighter out of sight is: two short tones, a little to one side.
#pragma once

#include "platform/types.h"

// To the left when the direction is negative, to the right when it is positive. A cue that sounds already starts anew.
void Port_SeTagCue(i32 direction);

// The mixer's part, on its thread: adds the cue to interleaved stereo.
void mixTagCue(float *out, i32 frames);
