// MPEG-2 video from program streams, as far as the game's movies use it: pictures that stand for themselves. Pictures
// that build on others repeat the last one that does not.
#pragma once

#include "platform/types.h"

class Mpeg2Stream;

Mpeg2Stream *Mpeg2_Open(const char *path); // null when the file can't be read
void Mpeg2_Close(Mpeg2Stream *stream);

// Of the last picture; 0 before the first.
i32 Mpeg2_Width(const Mpeg2Stream *stream);
i32 Mpeg2_Height(const Mpeg2Stream *stream);

// Decodes the next picture into width x height pixels of R, G, B and this alpha. Returns 0 at the end of the stream and
// for a picture of another size, which leaves rgba as it was.
i32 Mpeg2_Next(Mpeg2Stream *stream, u8 *rgba, i32 width, i32 height, u8 alpha);
