/*
 * Plays the scene behind the wishes as a chain of steps. The balls glow through the first camera
 * run, the wizard takes their place and stays until the screen asks the scene to leave, then the
 * balls return for the second run and the picture fades out. Init must come first, and loads the
 * files through a blocking job. An update then runs the step with its sounds, the camera, the
 * objects and the drawing, in that order. The step stays inside the sequence, while the state is
 * what the wish screen reads and asks to change.
 */
#include "modes/wish/scene.h"

#include "battle/scene.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "models/draw.h"
#include "objects/look.h"
#include "objects/object.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "stages/filters/blur.h"
#include "stages/filters/cross_fade.h"
#include "stages/filters/filters.h"
#include "stages/filters/warp.h"
#include "stages/model.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/heap.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/screen/fade.h"
#include "sys/screen/loading.h"

Ref<QorinSceneWork> gQorinScene;

namespace {

constexpr i32 kFirstStage = 1558;
constexpr i32 kOnce = 1, kLoop = 2;

constexpr Real kWizardGlow = 64.0_r, kWizardSeconds = 2.0_r;
constexpr Real kBallsGlow = 127.0_r, kBallsSeconds = 0.5_r;
constexpr Real kBurst = 354.0_r; // the time of the first camera run at which the balls burst into light

struct Kind {
    i32 wizard, balls; // their models' files
    Real position[3];  // of the camera that looks at the wizard
    Real degrees[3];
};
constexpr Kind kKinds[] = {
    {3388, 3398, {0.86_r, -90.987_r, -19.111_r}, {10.72_r, 0.0_r, 0.0_r}},
    {3389, 3398, {-0.891_r, -169.736_r, -33.271_r}, {16.778_r, -0.823_r, 0.0_r}},
    {3397, 3399, {-0.399_r, -2.547_r, -10.358_r}, {5.142_r, 3.569_r, 0.0_r}},
};

// The order counts, as playSounds() compares steps with kSummon. kSayGoodbye lasts a single
// update.
enum Step : i32 { kBegin, kSummon, kGrant, kSayGoodbye, kLeave, kFadeOut, kEnded };

const Kind &kind()
{
    return kKinds[gQorinScene->kind];
}

i32 request(i32 model)
{
    return BtlRes_Request(0, model, BtlResFile::kNone, BtlResFile::kNone);
}

BtlObj *create(i32 type, const QorinFigure &figure)
{
    const BtlResSlot *files = BtlRes_GetSlot(figure.files);
    BtlObj *object = BtlObj_Get(BtlObj_Create(type, files, 1));
    // The steps use both objects without asking, so a model that yields none is refused here.
    if (!object)
        File_Refuse(files->model.data);
    return object;
}

// The job's step. The first call sends the requests, later ones return 0 while files are still
// coming, and the call that finds them done creates the objects and returns 1.
i32 load(Job *)
{
    constexpr i32 kModel = 3;
    QorinSceneWork *scene = gQorinScene;
    if (!scene->isRequested) {
        scene->isRequested = 1;
        gCommonRes->stage = static_cast<u8 *>(File_Request(kFirstStage + scene->kind, nullptr));
        scene->wizard.files = request(kind().wizard);
        scene->balls.files = request(kind().balls);
        return 0;
    }
    if (!File_UpdateRequests())
        return 0;
    scene->wizard.object = create(BtlObj::kEffect, scene->wizard);
    scene->balls.object = create(kModel, scene->balls);
    return 1;
}

// One to the balls, one away.
void startNextCamera()
{
    QorinSceneWork *scene = gQorinScene;
    // Both runs belong to the wizard's model, even the one that shows the balls leaving. The index
    // moves on even if a run is missing, and the camera then stays as it was.
    auto *camera = reinterpret_cast<CamAnim *>(scene->wizard.object->files.cameras[scene->nextCamera++].get());
    if (!camera)
        return;
    DemoCam_SetAnim(camera);
    DemoCam_SetTime(0.0_r);
    DemoCam_StartAuto();
}

bool isCameraDone()
{
    return DemoCam_GetTime() >= DemoCam_GetLength();
}

void setGlow(const QorinFigure &figure)
{
    BtlObj_SetAlphaBias(figure.object, i32(figure.glow.value));
}

void pulse(QorinFigure *figure, Real peak, Real seconds)
{
    // When a ramp ends, the next one goes the other way: the balls rise from 0 to 127 in 0.5
    // seconds, then sink to 0 again. The comparison needs a ramp to land exactly on 0.
    if (Ramp_Step(&figure->glow))
        Ramp_Start(&figure->glow, seconds, figure->glow.value, figure->glow.value == 0.0_r ? peak : 0.0_r);
    setGlow(*figure);
}

// The alphas of the middle, the corners and every pass.
void blur(const Vec4 &center, Real middle, Real ring, Real corners, Real pass)
{
    const Real alphas[] = {middle, ring, corners, pass};
    for (i32 i = 0; i < 4; i++)
        StgBlur_SetColor(0, i, 128, 128, 128, static_cast<u32>(i32(alphas[i])));
    StgBlur_SetCenter(0, &center, 0);
}

void crossFade(Real seconds)
{
    ScrXfade_RequestCapture();
    ScrXfade_Start(1, seconds);
}

void begin()
{
    Mtx origin;
    Mtx_StoreIdentity(&origin);
    startNextCamera();
    for (QorinFigure *figure : {&gQorinScene->wizard, &gQorinScene->balls}) {
        figure->object->flags &= ~BtlObj::kMayBeSeenThrough;
        BtlObjXf_SetMtx(figure->object, &origin);
        BtlObjAnim_PlayModel(figure->object, 0, kLoop);
    }
    BtlObj_SetAlphaBias(gQorinScene->wizard.object, i32(kWizardGlow));
    Ramp_Start(&gQorinScene->balls.glow, kBallsSeconds, 0.0_r, kBallsGlow);
    setGlow(gQorinScene->balls);
}

// Swaps the balls for the wizard within one update, under a cross fade. The state set at the end
// is what lets the wish screen open its windows and greet the player.
void appear()
{
    constexpr Real kRadian = Real::fromBits(0x3C8EFA35);
    QorinSceneWork *scene = gQorinScene;
    BtlObjAnim_PlayModel(scene->wizard.object, 1, kLoop);
    Ramp_Start(&scene->wizard.glow, kWizardSeconds, kWizardGlow, 0.0_r);
    scene->balls.object->flags &= ~BtlObj::kShown;

    const Real *place = kind().position, *degrees = kind().degrees;
    const Vec4 position = {place[0], place[1], place[2], 1.0_r};
    // The table holds degrees and the pose takes radians: 10.72 becomes about 0.187.
    const Vec4 rotation = {degrees[0] * kRadian, degrees[1] * kRadian, degrees[2] * kRadian, 1.0_r};
    DemoCam_SetFixedPose(&position, &rotation);
    DemoCam_AddShake(1.0_r);
    const ScrWarpReq ripple = {0, {0.0_r, position.y, 0.0_r, 1.0_r}, 3.8_r, 10.0_r, 50.0_r, 10.0_r, 0.5_r};
    ScrWarp_Spawn(&ripple);
    crossFade(0.5_r);
    scene->state = kSceneReady;
}

void shimmer()
{
    pulse(&gQorinScene->wizard, kWizardGlow, kWizardSeconds);
    const Real shake = DemoCam_GetShakeTime();
    // The blur weakens with the shake: at a shake time of 0.5 the ring is 26, the corners 64 and
    // the pass 48.
    blur({0.0_r, -0.3_r, 0.55_r, 1.0_r}, 0.0_r, 52.0_r * shake, 128.0_r * shake, 96.0_r * shake);
}

void sayGoodbye()
{
    QorinSceneWork *scene = gQorinScene;
    DemoCam_ClearFixed();
    startNextCamera();
    scene->wizard.object->flags &= ~BtlObj::kShown;
    scene->balls.object->flags |= BtlObj::kShown;
    BtlObjAnim_PlayModel(scene->balls.object, 1, kOnce);
    BtlObj_SetAlphaBias(scene->balls.object, i32(kBallsGlow));
}

i32 summon()
{
    pulse(&gQorinScene->balls, kBallsGlow, kBallsSeconds);
    if (DemoCam_GetTime() >= kBurst)
        blur({0.0_r, 0.0_r, 1.0_r, 1.0_r}, 0.0_r, 0.0_r, 128.0_r, 64.0_r);
    if (!isCameraDone())
        return kSummon;
    appear();
    // Done in the same update, so that the blur of the burst is replaced before the wizard is
    // first drawn.
    shimmer();
    return kGrant;
}

i32 grant()
{
    shimmer();
    if (gQorinScene->state != kSceneLeaves)
        return kGrant;
    // Takes up the request, so the screen no longer finds the scene ready. The balls come back in
    // the next update, which leaves playSounds() one update in which to see kSayGoodbye.
    gQorinScene->state = kSceneRuns;
    crossFade(1.0_r);
    return kSayGoodbye;
}

i32 leave()
{
    if (!isCameraDone())
        return kLeave;
    Fade_Start(kFadePicture, kFadeToColour, 1.0_r);
    return kFadeOut;
}

// Returns the next step.
i32 runStep(i32 step)
{
    switch (step) {
    case kBegin:
        begin();
        return kSummon;
    case kSummon:
        return summon();
    case kGrant:
        return grant();
    case kSayGoodbye:
        sayGoodbye();
        return leave();
    case kLeave:
        return leave();
    default:
        return Fade_IsDone(kFadePicture) ? kEnded : kFadeOut;
    }
}

// Two at a time are louder than one can be.
void playSound(i32 effect, i32 volume)
{
    Snd_PlaySeEx(kSndFrontEnd, effect, volume, 0, 0);
    Snd_PlaySeEx(kSndFrontEnd, effect, volume, 0, 0);
}

void playHeartbeat(Real time)
{
    // The volume falls as the run goes on, from 127 at time 0 to 63 at time 210. The burst at 354
    // ends the heartbeat before the volume could reach zero.
    constexpr i32 kFrames = 27, kBeat = 61;
    constexpr Real kSilence = 420.0_r;
    if (gQorinScene->frame % kFrames == 0)
        playSound(kBeat, i32((1.0_r - time / kSilence) * 127.0_r));
}

void playSounds()
{
    constexpr Real kFlight = 322.0_r;
    // Cues are taken in order, at most one per update. The second is taken just before
    // sayGoodbye() sets the camera's time back to 0, so the third is measured in the second run.
    const struct {
        i32 effect;
        bool isDue;
    } cues[] = {
        {62, DemoCam_GetTime() >= kBurst},
        {63, gQorinScene->step == kSayGoodbye},
        {64, DemoCam_GetTime() >= kFlight},
    };
    i32 *cue = &gQorinScene->cue;
    // If the first run ends before the burst is heard, the cue stays 0 and the later sounds are
    // left out too.
    if (*cue == 0 && gQorinScene->step > kSummon)
        return;
    if (*cue < 3 && cues[*cue].isDue)
        playSound(cues[(*cue)++].effect, 127);
    else if (*cue == 0)
        playHeartbeat(DemoCam_GetTime());
}

void runSequence()
{
    QorinSceneWork *scene = gQorinScene;
    if (scene->step != kEnded)
        scene->step = runStep(scene->step);
    // Tested anew instead of in an else, so the update that ends the sequence also reports it.
    if (scene->step == kEnded)
        scene->state = kSceneOver;
    else
        playSounds();
}

void updateWorld()
{
    BtlObj_UpdateAll();
    BtlObj_UpdateVisibility(0);
    BtlObj_FinishVisibility(0);
    BtlStage_Update();
    BtlScene_Update();
    gQorinScene->frame++;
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
    StgFx_DrawPost();
    StgFx_DrawOverlay();
}

} // namespace

void QorinScene_Init(i32 kind)
{
    // A pause left set would keep runSequence() from being called.
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    gQorinScene = Heap_New<QorinSceneWork>();
    // load() chooses its files by the kind and creates objects, so both this and BtlObj_Init must
    // come before the job runs.
    gQorinScene->kind = kind;
    gQorinScene->loading.step = load;
    BtlObj_Init(0);
    BtlObj_SetDefaultStep(2.0_r);
    Job_Clear();
    Job_Push(&gQorinScene->loading);
    Load_RunBlocking();

    Battle_ClearWork();
    DemoCam_Init();
    View_Apply(&gDemoCam->view, 1); // for models without a camera
    StgModel_InitStage();
    StgFx_Init();
    Ot_Init();
    BtlScene_Init(kLayerStage);
    Fade_Start(kFadePicture, kFadeToPicture, 1.0_r);
}

void QorinScene_Term()
{
    Heap_Free(gQorinScene);
    gQorinScene = nullptr;
    File_CancelRequests();
    Job_Clear();
    BtlObj_Term();
    DemoCam_Term();
    StgFx_Term();
    BtlStage_Term();
    BtlScene_Term();
    Ot_Term();
    Dma_ResetBuffers();
    Adx_StopAll();
    Heap_Free(gCommonRes->stage);
    gCommonRes->stage = nullptr;
    Fade_ResetAll();
}

void QorinScene_Update()
{
    // A pause holds the steps, the sounds and the objects, while the camera and the drawing go on.
    const bool isPaused = gBattleWork.flags & BattleWork::kPaused;
    if (!isPaused)
        runSequence();
    if (DemoCam_IsActive())
        DemoCam_Update();
    if (!isPaused)
        updateWorld();
    draw();
}

i32 QorinScene_GetState()
{
    return gQorinScene->state;
}

void QorinScene_SetState(i32 state)
{
    // A request to leave is dropped unless the scene is ready, so asking too early has no effect
    // later. Other states are written as given.
    if (state != kSceneLeaves || gQorinScene->state == kSceneReady)
        gQorinScene->state = state;
}
