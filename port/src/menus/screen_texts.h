// The texts of the port's own screens. The code has them in English; players read them in the language of the game's
// data, or as a catalogue of their own says. Texts that come back live until the process ends, but for the caller's
// own.
#pragma once

#include "platform/types.h"

// What the player reads: for all that is shown or filled in.
const char *PortText_Line(const char *english);

// The same from the texts that are built in, without the catalogues.
const char *PortOnline_Text(const char *english);

// While raised, this thread gets texts back as they are: names, codes, figures. Nonzero raises, zero lowers; returns
// how often it is raised.
i32 PortOnline_Raw(i32 raise);
