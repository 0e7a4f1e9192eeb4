/*
 * Answers a call of a VU1 program either by handing its batch to the renderer whole or by
 * interpreting it. A call switches the double buffer, then looks the loaded program up by its
 * size. For a known program, a start is only counted as served, and each continuation checks the
 * batch at vu.topsCur in vu.mem and draws it. If the draw function declines with false, the
 * interpreter runs the program from its start and then over this batch.
 */
#include "gs/vu1/programs.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/primitives.h"
#include "gs/frame.h"
#include "gs/gif.h"
#include "gs/registers.h"
#include "gs/thread/render_thread.h"
#include "gs/vu1/interpreter.h"
#include "gs/vu1/reports.h"
#include "gs/vu1/state.h"
#include "gs/vu1/statistics.h"

#include <bit>
#include <cstring>

namespace {

// The tag that a program would put before its output: what to draw, and how many vertices.
struct OutputTag {
    // The fields are the low 64 bits of a quadword: the count in bits 0 to 14, prim in bits 47 to
    // 57.
    u64 vertices : 15;
    u64 : 32;
    u64 prim : 11;
    u64 : 6;
};

constexpr u32 kLeastVertices = 3;

// The constants that the renderer's model programs read, by quadword.
struct ModelConstants {
    Vu1Words quadwords[24];

    // Nothing is checked here, so to + count must stay within 24 and from + count within memory.
    void copy(u32 to, u32 from, u32 count) { std::memcpy(&quadwords[to], &vu.mem[from], count * sizeof(Vu1Words)); }
};
// The renderer gets this as an untyped pointer, so the size of 24 * 16 bytes is pinned here.
static_assert(sizeof(ModelConstants) == 384);

// Where the running program's batch lies.
u32 top()
{
    // Base and offset can each reach 1023, so their sum has to be wrapped before it serves as an
    // index.
    return vu.topsCur % kVu1Quadwords;
}

OutputTag tagAt(u32 address)
{
    const Vu1Words &quadword = vu.mem[address % kVu1Quadwords];
    return std::bit_cast<OutputTag>(u64{quadword[1]} << 32 | quadword[0]);
}

// Whether the vertices lie within memory; batches run into each other when a game's list is broken.
bool fits(const OutputTag &tag, u32 first, u32 quadwordsPerVertex)
{
    // With first = 5 and 3 quadwords per vertex, 339 vertices end at 1022 and fit, while 340 end
    // at 1025 and don't.
    return tag.vertices >= kLeastVertices && first + tag.vertices * quadwordsPerVertex <= kVu1Quadwords;
}

void sendHeader(u32 first, u32 second)
{
    const Vu1Words packet[2] = {vu.mem[first], vu.mem[second]};
    Gs_Gif(packet, 2);
}

i32 setPrim(const OutputTag &tag)
{
    // The context is read from gGs.prim and not from the tag, so the register must be written
    // first.
    reg_write(kGsPrim, tag.prim);
    return std::bit_cast<GsPrim>(gGs.prim).context;
}

void drawModel(i32 mode, const OutputTag &tag, u32 first, u32 vertices, const void *constants)
{
    const i32 context = setPrim(tag);
    GsGpu_DrawVu0(mode, context, &vu.mem[first], static_cast<i32>(vertices), constants);
}

// Models whose second layer is drawn from the same vertices with another texture.
bool drawTwice(u32 secondHeader, i32 secondMode)
{
    const u32 tops = top();
    const OutputTag first = tagAt(tops + 3);
    // This count serves both layers. Only prim is used of the second tag at tops + 4.
    const u32 vertices = first.vertices;
    sendHeader(tops, tops + 1);
    drawModel(0, first, tops + 5, vertices, vu.mem);
    sendHeader(tops, secondHeader);
    drawModel(secondMode, tagAt(tops + 4), tops + 5, vertices, vu.mem);
    sStatKicks++;
    return true;
}

bool hleProgram124()
{
    const u32 tops = top();
    if (!fits(tagAt(tops + 3), tops + 5, 3))
        return false;
    // fits() has made sure of at least nine quadwords from tops + 5 on, so tops + 6 is a valid
    // index. A hidden batch counts as served without a draw or a kick.
    const bool isHidden = (vu.mem[tops + 6][3] & 0xFFFF) == 0;
    return isHidden || drawTwice(26, 5);
}

bool hleProgram127()
{
    const u32 tops = top();
    return fits(tagAt(tops + 3), tops + 5, 3) && drawTwice(tops + 2, kModelToon);
}

bool hle_program78(i32 kind)
{
    const u32 tops = top();
    const OutputTag tag = tagAt(tops + 2);
    if (!fits(tag, tops + 3, 3))
        return false;
    ModelConstants constants{};
    // Strips get quadwords 0 to 3 twice, at 0 and at 4, and 4 to 7 at 14. What isn't copied stays
    // 0.
    if (kind == kModelStrip) {
        constants.copy(0, 0, 4);
        constants.copy(4, 0, 4);
        constants.copy(14, 4, 4);
        constants.quadwords[22][3] = vu.mem[12][3];
    } else {
        constants.copy(0, 0, 10);
        constants.copy(14, 10, 4);
    }
    sendHeader(tops, tops + 1);
    drawModel(kind, tag, tops + 3, tag.vertices, &constants);
    sStatKicks++;
    return true;
}

bool hleProgram94()
{
    return hle_program78(3);
}

bool hleProgram104()
{
    return hle_program78(kModelStrip);
}

bool hle_program2()
{
    const u32 tops = top();
    const OutputTag tag = tagAt(tops + 4);
    if (!fits(tag, tops + 5, 3))
        return false;
    ModelConstants constants{};
    constants.copy(0, 0, 10);
    // The order differs from hle_program78: quadword 10 goes to 22, and the four for slot 14 begin
    // at 11.
    constants.copy(14, 11, 4);
    constants.copy(22, 10, 1);
    sendHeader(tops, tops + 1);
    drawModel(kModelAlphaTest, tag, tops + 5, tag.vertices, &constants);
    sStatKicks++;
    return true;
}

bool hleProgram4()
{
    const u32 tops = top();
    const OutputTag tag = tagAt(tops + 2);
    if (!fits(tag, tops + 3, 3))
        return false;
    sendHeader(tops, tops + 1);
    const i32 context = setPrim(tag);
    GsGpu_DrawVu4(context, &vu.mem[tops + 3], tag.vertices, vu.mem);
    sStatKicks++;
    return true;
}

// What doesn't fit is left out: the interpreted program would draw it wrongly.
bool hleProgram6()
{
    const u32 tops = top();
    const OutputTag tag = tagAt(tops + 2);
    if (!fits(tag, tops + 3, 4))
        return true;
    const i32 context = setPrim(tag);
    GsGpu_DrawVu6(context, &vu.mem[tops + 3], tag.vertices, vu.mem);
    sStatKicks++;
    return true;
}

constexpr i32 kWhereItStopped = -1;

struct KnownProgram {
    u32 size;
    bool (*draw)(); // false when the batch must be interpreted
    i32 resume;     // where a batch begins in the program
    u32 *batches;   // since the start, for programs whose first batch holds no vertices
};

u32 sP4Batches;
u32 sP6Batches;

constexpr KnownProgram kKnownPrograms[] = {
    {94, hleProgram94, 15, nullptr},     {99, hle_program2, 16, nullptr},
    {101, hle_program2, 16, nullptr},    {104, hleProgram104, 52, nullptr},
    {124, hleProgram124, 15, nullptr},   {127, hleProgram127, kWhereItStopped, nullptr},
    {399, hleProgram4, 21, &sP4Batches}, {451, hleProgram6, kWhereItStopped, &sP6Batches},
};

const KnownProgram *knownProgram()
{
    // Read once, at the first call. A later change of the environment has no effect.
    static const bool interpretsAll = Port_GetEnv("KLW_VU_INTERP");
    if (!GsGpu_Enabled() || interpretsAll)
        return nullptr;
    for (const KnownProgram &program : kKnownPrograms)
        if (program.size == sProgSize)
            return &program;
    return nullptr;
}

bool serveBatch(const KnownProgram &program)
{
    // The counter rises with each batch, so the first one after a start is skipped and the second
    // one is drawn.
    const bool isEmpty = program.batches && (*program.batches)++ == 0;
    return isEmpty || program.draw();
}

void switchBuffers()
{
    // With base 100, offset 400 and dbf 0, the program reads at 100 and the next unpacks go to
    // 500; the call after that swaps them back.
    vu.topsCur = vu.tops;
    vu.itopsCur = vu.itop;
    vu.tops = vu.dbf ? vu.base : vu.base + vu.offset;
    vu.dbf = !vu.dbf;
}

} // namespace

void GsVu1_Call(i32 entry)
{
    const bool goesOn = entry < 0;
    switchBuffers();
    // The buffers are switched even for skipped frames, or later unpacks would go to the wrong
    // half.
    if (gGsResim || gsSkipFrame)
        return;
    Vu1_ReportCall(entry);

    const KnownProgram *const program = knownProgram();
    if (program && !goesOn) {
        if (program->batches)
            *program->batches = 0;
        sHle++;
        return;
    }
    if (program && serveBatch(*program)) {
        sHle++;
        return;
    }
    if (program) {
        // Its start was never run: do that first.
        run(0);
        // Programs with kWhereItStopped go on from where run(0) left vu.resume.
        if (program->resume != kWhereItStopped)
            vu.resume = program->resume;
    }
    // A known program gets here only with goesOn set, as its starts have returned above.
    run(static_cast<u32>(goesOn ? vu.resume : entry));
}
