/*
 * Runs one frame of a battle in a fixed order: fighters, scene, cameras, objects, and last what
 * each view can see. Visibility comes after the cameras because it is worked out for the views
 * they have just set. Whether one camera takes the whole picture is settled in the camera step and
 * decides how the rest of the frame is treated.
 */
#include "battle/battle.h"
#include "battle/fighter/frame.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/scene.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion.h"
#include "battle/tag/relay.h"
#include "battle/tag/revive.h"
#include "cameras/battle_camera.h"
#include "effects/detection.h"
#include "effects/hits.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "stages/stage.h"
#include "sys/heap.h"

static void updateFighters()
{
    BtlChars_UpdateInput();
    TagFusion_Update();
    TagAssist_Update();
    TagRelay_Update();
    TagRevive_Update();
    Heap_TagCheck(10);
    BtlChars_UpdateMain();
    Heap_TagCheck(1);
}

static void updateScene()
{
    BtlScene_Update();
    Heap_TagCheck(2);
    EftDet_Update();
    Heap_TagCheck(3);
    BtlScene_PostUpdate();
    BtlChars_PostScene();
    Heap_TagCheck(4);
    BtlScene_CheckStageChange();
    BtlLoad_PollCharaRequest();
    BtlLoad_PollObjectRequest();
    BtlStage_Update();
    Heap_TagCheck(5);
}

// Both are updated in every frame, whether both are drawn or not.
static i32 updateCameras()
{
    for (i32 view = 0; view < 2; view++) {
        // BtlCam_UpdateView works on the selected view, so the selection has to come first.
        BtlCam_SelectView(view);
        BtlCam_UpdateView(view);
    }
    return BtlCam_UpdateOverride();
}

static void updateVisibility(bool isSplit)
{
    if (!isSplit) {
        BtlObj_UpdateVisibility(0);
        BtlObj_FinishVisibility(0);
        return;
    }
    for (i32 view = 0; view < 2; view++) {
        // Each view must be current and applied before its visibility is worked out.
        BtlCam_SelectView(view);
        BtlCam_ApplyView(0);
        BtlObj_UpdateVisibility(view);
    }
    BtlObj_FinishVisibility(1);
}

i32 Battle_Update()
{
    Heap_TagCheck(0);
    updateFighters();
    updateScene();
    const i32 isOverridden = updateCameras();
    BtlChars_EndFrame();
    Heap_TagCheck(6);
    BtlObj_UpdateAll();
    // An override fills the whole screen, so even a split battle is then handled as one view.
    updateVisibility(Battle_IsSplitScreen() && !isOverridden);
    BtlScene_SetSingleView(isOverridden);
    // Returns 0 while one camera has taken over, otherwise 1.
    return !isOverridden;
}
