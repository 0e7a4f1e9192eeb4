/*
 * Keeps a raw video at 30 pictures a second, whatever the pace of the game. VideoStream_FramesDue
 * works out how many pictures are owed and moves its clock on, so its answer must go to
 * VideoStream_Write in the same frame. The picture is scaled into sFrame, which then changes
 * places with sPrevious to fill later gaps.
 */
#include "gs/backends/sdl/records/video_stream.h"

#include "core/environment.h"
#include "core/pace.h"
#include "platform/clock.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <utility>

namespace sdlgpu {

namespace {

// The larger of the two stream sizes, 6,220,800 bytes, so either fits.
constexpr u32 kMostBytes = 1920 * 1080 * 3;

u8 sFrames[2][kMostBytes];
u8 *sFrame = sFrames[0];
u8 *sPrevious = sFrames[1];
u32 sWritten;

std::FILE *sFile;
// Stays set after the file is closed: opened but without a file means that the stream is over and
// is not opened again.
bool sOpened;

// By the wall clock: a test that is not in time keeps its length.
i32 dueByClock()
{
    static u64 sStart;
    static u64 sMade;
    const u64 now = Clock_Now() / 1000000;
    if (!sStart) {
        sStart = now;
        std::fprintf(stderr, "tag video realtime: first-ms=%llu\n", static_cast<unsigned long long>(now));
    }
    // The first picture is due at once. After 100 ms 4 are due, so 3 are fresh if one was made; a
    // second call within the same thirtieth gives 0.
    const u64 due = (now - sStart) * 30 / 1000 + 1;
    const u64 fresh = Port_GetTestEnv("KLX_TAG_VIDEO_TIMESTAMPED") ? 1 : due - sMade;
    sMade = due;
    return static_cast<i32>(fresh);
}

i32 dueByBlanks()
{
    static i32 sNextBlank;
    if (!sNextBlank)
        sNextBlank = std::max(gPortVBlanks.load(), 1);
    if (gPortVBlanks < sNextBlank)
        return 0;
    // One picture for every two blanks. If the next was due at blank 10 and it is now 15, 3 are
    // owed and the next is due at 16.
    const i32 fresh = (gPortVBlanks - sNextBlank) / 2 + 1;
    sNextBlank += fresh * 2;
    return fresh;
}

void open()
{
    sOpened = true;
    // A reader that goes away ends the stream, not the game.
    std::signal(SIGPIPE, SIG_IGN);
    sFile = std::fopen(Port_GetTestEnv("KLX_TAG_VIDEO_PIPE"), "wb");
}

void scale(const u8 *pixels, u32 width, u32 height, u32 streamWidth, u32 streamHeight)
{
    u8 *out = sFrame;
    for (u32 y = 0; y < streamHeight; y++) {
        const u8 *row = pixels + std::size_t{y * height / streamHeight} * width * 4;
        for (u32 x = 0; x < streamWidth; x++, out += 3)
            std::memcpy(out, row + std::size_t{x * width / streamWidth} * 4, 3);
    }
}

void put(const u8 *frame, u32 bytes)
{
    if (sFile && std::fwrite(frame, 1, bytes, sFile) != bytes) {
        std::fclose(sFile);
        sFile = nullptr;
    }
}

} // namespace

i32 VideoStream_FramesDue()
{
    if (!Port_GetTestEnv("KLX_TAG_VIDEO_PIPE") || (sOpened && !sFile))
        return 0;
    return Port_GetTestEnv("KLX_TAG_VIDEO_REALTIME") ? dueByClock() : dueByBlanks();
}

void VideoStream_Write(const u8 *pixels, u32 width, u32 height, i32 frames)
{
    if (!sOpened)
        open();
    if (!sFile)
        return;
    const bool small = Port_GetTestEnv("KLX_TAG_VIDEO_720");
    const u32 streamWidth = small ? 1280 : 1920;
    const u32 streamHeight = small ? 720 : 1080;
    const u32 bytes = streamWidth * streamHeight * 3;
    scale(pixels, width, height, streamWidth, streamHeight);

    static i32 sFirstBlank;
    if (!sWritten) {
        sFirstBlank = gPortVBlanks;
        std::fprintf(stderr, "tag video clock: first-blank=%u rate=30 normal-speed=1\n", static_cast<u32>(sFirstBlank));
        // There is no earlier picture yet, so the first one also stands in for those missed before
        // it.
        std::memcpy(sPrevious, sFrame, bytes);
    }
    // With 3 frames owed, the last picture goes out twice and the new one once.
    for (i32 i = 1; i < frames; i++)
        put(sPrevious, bytes);
    put(sFrame, bytes);
    std::swap(sFrame, sPrevious);
    if (!sFile)
        return;
    std::fflush(sFile);
    sWritten += static_cast<u32>(frames);
    // True when this call reached or passed a multiple of 300: from 299, 3 more make 302, and the
    // remainder 2 is below 3.
    if (sWritten % 300 < static_cast<u32>(frames)) {
        std::fprintf(stderr, "tag video clock: blank=%u frames=%u first=%u\n", static_cast<u32>(gPortVBlanks), sWritten,
                     static_cast<u32>(sFirstBlank));
    }
}

} // namespace sdlgpu
