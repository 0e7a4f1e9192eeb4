/*
 * Shows one fighter's model on a stage while the next one loads. There are two slots: one is on
 * the picture, the other takes the new model, and they change roles when that is ready.
 * ChrView_Show checks the file and pushes a job, which requests the model, creates its object and
 * at last shows it in place of the old one. One load exists at a time, so a new request or hiding
 * cancels the one under way. ChrView_Init has to run before everything else here, and ChrView_Term
 * stops the loads before it frees their buffers.
 */
#include "menus/viewer/viewer.h"

#include "battle/scene.h"
#include "battle/work.h"
#include "menus/roster.h"
#include "menus/viewer/camera.h"
#include "models/draw.h"
#include "objects/look.h"
#include "objects/object.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "sound/stream.h"
#include "stages/ambience.h"
#include "stages/file/record.h"
#include "stages/filters/filters.h"
#include "stages/model.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/heap.h"
#include "sys/screen/fade.h"
#include "sys/screen/loading.h"

#include <cstdio>

Ref<ChrView> gChrView;

namespace {

constexpr i32 kStageFile = 1561, kFirstMotion = 3900;
// The size of each slot's buffer and also the limit that ChrView_Show checks, so the two can't
// differ.
constexpr i32 kModelSize = 0xE7000;
constexpr i32 kStance = 7; // of the model's own motions; its data are in a file of their own
constexpr i32 kLoop = 2;

i32 loadStage(Job *)
{
    // The job is called again until the requests are done, so the file is requested only when
    // there is none yet.
    if (!gCommonRes->stage)
        gCommonRes->stage = static_cast<u8 *>(File_Request(kStageFile, nullptr));
    return File_UpdateRequests();
}

ChrViewSlot *loadingSlot()
{
    // Slot 1 while slot 0 is shown, otherwise slot 0, also when nothing is shown.
    return &gChrView->slots[gChrView->shown == 0];
}

// Leaves the slot's model buffer allocated for the next load. The resets mean that a second call
// finds no object to destroy.
void empty(ChrViewSlot *slot)
{
    if (slot->object != ChrViewSlot::kNone)
        BtlObj_Destroy(slot->object);
    slot->object = ChrViewSlot::kNone;
    Heap_Free(slot->motion);
    slot->motion = nullptr;
}

void emptyShown()
{
    if (gChrView->shown != ChrViewSlot::kNone)
        empty(&gChrView->slots[gChrView->shown]);
    gChrView->shown = ChrViewSlot::kNone;
}

i32 getModelFile(const ChrViewJob &job)
{
    return Klx_ModelFile(job.character, job.model, job.parts != 0);
}

// Players replace model files. Without one the stage shows alone, so that they can go back.
void refuseModel(i32 file)
{
    std::fprintf(stderr, "klw: the model file %d is empty, damaged or larger than %d bytes and isn't shown\n", file,
                 kModelSize);
    emptyShown();
    gChrView->isLoading = 0;
    gChrView->isVisible = 1;
}

i32 requestModel(ChrViewJob *job)
{
    BtlRes_LoadSingle(0, &loadingSlot()->files, getModelFile(*job));
    // A step moves the job on by raising this number; returning 0 keeps the job alive for the next
    // call.
    job->step++;
    return 0;
}

i32 createObject(ChrViewJob *job)
{
    if (!File_UpdateRequests())
        return 0;
    ChrViewSlot *slot = loadingSlot();
    constexpr i32 kModel = 3;
    slot->object = BtlObj_Create(kModel, &slot->files, 1);
    // A file of a fitting size can still fail to give an object. Returning 1 then ends the job,
    // with the slot already marked as empty.
    if (slot->object == ChrViewSlot::kNone) {
        refuseModel(slot->files.model.id);
        return 1;
    }
    slot->motion = static_cast<BtlMotion *>(File_TryLoad(kFirstMotion + job->character));
    BtlObj *object = BtlObj_Get(slot->object);
    // The motion has to be in its place before the stance is played from it.
    object->files.motions[BtlObjFiles::kMotions + kStance] = slot->motion;
    BtlObjAnim_PlayModel(object, kStance, kLoop);
    object->flags &= ~BtlObj::kMayBeSeenThrough;
    object->flags |= BtlObj::kFastChains; // menus have twice as many frames as battles
    // The old model may still be on the picture, so the new one stays hidden until showObject.
    BtlObj_SetPartVisible(object, 0, 0);
    job->frames = 1;
    job->step++;
    return 0;
}

void setupCamera(i32 character)
{
    const ChrTblEntry *fighter = ChrTbl_Get(character);
    OrbitCam_Place(fighter->viewHeight, fighter->viewDistance);
}

// The new model has moved for two frames, so that hair and cloth hang as they should.
i32 showObject(ChrViewJob *job)
{
    // The count starts at 1, so the first call waits at 2 and the second goes on at 3.
    if (++job->frames < 3)
        return 0;
    setupCamera(job->character);
    // Worked out before emptyShown, which resets shown: with slot 0 on the picture this is 1, but
    // afterwards the same test would give 0.
    const i32 slot = gChrView->shown == 0;
    BtlObj *object = BtlObj_Get(gChrView->slots[slot].object);
    BtlObj_SetPartVisible(object, 0, 1);
    // Bit 0 is left out, as part 0 was shown above. Parts of 0x12 show groups 4 and 1.
    for (i32 group = 4; group > 0; group--) {
        if (job->parts & 1u << group)
            BtlObj_SetPartVisible(object, group, 1);
    }
    emptyShown();
    gChrView->shown = slot;
    gChrView->isVisible = 1;
    gChrView->isLoading = 0;
    StgAmb_Start();
    return 1;
}

i32 stepLoad(Job *job)
{
    constexpr i32 (*kSteps[])(ChrViewJob *) = {requestModel, createObject, showObject};
    // The cast holds because this function is set as the step of a ChrViewJob alone. The last step
    // ends the job without raising the number, so the index stays within the table.
    auto *load = static_cast<ChrViewJob *>(job);
    return kSteps[load->step](load);
}

void draw()
{
    StgModel_Cull(gBtlCamView);
    StgModel_Draw(gBtlCamView);
    StgFx_DrawPreNoCheck();
    BtlObjDraw_Draw();
    Gfx_AddDefaultEnv();
    BtlScene_Draw(1);
    Ot_Draw();
}

} // namespace

void ChrView_Init()
{
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    gChrView = Heap_New<ChrView>();
    gChrView->shown = ChrViewSlot::kNone;
    for (ChrViewSlot &slot : gChrView->slots) {
        slot.object = ChrViewSlot::kNone;
        // Both buffers are taken once and stay until ChrView_Term, so changing models doesn't
        // allocate them anew.
        slot.files.model = {static_cast<u8 *>(Heap_Alloc(kModelSize, 64, 0, kHeapAnyRegion)), 0, -1, nullptr};
    }
    BtlObj_Init(0);
    BtlObj_SetDefaultStep(1.0_r);
    OrbitCam_Init();

    // The job can be a local, because the loading is run to its end before this function returns.
    Job stage = {0, loadStage};
    Job_Clear();
    Job_Push(&stage);
    Load_RunBlocking();

    StgModel_InitStage();
    StgAmb_Stop();
    StgFx_Init();
    Ot_Init();
    BtlScene_Init(kLayerStage);
    Fade_Start(kFadePicture, kFadeToPicture, 1.0_r);
}

void ChrView_Term()
{
    // Loads under way write into the slots' buffers, so they are stopped before those are freed.
    File_CancelRequests();
    Job_Clear();
    BtlObj_Term();
    for (const ChrViewSlot &slot : gChrView->slots) {
        Heap_Free(slot.motion);
        Heap_Free(slot.files.model.data);
    }
    Heap_Free(gChrView);
    gChrView = nullptr;
    StgFx_Term();
    BtlStage_Term();
    BtlScene_Term();
    Ot_Term();
    Dma_ResetBuffers();
    Adx_StopAll();
    Heap_Free(gCommonRes->stage);
    // loadStage requests the stage again only if this is null.
    gCommonRes->stage = nullptr;
    Fade_ResetAll();
}

void ChrView_Show(i32 character, i32 model, u32 parts)
{
    // Comes before the job is overwritten, since a running load still uses it and its slot.
    ChrView_CancelLoad();
    ChrViewJob *job = &gChrView->job;
    *job = {{0, stepLoad}, 0, 0, character, model, parts};
    const i32 file = getModelFile(*job), size = File_GetSize(file);
    // Tested before anything is requested, so a file that is too large never reaches the buffer.
    // The old model then goes too, and the stage stays.
    if (size <= 0 || size > kModelSize)
        return refuseModel(file);
    gChrView->isLoading = 1;
    Job_Push(job);
}

void ChrView_Hide()
{
    StgAmb_Stop();
    ChrView_CancelLoad();
    emptyShown();
    gChrView->isVisible = 0;
}

i32 ChrView_CancelLoad()
{
    if (!gChrView->isLoading)
        return 0;
    // The requests and the job go first, so that nothing fills the slot again while it is emptied.
    File_CancelRequests();
    Job_Clear();
    empty(loadingSlot());
    gChrView->isLoading = 0;
    return 1;
}

i32 ChrView_IsVisible()
{
    return gChrView->isVisible;
}

void ChrView_Update()
{
    OrbitCam_Update();
    // The flag is worked out anew each frame, so the stage follows isVisible without further
    // calls.
    gBtlStage->flags &= ~BtlStageRecord::kInactive;
    if (!gChrView->isVisible)
        gBtlStage->flags |= BtlStageRecord::kInactive;
    // Runs even while nothing is visible, so that a model still being prepared moves before it is
    // shown.
    BtlObj_UpdateAll();
    if (!gChrView->isVisible)
        return;
    BtlObj_UpdateVisibility(0);
    BtlObj_FinishVisibility(0);
    BtlStage_Update();
    BtlScene_Update();
    draw();
}
