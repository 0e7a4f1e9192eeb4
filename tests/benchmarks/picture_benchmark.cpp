// The game's own part of a battle's picture: culling, the display list with the stage and two fighters, and the draw
// records that renderers get. What a graphics driver makes of them isn't in it.
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "models/draw.h"
#include "objects/animation.h"
#include "objects/resources.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "stages/model.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "tests/benchmarks/game.h"
#include "tests/gs/recording_backend.h"

#include <benchmark/benchmark.h>

#include <utility>

namespace {

void createFighter(i32 side, i32 character)
{
    const i32 files = BtlObj_RequestCharaModel(side, character, 0, 0);
    while (!File_UpdateRequests())
        ;
    BtlObjAnim_PlayAuto(BtlObj_Get(BtlObj_CreateChara(files)), 0, 2);
}

void startBattle()
{
    static bool isStarted;
    if (std::exchange(isStarted, true))
        return;
    constexpr i32 kGreen = 1552;
    startGame();
    BtlObj_Init(1);
    gCommonRes->stage = static_cast<u8 *>(File_LoadSync(kGreen, nullptr));
    gCommonRes->stageSize = File_GetSize(kGreen);
    StgModel_InitStage();
    createFighter(0, 0);
    createFighter(1, 5);
    BtlObj_UpdateAll();
}

void Battle_PreparePicture(benchmark::State &state)
{
    startBattle();
    View view;
    lookFrom(&view, {0.0_r, -10.0_r, -40.0_r, 1.0_r});
    BtlObj_UpdateVisibility(0);
    BtlObj_FinishVisibility(0);

    RecordingBackend backend;
    for (auto _ : state) {
        const u32 list = gDmaBuf[gDmaBufIdx].address();
        StgModel_Cull(&view);
        StgModel_Draw(&view);
        BtlObjDraw_Draw();
        Dma_Flush();

        walk_chain(list, 1, chain_block);
        state.counters["records"] = gsDrawCount;
        GsDraw_EmptyLists();
    }
}
BENCHMARK(Battle_PreparePicture)->Unit(benchmark::kMillisecond);

} // namespace
