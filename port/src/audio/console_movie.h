// The console's movie library, as the game calls it. Here it reads the movie file itself (gPortMoviePath), so it takes
// nothing of what the game feeds it.
#pragma once

#include "platform/types.h"

// The library's own record; the game only keeps it.
struct MpegWork {
    u8 library[72];
};

inline void sceMpegInit() {}
i32 sceMpegCreate(MpegWork *);
i32 sceMpegDelete(MpegWork *);
i32 sceMpegReset(MpegWork *);

// Returns how many bytes it took.
inline i32 sceMpegDemuxPss(MpegWork *, const void *, i32)
{
    return 0;
}

// 1 also when the movie isn't to be shown.
i32 sceMpegIsEnd(MpegWork *);

// Writes the next picture as macroblocks of 16 x 16 RGBA pixels, column by column. Returns -1 at the end.
i32 sceMpegGetPicture(MpegWork *, void *buffer, i32 blocks);
