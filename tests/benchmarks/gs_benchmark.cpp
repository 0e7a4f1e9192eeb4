// A frame's way from the game's display list to draw records, and the second vector unit.
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/memory/memory.h"
#include "gs/vu1/interpreter.h"
#include "gs/vu1/state.h"
#include "tests/gs/recording_backend.h"
#include "tests/gs/scene_parts.h"
#include "tests/gs/vu1_code.h"

#include <benchmark/benchmark.h>

#include <bit>

namespace {

constexpr u32 kPrimitives = 20000;

// Strips of textured triangles as models send them, and between them the sprites of a HUD.
DisplayList recordedFrame()
{
    constexpr u32 kStrips = 400;
    constexpr u32 kTrianglesInStrip = 40;
    constexpr u32 kSpritesAfterStrip = 10;
    static_assert(kStrips * (kTrianglesInStrip + kSpritesAfterStrip) == kPrimitives);

    DisplayList list;
    beginPicture(list);
    for (u32 strip = 0; strip < kStrips; strip++) {
        const Texture texture{strip / 10 % 40, kGsT8};
        list.registers({{kGsTex0_1, texture.tex0()}, {kGsAlpha_1, 0x44}, {kGsTest_1, kDepthGreaterOrEqual}});
        std::vector<u64> data;
        for (u32 i = 0; i < kTrianglesInStrip + 2; i++) {
            const u64 x = kScreenX + i * 128, y = kScreenY + strip * 16 + i % 2 * 256;
            data.insert(data.end(), {std::bit_cast<u32>(0.5F) | u64{std::bit_cast<u32>(0.25F)} << 32, 0x3F800000});
            data.insert(data.end(), {0x80 | u64{0x80} << 32, 0x80 | u64{0x80} << 32});
            data.insert(data.end(), {x | y << 32, 1000 + i});
        }
        list.packed(kGsTriangleStrip | kGouraud | kTextured, {kGsSt, kGsRgbaq, kGsXyz2}, data);
        for (i32 i = 0; i < static_cast<i32>(kSpritesAfterStrip); i++)
            texturedSprite(list, {i * 16, 16, 16, 16}, {i * 4, 0, 16, 16}, texture.tex0(), kPlain, kBlended);
    }
    list.end();
    return list;
}

void BM_DisplayListToRecords(benchmark::State &state)
{
    RecordingBackend backend;
    gGsMainFbp = 0;
    const DisplayList list = recordedFrame();
    for (auto _ : state) {
        walk_chain(list.address(), 1, chain_block);
        state.counters["records"] = gsDrawCount;
        GsDraw_EmptyLists();
    }
    state.counters["primitives/s"] = benchmark::Counter(kPrimitives, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(BM_DisplayListToRecords)->Unit(benchmark::kMillisecond);

void BM_ImageTransfer(benchmark::State &state)
{
    const Texture texture{0, static_cast<u32>(state.range(0))};
    DisplayList list;
    for (u32 i = 0; i < 16; i++)
        uploadPicture(list, texture, testPicture());
    list.end();
    for (auto _ : state)
        walk_chain(list.address(), 1, chain_block);
    state.SetBytesProcessed(state.iterations() * 16 * 64 * 64 * Gs_PsmBits(texture.psm) / 8);
}
BENCHMARK(BM_ImageTransfer)->ArgName("psm")->Arg(kGsCt32)->Arg(kGsCt16)->Arg(kGsT8)->Arg(kGsT4);

// A vertex through a matrix, as model programs do it.
void BM_Vu1Instructions(benchmark::State &state)
{
    const std::vector<u32> program = vuProgram({
        {vuLower(0x08, 0, 3, 0, 1000)},                                 // IADDIU vi3, vi0, 1000
        {vuLower(0x00, kXyzw, 5, 0, 8)},                                // next: LQ vf5, 8(vi0)
        {kVuLowerNop, vuUpperSpecial(0x18, kXyzw, 1, 5)},               // MULAx acc, vf1, vf5x
        {vuLower(0x09, 0, 3, 3, 1), vuUpperSpecial(0x09, kXyzw, 2, 5)}, // ISUBIU vi3; MADDAy acc, vf2, vf5y
        {kVuLowerNop, vuUpperSpecial(0x0A, kXyzw, 3, 5)},               // MADDAz acc, vf3, vf5z
        {kVuLowerNop, vuUpper(0x0B, kXyzw, 6, 4, 5)},                   // MADDw vf6, vf4, vf5w
        {vuLowerSpecial(0x38, 0xC, 6, 0)},                              // DIV Q, vf0x, vf6w
        {vuLowerSpecial(0x3B, 0, 0, 0)},                                // WAITQ
        {vuLower(0x29, 0, 0, 3, -8), vuUpper(0x1C, kXyz, 6, 6, 0)},     // IBNE vi3, vi0, next; MULq vf6, vf6, Q
        {vuLower(0x01, kXyzw, 0, 6, 9)},                                // SQ vf6, 9(vi0)
        {kVuLowerNop, kVuUpperNop | kVuEnd},
        {},
    });
    GsVu1_Program(0, program.data(), static_cast<u32>(program.size()));
    const u32 before = vu.counter;
    for (auto _ : state)
        run(0);
    state.counters["instructions/s"] = benchmark::Counter(vu.counter - before, benchmark::Counter::kIsRate);
}
BENCHMARK(BM_Vu1Instructions);

} // namespace
