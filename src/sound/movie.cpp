/*
 * Plays a movie file in step with a separate music stream. Movie_Open allocates everything and
 * leaves the music paused, Movie_Run primes the read buffers and then shows one picture per pass
 * of its loop, and Movie_Close releases it all. File data goes into four read buffers, which are
 * demuxed in the order they were read; decoded pictures reach the frame buffers through DMA chains
 * built once in advance. All steps share gMovie, and while it is null, running and closing do
 * nothing.
 */
#include "sound/movie.h"

#include "audio/adx.h"
#include "audio/console_movie.h"
#include "console/console.h"
#include "console/vblank.h"
#include "core/files/host_files.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/fade.h"
#include "sys/timer.h"

namespace {

constexpr i32 kReadSectors = 256;
constexpr i32 kReadSize = kReadSectors * kSectorSize;

constexpr i32 kColumns = 32;
constexpr i32 kRows = 28;
constexpr i32 kBlocks = kColumns * kRows;
constexpr i32 kBlockPixels = 16;
constexpr i32 kBlockSize = kBlockPixels * kBlockPixels * 4;
constexpr i32 kPictureSize = kBlocks * kBlockSize;

constexpr i32 kDecoderSize = 0xFE800;
constexpr i32 kRingSize = 0x30000;
// Counted in quadwords, a chain has 4 to begin with, 6 for each of the 896 blocks and 1 for the
// end tag: 5381, or 86096 bytes, which fits. A change to the blocks or to buildChain must keep
// within this.
constexpr i32 kChainSize = 86272;

constexpr u32 kDmaContinue = 0x10000000; // the data follows the tag
constexpr u32 kDmaRefer = 0x30000000;
constexpr u32 kDmaEnd = 0x70000000;

struct MovieReadBuffer {
    Ref<u8> data;
    i32 busy;
    i32 sector;
    i32 sectors;
    i32 bytes;
    i32 consumed;
    i32 sequence;
};

struct MovieWork {
    Ref<AdxFile> file;
    Ref<PortAdxPlayer> music;
    i32 playing;
    u32 unused0;
    MpegWork mpeg;
    MovieReadBuffer reads[4];
    u32 unused1;
    i32 nextSequence;
    Ref<u8> picture;
    i32 pictureSize;
    Ref<u64> chains[2]; // they bring the picture to the first and to the second frame buffer
    i32 chainSize;
    Ref<u8> decoder;
    i32 decoderSize;
    Ref<u8> ring;
    i32 ringSize;
    u32 unused2;
};
static_assert(sizeof(MovieReadBuffer) == 28);
static_assert(sizeof(MovieWork) == 248);

Ref<MovieWork> gMovie; // null while no movie is open
i32 gMovieRunCount;

// The decoder's input: a ring, where the game writes into it, and what it has sent on.
Ref<u8> gMovieEsBuf;
i32 gMovieEsSize;
Ref<u8> gMovieEsWrite;
Ref<u8> gMovieEsDmaStart;
Ref<u8> gMovieEsDmaEnd;

template <class T>
T *allocate(i32 size)
{
    // 64 bytes is a cache line of the main processor, and more than the 16 that DMA asks for.
    return static_cast<T *>(Heap_Alloc(size, 64, 0, kHeapAnyRegion));
}

void putDmaTag(u64 **cursor, u32 kind, u32 quadwords, const void *data = nullptr)
{
    *(*cursor)++ = u64{Ref<const void>(data).address()} << 32 | kind | quadwords;
    *(*cursor)++ = 0;
}

// Moves the picture block by block to the frame buffer whose first line is this.
void buildChain(u64 *out, const u8 *picture, u32 firstLine)
{
    putDmaTag(&out, kDmaContinue, 3);
    // The 8 is the width of the target in units of 64 pixels: 512, the same as 32 columns of 16.
    // The block size is set once, as it holds for all blocks.
    Gif_PutRegisters(&out, false, {{kGsBitbltbuf, 8ull << 48}, {kGsTrxreg, u64{kBlockPixels} << 32 | kBlockPixels}});
    for (u32 i = 0; i < kBlocks; i++) {
        // Blocks run down each column before the next begins: block 29 is column 1, row 1, so x is
        // 16 and y is firstLine + 16.
        const u64 x = i / kRows * kBlockPixels, y = firstLine + i % kRows * kBlockPixels;
        constexpr u32 quadwords = kBlockSize / 16;
        // The fourth quadword is the image tag. It announces the block's 64 quadwords of pixels
        // and ends the GIF packet only at the last block.
        putDmaTag(&out, kDmaContinue, 4);
        Gif_PutRegisters(&out, false, {{kGsTrxpos, y << 48 | x << 32}, {kGsTrxdir, 0}});
        *out++ = 2ull << 58 | u64{i == kBlocks - 1} << 15 | quadwords; // image data
        *out++ = 0;
        // The pixels are referred to, not copied, so a chain can be sent again for each new
        // picture as long as the picture buffer stays where it is.
        putDmaTag(&out, kDmaRefer, quadwords, picture + i * kBlockSize);
    }
    putDmaTag(&out, kDmaEnd, 0);
}

i32 Movie_ReadBuf(MovieReadBuffer *buffer)
{
    // The position is taken before the read moves it; Movie_FindBuf later works out from it where
    // this buffer's data ends.
    const i32 sector = ADXF_Tell(gMovie->file);
    const i32 sectors = ADXF_ReadNw(gMovie->file, kReadSectors, buffer->data);
    // Nothing left to read: the buffer stays free and its old fields are kept.
    if (!sectors)
        return 0;
    *buffer = {buffer->data, 1, sector, sectors, sectors * kSectorSize, 0, gMovie->nextSequence++};
    return buffer->bytes;
}

// Until nothing is being read, or with a limit until the file was read up to that sector.
bool isReading(i32 limit)
{
    constexpr i32 busy = 2;
    // A buffer that starts at sector 256 and holds 256 sectors counts as read once the position
    // reaches 512.
    return limit < 0 ? ADXF_GetStat(gMovie->file) == busy : ADXF_Tell(gMovie->file) < limit;
}

// The music waits too when this takes long, or it would run ahead of the pictures.
void Movie_WaitRead(i32 limit)
{
    constexpr i32 lastSamples = 4;
    bool paused = false;
    while (isReading(limit)) {
        const i32 status = ADXT_GetStat(gMovie->music);
        const bool isHeard = gMovie->playing && (status == kAdxPlaying || status == lastSamples);
        // The timer restarts with each pass of Movie_Run's loop, so the music is paused only once
        // a pass has taken more than four frames, and only once per wait.
        if (paused || !isHeard || !(Timer_GetFrames(0) > 4.0_r))
            continue;
        ADXT_Pause(gMovie->music, 1);
        paused = true;
    }
    if (paused)
        ADXT_Pause(gMovie->music, 0);
}

enum FindMode { kFree, kOldest };

// Null when there is no such buffer. The oldest is returned when it was read in full.
MovieReadBuffer *Movie_FindBuf(FindMode mode)
{
    MovieReadBuffer *found = nullptr;
    for (MovieReadBuffer &buffer : gMovie->reads) {
        if (mode == kFree && !buffer.busy)
            return &buffer;
        // Buffers are freed and refilled in any order of the array, so the lowest sequence number
        // tells which data comes next in the file.
        if (mode == kOldest && buffer.busy && (!found || buffer.sequence < found->sequence))
            found = &buffer;
    }
    // A busy buffer may still be filling. Its data must not be demuxed before the read has passed
    // its last sector.
    if (found)
        Movie_WaitRead(found->sector + found->sectors);
    return found;
}

i32 Movie_ReadAhead()
{
    MovieReadBuffer *buffer = Movie_FindBuf(kFree);
    return buffer ? Movie_ReadBuf(buffer) : 0;
}

i32 Movie_FillBufs()
{
    i32 total = 0;
    while (const i32 read = Movie_ReadAhead())
        total += read;
    return total;
}

i32 Movie_Demux()
{
    i32 total = 0;
    while (MovieReadBuffer *buffer = Movie_FindBuf(kOldest)) {
        // The demuxer may take only part of a buffer. Then consumed keeps the place, the buffer
        // stays busy, and the next call goes on from there; a buffer is freed only when used up.
        const i32 taken =
            sceMpegDemuxPss(&gMovie->mpeg, buffer->data + buffer->consumed, buffer->bytes - buffer->consumed);
        total += taken;
        buffer->consumed += taken;
        if (buffer->consumed < buffer->bytes)
            break;
        buffer->busy = 0;
    }
    return total;
}

void start()
{
    gMovieRunCount++;
    gMovieEsBuf = gMovie->ring;
    gMovieEsSize = gMovie->ringSize;
    gMovieEsDmaStart = gMovieEsBuf;
    gMovieEsWrite = gMovieEsDmaEnd = gMovieEsBuf + 16;
    Timer_Init(0);
    // Demuxing frees the buffers it uses up, so they are filled a second time. As playing is still
    // 0, Movie_WaitRead leaves the music alone meanwhile, and it is resumed last, when data is
    // ready.
    Movie_FillBufs();
    Movie_Demux();
    Movie_FillBufs();
    sceGsSyncV(0);
    Timer_Start(0);
    gMovie->playing = 1;
    Adx_Resume(kMusicSlot);
}

void showPicture()
{
    sceMpegGetPicture(&gMovie->mpeg, gMovie->picture, kBlocks);
    sceGsSyncPath(0, 0);
    Dma_SendGifChainSync(gMovie->chains[!gGfx.fieldParity]);
    // The chain reads straight from the picture buffer, so the transfer must end before the next
    // picture is decoded into it.
    sceGsSyncPath(0, 0);
    Dma_Flush();
}

// START fades the picture out; the movie ends a few pictures after that.
class Skip {
public:
    bool isDone()
    {
        constexpr i32 framesAfterFade = 4;
        if (!fading_ && gPad[0].gamePressed & kGameStart) {
            fading_ = true;
            Fade_Start(kFadePicture, kFadeToColour, 0.5_r);
        }
        // Frames count only from the end of the fade, one per call, and the fourth such call
        // returns true. This relies on one call per pass, after Pad_Update.
        return fading_ && Fade_IsDone(kFadePicture) && ++frames_ == framesAfterFade;
    }

private:
    bool fading_ = false;
    i32 frames_ = 0;
};

// What is left of the frame is for reading.
void readAhead()
{
    constexpr Real frame = 1.8_r;
    // The time is tested before each read, so no new one begins after 1.8 frames, but one begun
    // just before may run past that.
    while (Timer_GetFrames(0) < frame && Movie_ReadAhead())
        ;
}

// The fade ends in black, for whatever the game shows next.
void end()
{
    Adx_Stop(kMusicSlot);
    Fade_Start(kFadePicture, kFadeToColour, 0.0_r);
    // Two frames are drawn under the full fade, as there are two frame buffers, before the fade is
    // reset.
    for (i32 i = 0; i < 2; i++) {
        Gfx_BeginFrame();
        Dma_Flush();
        Gfx_EndFrame(1);
    }
    Fade_Reset(kFadePicture);
}

} // namespace

void Movie_Init()
{
    sceMpegInit();
}

void Movie_Term()
{
    Movie_Close();
}

void Movie_PlayOpening()
{
    Movie_Open("wq4usop.pss", "wq4usop.adx");
    Movie_Run();
    Movie_Close();
}

void Movie_PlayEnding()
{
    Movie_Open("wq4used.pss", "wq4used.adx");
    Movie_Run();
    Movie_Close();
}

void Movie_Open(const char *movie, const char *music)
{
    // When the movie can't be opened, gMovie stays null and no music is started, so the caller's
    // Movie_Run and Movie_Close return at once.
    AdxFile *file = ADXF_Open(movie, nullptr);
    if (!file)
        return;

    Adx_PlayFilePaused(kMusicSlot, music, 64, 0);
    // The memory has to come cleared: playing, nextSequence and each buffer's busy flag are not
    // set here.
    gMovie = Heap_New<MovieWork>();
    gMovie->file = file;
    gMovie->music = gAdxPlayerTbl[kMusicSlot].player;
    for (MovieReadBuffer &buffer : gMovie->reads)
        buffer.data = allocate<u8>(kReadSize);
    gMovie->picture = allocate<u8>(gMovie->pictureSize = kPictureSize);
    gMovie->chainSize = kChainSize;
    gMovie->decoder = allocate<u8>(gMovie->decoderSize = kDecoderSize);
    gMovie->ring = allocate<u8>(gMovie->ringSize = kRingSize);
    sceMpegCreate(&gMovie->mpeg);
    // The chains hold the picture's address, so they are built after it is allocated. The second
    // one writes kScreenHeight lines further down.
    for (u32 i = 0; i < 2; i++) {
        gMovie->chains[i] = allocate<u64>(kChainSize);
        buildChain(gMovie->chains[i], gMovie->picture, i * kScreenHeight);
    }
}

void Movie_Run()
{
    if (!gMovie)
        return;

    start();
    Skip skip;
    while (!sceMpegIsEnd(&gMovie->mpeg)) {
        Timer_Reset(0);
        Gfx_BeginFrame();
        Pad_Update();
        if (skip.isDone())
            break;
        showPicture();
        readAhead();
        Gfx_EndFrame(2);
    }
    end();
}

void Movie_Close()
{
    if (!gMovie)
        return;

    // Music, decoder and file are shut down before their memory goes, since a skipped movie may
    // still have reads under way. The null at the end makes a second call, as from Movie_Term, do
    // nothing.
    Adx_Stop(kMusicSlot);
    sceMpegReset(&gMovie->mpeg);
    sceMpegDelete(&gMovie->mpeg);
    ADXF_Close(gMovie->file);
    Heap_Free(gMovie->picture);
    for (const Ref<u64> chain : gMovie->chains)
        Heap_Free(chain);
    Heap_Free(gMovie->decoder);
    Heap_Free(gMovie->ring);
    for (const MovieReadBuffer &buffer : gMovie->reads)
        Heap_Free(buffer.data);
    Heap_Free(gMovie);
    gMovie = nullptr;
}
