/*
 * Puts a stage's file and its size into gCommonRes. loadStageFile stops there, so its callers set
 * up the model themselves; the fixture does it for the sample's green.
 */
#include "tests/stages/stage_scene.h"

#include "stages/model.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "tests/sys/game_data.h"

void loadStageFile(const Bytes &file)
{
    gCommonRes->stage = static_cast<u8 *>(loadSample(file));
    gCommonRes->stageSize = static_cast<i32>(file.size());
}

StageScene::StageScene(bool onCard) : ObjectScene(onCard)
{
    constexpr i32 kGreen = 1552;
    gCommonRes->stage = static_cast<u8 *>(File_LoadSync(kGreen, nullptr));
    gCommonRes->stageSize = File_GetSize(kGreen);
    StgModel_InitStage();
}
