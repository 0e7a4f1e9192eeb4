/*
 * Builds a level stage in memory, binds it as the game's current one, and times three uses of it:
 * finding the ground under a point, tracing a line, and culling and drawing. The benchmarks share
 * the stage through gCommonRes and gBtlStage, so each calls bindStage first.
 */
#include "objects/object.h"
#include "stages/file/binding.h"
#include "stages/ground.h"
#include "stages/model.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/benchmarks/game.h"
#include "tests/disc/stage.h"

#include <benchmark/benchmark.h>

namespace {

// Level ground of 100 x 100 squares in strips of 20, which are parts of their own, four times over.
StageNet layStrip(float x, float z)
{
    constexpr i32 kSquares = 20;
    constexpr float kSquare = 10;
    StageNet net(2);
    // Twenty squares need 21 points on each of the two long edges.
    for (i32 i = 0; i <= kSquares; i++) {
        net[0].push_back({{x + kSquare * static_cast<float>(i), 0, z + kSquare}});
        net[1].push_back({{x + kSquare * static_cast<float>(i), 0, z}});
    }
    return net;
}

void bindStage()
{
    static bool isBound;
    // The library may call a benchmark several times to find its iteration count, but the stage is
    // built just once.
    if (std::exchange(isBound, true))
        return;
    startGame();
    StageWriter writer;
    const i32 picture = writer.texture(Canvas(64, 64, {90, 140, 60}));
    for (i32 i = 0; i < 2000; i++) {
        // Five strips make a row and 100 rows a layer. Strip 7 starts at x -100, z -490, and strip
        // 500 lies on strip 0 again.
        const StageNet strip =
            layStrip(static_cast<float>(i % 5 * 200 - 500), static_cast<float>(i / 5 % 100 * 10 - 500));
        // The lowest 500 numbers, one whole layer, are solid; the other three layers are scenery.
        if (i < 500)
            writer.solid(picture, strip);
        else
            writer.scenery(picture, strip);
    }
    const Bytes file = writer.write({});
    // The globals below keep pointing into the stage after this function ends, so it can't stay in
    // the local file.
    u8 *data = Heap_New<u8>(file.size());
    std::memcpy(data, file.data(), file.size());
    gCommonRes->stage = data;
    gCommonRes->stageSize = static_cast<i32>(file.size());
    gBtlStage = reinterpret_cast<BtlStageRecord *>(StgFile_GetMember(1));
    BtlStage_Relocate(gBtlStage);
    ColMesh_SetBase(gBtlStage);
}

void Stage_FindGround(benchmark::State &state)
{
    bindStage();
    const Vec4 point = {33.0_r, -20.0_r, 71.0_r, 1.0_r};
    BtlGround ground{};
    for (auto _ : state)
        BtlStage_ProbeGround(0, &point, &ground);
    state.counters["height"] = double(ground.point.y);
}
BENCHMARK(Stage_FindGround);

void Stage_TraceLine(benchmark::State &state)
{
    bindStage();
    // Passes height 0 after four fifths of its way, at x 180, z 160, which is within the ground's
    // 500 to each side.
    const ColSeg sight = {{-300.0_r, -20.0_r, -200.0_r, 1.0_r}, {300.0_r, 5.0_r, 250.0_r, 1.0_r}};
    i32 hit = 0;
    for (auto _ : state)
        hit = StgCol_TraceSegment(&sight);
    state.counters["hit"] = hit;
}
BENCHMARK(Stage_TraceLine);

void Stage_CullAndDraw(benchmark::State &state)
{
    bindStage();
    View view;
    lookFrom(&view, {0.0_r, -30.0_r, -450.0_r, 1.0_r});
    for (auto _ : state) {
        const Ref<u8> begin = gDmaCur;
        StgModel_Cull(&view);
        StgModel_Draw(&view);
        // Going back to the start lets each iteration write its list over the last one, so the
        // buffer doesn't fill up.
        gDmaCur = begin;
    }
}
BENCHMARK(Stage_CullAndDraw);

} // namespace
