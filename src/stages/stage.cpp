/*
 * Sets up, updates and tears down the one stage of the battle, to which gBtlStage points.
 * StgModel_InitStage takes the record from the loaded file, relocates it, binds the file's
 * contents and the animations, and only then resets objects, debris and ambience, which work on
 * what was bound. BtlStage_Reset repeats just that last part.
 */
#include "stages/stage.h"

#include "battle/work.h"
#include "stages/ambience.h"
#include "stages/breakables/breakables.h"
#include "stages/breakables/debris.h"
#include "stages/file/binding.h"
#include "stages/model.h"
#include "stages/model/animated.h"
#include "stages/model/textures.h"
#include "stages/path.h"
#include "sys/collision/mesh.h"
#include "sys/files/common.h"
#include "sys/files/file.h"

Ref<BtlStageRecord> gBtlStage;

static void resetContents()
{
    BtlStage_ResetObjs();
    StgModel_ResetAnims();
    StgRigid_Reset();
    StgAmb_Start();
}

static void initStage(BtlStageRecord *stage)
{
    gBtlStage = stage;
    stage->info = nullptr;
    BtlStage_Relocate(stage);
    ColMesh_SetBase(stage);
    stage->flags = 0;
    BtlStage_BindFile(stage);
    StgModel_BindAnims();
    StgRigid_Init();
    resetContents();
    BtlStage_Relocate(stage); // by now, records of damaged files that lie in one another have changed
}

void StgModel_InitStage()
{
    u8 *record = StgFile_GetMember(1);
    if (!record)
        File_Refuse(gCommonRes->stage);
    initStage(reinterpret_cast<BtlStageRecord *>(record));
}

void BtlStage_Reset()
{
    if (!gBtlStage) // it is being exchanged
        return;
    // Clears kInactive with the rest, so an inactive stage can count as ready again.
    gBtlStage->flags = 0;
    resetContents();
}

void BtlStage_Term()
{
    StgRigid_Term();
    gBtlStage = nullptr;
    gStgPaths = nullptr;
    StgAmb_Stop();
    StgModel_ClearAnims();
}

static bool isSwapped()
{
    return gBattleWork.flags & BattleWork::kSwapsStage;
}

i32 BtlStage_IsReady()
{
    return gBtlStage && !isSwapped() && !(gBtlStage->flags & BtlStageRecord::kInactive);
}

void BtlStage_Update()
{
    if (!gBtlStage || isSwapped())
        return;
    // A pause holds back only the textures here; the other updates are still called.
    if (!(gBattleWork.flags & BattleWork::kPaused))
        StgModel_UpdateTextures();
    BtlStage_UpdateObjs();
    StgAmb_Update();
    StgModel_UpdateAnims();
    StgRigid_Update();
}
