/*
 * Loads made-up programs into the second vector unit, puts a batch in its memory and checks
 * whether GsVu1_Call hands it to the renderer or has it interpreted. The programs only count their
 * runs, so here a known one shows by its size. A call with 0 starts a program and a call with -1
 * goes on with the next batch. All of this works on global state, which has to be set up anew
 * before each case.
 */
#include "gs/vu1/programs.h"

#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/records.h"
#include "gs/frame.h"
#include "gs/gif.h"
#include "gs/registers.h"
#include "gs/vu1/state.h"
#include "gs/vu1/statistics.h"
#include "tests/gs/recording_backend.h"
#include "tests/gs/vu1_code.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

constexpr u32 kTop = 100;
constexpr u32 kStarted = 5; // registers that count the parts of a program that ran
constexpr u32 kWentOn = 6;

// A program of this many instructions that counts its starts, and its batches at `batchEntry`.
void load(u32 size, u32 batchEntry)
{
    // The first part takes two instructions, so an entry of 0 or 1 moves to 2; a lower one would
    // make the resize below cut that part off.
    batchEntry = std::max(batchEntry, 2u);
    // The lower half adds 1 to the counting register. The end bit lets one more instruction run,
    // hence the empty one behind it.
    std::vector<u32> words = vuProgram({{vuLower(0x08, 0, kStarted, kStarted, 1), kVuUpperNop | kVuEnd}, {}});
    const std::vector<u32> batch = vuProgram({{vuLower(0x08, 0, kWentOn, kWentOn, 1), kVuUpperNop | kVuEnd}, {}});
    words.resize(batchEntry * 2);
    words.insert(words.end(), batch.begin(), batch.end());
    // An instruction is two words; zeros fill up the rest, as the program only has to have the
    // right size.
    words.resize(size * 2);
    GsVu1_Program(0, words.data(), size * 2);
}

void put(u32 address, u64 low, u64 high)
{
    vu.mem[address % kVu1Quadwords] = Vu1Words{static_cast<u32>(low), static_cast<u32>(low >> 32),
                                               static_cast<u32>(high), static_cast<u32>(high >> 32)};
}

// A batch as the programs get it: registers to set, the tags of what they put out, then vertices.
void putBatch(u32 top, u32 vertices)
{
    // In a GIF tag, bit 46 says that the primitive given from bit 47 on counts.
    constexpr u64 kStrip = 1ull << 46 | u64{kGsTriangleStrip} << 47;
    put(top, 1ull << 60 | 1 << 15 | 1, kGsAd);
    put(top + 1, 0x44, kGsAlpha_1);
    // The vertex count lies in the low bits of the tag.
    for (u32 i = 2; i < 5; i++)
        put(top + i, kStrip | vertices, 0);
    put(top + 6, 0, 1ull << 32); // shown
}

class Vu1Programs : public testing::Test {
protected:
    // Tests with several cases also call this by hand, so it resets the counters as well as the
    // unit.
    void SetUp() override
    {
        gGsResim = gsSkipFrame = 0;
        sHle = sStatRuns = 0;
        gGsMainFbp = 0;
        vu = Vu1State();
        vu.tops = kTop;
        reg_write(kGsPrmodecont, 1);
        reg_write(kGsFrame_1, 8 << 16);
        reg_write(kGsZbuf_1, 224);
        putBatch(kTop, 4);
    }

    RecordingBackend renderer;
};

// What each program's batch becomes, and where a batch begins that has to be interpreted.
struct Known {
    u32 size;
    i32 source;
    u32 records;
    u32 batchEntry; // 0: it is left out
    bool firstIsEmpty;
};
constexpr Known kKnown[] = {
    {94, kFromVuProgram0, 1, 15, false},  {99, kFromVuProgram0, 1, 16, false},  {101, kFromVuProgram0, 1, 16, false},
    {104, kFromVuProgram0, 1, 52, false}, {124, kFromVuProgram0, 2, 15, false}, {127, kFromVuProgram0, 2, 2, false},
    {399, kFromVuProgram4, 1, 21, true},  {451, kFromVuProgram6, 1, 0, true},
};

TEST_F(Vu1Programs, KnownOnesAreDrawnByTheRenderer)
{
    for (const Known &program : kKnown) {
        GsDraw_EmptyLists();
        SetUp();
        load(program.size, program.batchEntry);
        // The buffers lie at base and at base + offset. With an offset of 0 both are kTop, so
        // every call finds the same batch.
        vu.offset = 0;
        vu.base = kTop;
        GsVu1_Call(0);
        if (program.firstIsEmpty) {
            GsVu1_Call(-1);
            EXPECT_EQ(gsDrawCount, 0u) << program.size;
        }
        GsVu1_Call(-1);
        EXPECT_EQ(sStatRuns, 0u) << program.size;
        // Each call counts once: the start, the batch and, where there is one, the empty batch
        // before it.
        EXPECT_EQ(sHle, program.firstIsEmpty ? 3u : 2u) << program.size;
        ASSERT_GE(gsVuIdxCount, 6u) << program.size;
        EXPECT_EQ(gsDraws[0].vuProgram, program.source) << program.size;
        // A strip of 4 vertices is 2 triangles, so 6 indices a record: 12 for the program of 124
        // instructions.
        EXPECT_EQ(gsVuIdxCount, 6 * program.records) << program.size;
    }
}

TEST_F(Vu1Programs, WhatDoesNotFitIsInterpretedFromItsStart)
{
    for (const u32 top : {kTop, 1022u}) { // too few vertices; memory's end
        for (const Known &program : kKnown) {
            SetUp();
            vu.base = vu.tops = top;
            putBatch(top, top == kTop ? 2 : 200);
            load(program.size, program.batchEntry);
            GsVu1_Call(0);
            if (program.firstIsEmpty)
                GsVu1_Call(-1);
            // Were this place used, the count at batchEntry would be missed.
            vu.resume = 70; // another program stopped there
            GsVu1_Call(-1);
            // Both counters stop at 1, even for the program of 399 instructions, whose batches get
            // two calls.
            const i32 runs = program.batchEntry != 0;
            EXPECT_EQ(vu.vi[kStarted], runs) << program.size;
            EXPECT_EQ(vu.vi[kWentOn], runs) << program.size;
            EXPECT_EQ(gsDrawCount, 0u) << program.size;
        }
    }
}

TEST_F(Vu1Programs, OthersAreInterpreted)
{
    load(60, 2);
    GsVu1_Call(0);
    GsVu1_Call(-1);
    EXPECT_EQ(vu.vi[kStarted], 1);
    EXPECT_EQ(vu.vi[kWentOn], 1);
    EXPECT_EQ(sHle, 0u);
}

TEST_F(Vu1Programs, BuffersTakeTurnsEvenWhenNothingIsShown)
{
    load(60, 2);
    GsVu1_SetBase(10);
    GsVu1_SetOffset(50);
    GsVu1_SetItop(7);
    gsSkipFrame = 1;
    GsVu1_Call(0);
    EXPECT_EQ(vu.topsCur, 10u);
    // 10 + 50 is the other buffer; the next call swaps them back.
    EXPECT_EQ(vu.tops, 60u);
    EXPECT_EQ(vu.itopsCur, 7u);
    GsVu1_Call(0);
    EXPECT_EQ(vu.topsCur, 60u);
    EXPECT_EQ(vu.tops, 10u);
    EXPECT_EQ(vu.vi[kStarted], 0) << "ran although the frame is skipped";
}

} // namespace
