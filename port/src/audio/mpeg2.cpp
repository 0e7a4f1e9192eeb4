/*
 * Gives callers the movie's pictures as RGBA through plain functions around one Mpeg2Stream, which
 * the caller holds from open to close.
 */
#include "audio/mpeg2.h"

#include "audio/mpeg2/stream.h"
#include "platform/file.h"

Mpeg2Stream *Mpeg2_Open(const char *path)
{
    std::FILE *file = File_Open(path, "rb");
    return file ? new Mpeg2Stream(file) : nullptr;
}

void Mpeg2_Close(Mpeg2Stream *stream)
{
    delete stream;
}

i32 Mpeg2_Width(const Mpeg2Stream *stream)
{
    return stream->picture().width();
}

i32 Mpeg2_Height(const Mpeg2Stream *stream)
{
    return stream->picture().height();
}

i32 Mpeg2_Next(Mpeg2Stream *stream, u8 *rgba, i32 width, i32 height, u8 alpha)
{
    // The picture is taken from the stream even when its size does not fit.
    if (!stream->next() || stream->picture().width() != width || stream->picture().height() != height)
        return 0;
    stream->picture().toRgba(rgba, alpha);
    return 1;
}
