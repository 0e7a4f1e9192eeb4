/*
 * Plays one movie file behind the calls of the console's library. The state is shared by all
 * calls, whichever MpegWork they pass: the first question for the end or for a picture opens the
 * movie, each picture is decoded into sFrame and then cut into blocks, and create, delete and
 * reset all close it, so that the next question starts it from the beginning.
 */
#include "audio/console_movie.h"

#include "audio/mpeg2.h"
#include "core/environment.h"
#include "core/files/host_files.h"
#include "gs/thread/render_thread.h"
#include "net/session.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr i32 kWidth = 512;
constexpr i32 kHeight = 448;
constexpr i32 kPixelSize = 4;
constexpr u8 kOpaque = 0x80;
constexpr i32 kBlock = 16;

bool sStarted;
bool sEnd;
Mpeg2Stream *sMovie;
u8 sFrame[kHeight][kWidth][kPixelSize];

bool isShown()
{
    // Without pictures, only a recorded run goes through its movies, to stay in step with its input.
    return (GsGpu_Enabled() || Port_GetEnv("KLW_PAD_PLAY")) && *gPortMoviePath && !Port_GetEnv("KLW_NOMOVIE") &&
           !Port_NetSession();
}

void movie_start()
{
    if (sStarted)
        return;
    sStarted = true;
    sMovie = isShown() ? Mpeg2_Open(gPortMoviePath) : nullptr;
    // A movie that isn't shown or can't be opened has ended at once, so the game goes on.
    sEnd = !sMovie;
}

i32 closeMovie()
{
    Mpeg2_Close(sMovie);
    sMovie = nullptr;
    sStarted = sEnd = false;
    return 0;
}

} // namespace

i32 sceMpegCreate(MpegWork *)
{
    return closeMovie();
}

i32 sceMpegDelete(MpegWork *)
{
    return closeMovie();
}

i32 sceMpegReset(MpegWork *)
{
    return closeMovie();
}

i32 sceMpegIsEnd(MpegWork *)
{
    movie_start();
    return sEnd;
}

i32 sceMpegGetPicture(MpegWork *, void *buffer, i32 blocks)
{
    movie_start();
    if (!sMovie || !Mpeg2_Next(sMovie, sFrame[0][0], kWidth, kHeight, kOpaque)) {
        sEnd = true;
        return -1;
    }
    constexpr i32 rows = kHeight / kBlock, columns = kWidth / kBlock;
    auto *out = static_cast<u8 *>(buffer);
    // There are 28 rows and 32 columns of blocks. Block 30 is in row 2 of column 1, so its pixels
    // start at y 32 and x 16.
    for (i32 i = 0; i < std::min(blocks, rows * columns); i++) {
        for (i32 y = 0; y < kBlock; y++, out += kBlock * kPixelSize)
            std::memcpy(out, sFrame[i % rows * kBlock + y][i / rows * kBlock], kBlock * kPixelSize);
    }
    return 0;
}
