// Short melodies in place of recordings.
#pragma once

#include "platform/types.h"

#include <vector>

using Samples = std::vector<i16>;

struct Note {
    float frequency;
    float start; // in seconds, as all times
    float length;
    float volume = 1;
};

// A soft bell: each note fades out over its length. The volume is that of the loudest moment.
Samples playNotes(const std::vector<Note> &notes, i32 rate, float volume = 0.7f);

// The same note all the time, in whole periods so that it can be repeated.
Samples playSine(float frequency, float seconds, i32 rate, float volume = 0.7f);
