// VIF1: decodes the command stream of a list for the vector unit and the GIF.
#include "gs/chain.h"
#include "gs/draw/statistics.h"
#include "gs/gif.h"
#include "gs/raster/probes.h"
#include "gs/vu1/programs.h"
#include "gs/vu1/state.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

enum VifCommand : u32 {
    kNop = 0x00,
    kStcycl = 0x01,
    kOffset = 0x02,
    kBase = 0x03,
    kItop = 0x04,
    kStmod = 0x05,
    kMscal = 0x14,
    kMscalf = 0x15,
    kMscnt = 0x17,
    kStmask = 0x20,
    kStrow = 0x30,
    kStcol = 0x31,
    kMpg = 0x4A,
    kDirect = 0x50,
    kDirectHl = 0x51,
    kUnpack = 0x60,
};

// Laid over the command word from the lowest bit up: 0x6C048010 is command 0x6C, number 4,
// immediate 0x8010.
struct VifCode {
    u32 immediate : 16;
    u32 number : 8;
    u32 command : 7;
    u32 interrupt : 1;
};

constexpr u32 kMostData = 1024; // UNPACK of 256 quadwords

// A command whose data is still to come. It may come with the next block or even the next list.
VifCode sPending;
// While this is not 0, incoming words are data for sPending and not commands.
u32 sNeeded;
u32 sCollected;
u32 sWords[kMostData];

// Counts down the data of a DIRECT, and like the fields above it lasts from one block to the next.
u32 sDirectLeft; // quadwords

void call(i32 entry)
{
    const u64 start = Clock_Now();
    GsVu1_Call(entry);
    gDrawVuNs += Clock_Now() - start;
}

// Returns 0 for commands that can run at once. MPG counts instructions of two words, and 0 stands
// for 256: number 3 needs 6 words, number 0 needs 512.
u32 dataWords(VifCode code)
{
    switch (code.command) {
    case kStmask:
        return 1;
    case kStrow:
    case kStcol:
        return 4;
    case kMpg:
        return (code.number ? code.number : 256) * 2;
    default:
        return code.command >= kUnpack ? GsVu1_UnpackWords(code.command, code.number) : 0;
    }
}

void runWithData(VifCode code, const u32 *data, u32 count)
{
    switch (code.command) {
    case kStmask:
        return GsVu1_SetMask(data[0]);
    case kStrow:
        return GsVu1_SetRow(data);
    case kStcol:
        return GsVu1_SetCol(data);
    case kMpg:
        return GsVu1_Program(code.immediate, data, count);
    // Only UNPACK gets here, as dataWords returns 0 for the other commands without a case.
    default:
        return GsVu1_Unpack(code.command, code.number, code.immediate, data);
    }
}

// Commands that need no data, and DIRECT, whose data goes past the collection.
void runAlone(VifCode code)
{
    switch (code.command) {
    case kStcycl:
        // The low byte comes first: 0x0104 passes 4 and 1.
        return GsVu1_SetCycle(code.immediate & 0xFF, code.immediate >> 8);
    case kOffset:
        return GsVu1_SetOffset(code.immediate);
    case kBase:
        return GsVu1_SetBase(code.immediate);
    case kItop:
        return GsVu1_SetItop(code.immediate);
    case kStmod:
        return GsVu1_SetMode(code.immediate);
    case kMscal:
    case kMscalf:
        return call(code.immediate);
    case kMscnt:
        // MSCNT names no address, so -1 stands in its place.
        return call(-1);
    case kDirect:
    case kDirectHl:
        // An immediate of 0 means 65536 quadwords. Nothing is sent yet; vif() passes the words
        // that follow straight to the GIF.
        sDirectLeft = code.immediate ? code.immediate : 0x10000;
        return;
    default:
        return;
    }
}

// Decodes one command word and either runs it or leaves it in sPending, for takeData to run once
// its data is complete.
void begin(u32 word)
{
    std::memcpy(&sPending, &word, sizeof word);
    const VifCode code = sPending;
    sStat.vifCodes++;
    if (GsProbe_Dumps() && code.command != kNop && code.command != kDirect && code.command != kDirectHl)
        std::fprintf(stderr, "  vif %02x num %3u imm %04x\n", code.command, code.number, code.immediate);

    sNeeded = dataWords(code);
    sCollected = 0;
    if (!sNeeded && code.command >= kUnpack)
        runWithData(code, sWords, 0); // writes without reading
    else if (!sNeeded)
        runAlone(code);
}

// Returns the words taken.
u32 takeData(const u32 *words, u32 count)
{
    const u32 taken = std::min(sNeeded - sCollected, count);
    const u32 *data = words;
    // True whenever the data is split over blocks, including its last part. With 6 words needed
    // and 4 at hand, the 4 are stored, and the next block adds 2 and runs the command. Data that
    // lies whole in one block is used where it is, without a copy.
    if (taken < sNeeded) {
        std::memcpy(sWords + sCollected, words, taken * sizeof(u32));
        data = sWords;
    }
    sCollected += taken;
    if (sCollected == sNeeded) {
        const u32 complete = sNeeded;
        // Cleared so that the next word is read as a command again.
        sNeeded = 0;
        runWithData(sPending, data, complete);
    }
    return taken;
}

} // namespace

// Each round takes words for the first of three states that applies: an open DIRECT, a command
// waiting for data, or a new command. The state outlives the call, so a list may be cut into
// blocks between a command and its data.
void vif(const u32 *words, u32 count)
{
    while (count) {
        u32 taken = 1;
        if (sDirectLeft) {
            // The GIF gets whole quadwords only. With 10 left and 12 words here, 3 go out and 7
            // stay for the next block.
            const u32 quadwords = std::min(sDirectLeft, count / 4);
            if (!quadwords)
                return;
            sStat.directQuadwords += quadwords;
            sDirectLeft -= quadwords;
            Gs_Gif(words, quadwords);
            taken = quadwords * 4;
        } else if (sNeeded) {
            taken = takeData(words, count);
        } else {
            begin(*words);
        }
        words += taken;
        count -= taken;
    }
}
