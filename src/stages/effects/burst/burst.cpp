/*
 * Plays the burst between two stages as a task with its own camera, sounds and growing glow.
 * EftBurst_Start checks the transition file and leaves a request, which the layer's next update
 * turns into the task; EftBurst_End only raises a flag, which the task's next update obeys.
 * gEftBurstRes carries these flags and the file's data and is there without a burst, while
 * gEftBurst lives only as long as the task.
 */
#include "stages/effects/burst.h"

#include "battle/work.h"
#include "console/console.h"
#include "core/math/library.h"
#include "effects/camera.h"
#include "effects/layers.h"
#include "sound/sound.h"
#include "stages/effects/burst/model.h"
#include "stages/effects/burst/work.h"
#include "stages/effects/drawing.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"

EftBurstRes gEftBurstRes;
Ref<EftBurst> gEftBurst;

static constexpr i32 kFirstExplosion = 60;

static void init(BtlTask *, void *)
{
    gEftBurst = Heap_New<EftBurst>();
    gEftBurst->radius = 8.0_r;
    // Counted down only after frame 30, once the two fixed explosions have been played.
    gEftBurst->soundDelay = kFirstExplosion;
    gEftBurstRes.hasEnded = 0;
    EftCam_Start(gEftBurstRes.camera, -1);
    EftCam_SetHold(1);
}

static void term(BtlTask *)
{
    Heap_Free(gEftBurst);
    gEftBurst = nullptr;
}

static void end(BtlTask *task)
{
    BtlTask_SetDead(task);
    EftCam_Stop();
}

static void wobble()
{
    constexpr i32 kWaves = 6, kDegrees = 360;

    // 3 to 10 degrees in a frame, so the wobble never runs evenly.
    gEftBurst->wobbleAngle += 3 + (Port_Rand() & 7);
    if (gEftBurst->wobbleAngle > kDegrees)
        gEftBurst->wobbleAngle -= kDegrees;
    Real sum = 0.0_r;
    for (i32 wave = 1; wave <= kWaves; wave++)
        sum += Port_sinf(Real(wave * gEftBurst->wobbleAngle % kDegrees) * kBurstPi / 180.0_r);
    // The mean of six sines at one to six times the angle, so it stays between -1 and 1.
    gEftBurst->wobble = sum / Real(kWaves);
}

static void play(i32 sound, i32 pitch)
{
    Snd_PlaySeEx(kSndBattle, sound, 127, 64, pitch);
}

static void playSounds()
{
    constexpr i32 kExplosion = 74, kRumble = 71, kLow = -850, kHigher = -500;

    const i32 frame = gEftBurst->frame;
    if (frame == 7 || frame == 30)
        play(kExplosion, kLow);
    if (frame <= 30)
        return;
    // One chance in five at each full 60 frames.
    if (frame % 60 == 0 && Port_Rand() % 100 < 20)
        play(kRumble, kHigher);
    if (--gEftBurst->soundDelay <= 0) {
        play(kExplosion, kLow);
        // The next explosion follows after 60 to 139 updates.
        gEftBurst->soundDelay = kFirstExplosion + Port_Rand() % 80;
    }
}

static void update(BtlTask *task)
{
    constexpr Real kWidest = 50.0_r, kWidens = 0.4_r;

    // Asked before the pause, so that the burst can be ended while the battle is paused.
    if (gEftBurstRes.hasEnded) {
        end(task);
        return;
    }
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    EftBurst_SpawnPieces();
    // Comes to rest one past kFrames, while the pieces, wobble and sounds go on until the end is
    // asked for.
    if (gEftBurst->frame <= EftBurst::kFrames)
        gEftBurst->frame++;
    // From 8 to 50 takes about 105 updates.
    if (gEftBurst->radius < kWidest)
        gEftBurst->radius += kWidens;
    wobble();
    EftBurst_UpdatePieces();
    playSounds();
}

static void draw(BtlTask *, i32)
{
    // The end may be asked for after this frame's update, when the task is still there to be
    // drawn.
    if (gEftBurstRes.hasEnded)
        return;
    Gfx_AddDefaultEnv();
    EftStage_DrawInView([] {
        EftBurst_DrawModel();
        EftBurst_DrawPieces();
    });
}

static const BtlTaskClass gEftBurstClass = {update, init, term, nullptr, end, draw};

static void initLayer(BtlTask *task, void *)
{
    BtlTask_CreateChildList(task, 1, 0);
    gEftBurstRes.isRequested = gEftBurstRes.hasEnded = 0;
}

static void updateLayer(BtlTask *task)
{
    if (gEftBurstRes.isRequested)
        BtlTaskList_AddTail(task->children, &gEftBurstClass, nullptr);
    // Cleared here so that one request makes one task.
    gEftBurstRes.isRequested = 0;
}

const BtlTaskClass gEftBurstLayerClass = {updateLayer, initLayer, nullptr, nullptr, nullptr, nullptr};

bool EftBurst_Start()
{
    u8 *file = gCommonRes->stageTransition;
    if (!file)
        return false;
    auto *textures = Archive_GetEntry<TexSet>(file, 3);
    // The request is made only after both model and textures have passed, so a bad file never
    // starts the task.
    if (!EftBurst_BindModel(Archive_GetEntry<BurstModel>(file, 2)) || !TexSet_Bind(textures, textures) ||
        textures->count < kBurstImages) {
        File_LeaveOut(file, "what is seen on the way to another stage");
        return false;
    }
    gEftBurstRes.textures = textures;
    gEftBurstRes.camera = reinterpret_cast<CamAnim *>(Archive_GetEntry(file, 1));
    gEftBurstRes.isRequested = 1;
    gEftBurstRes.hasEnded = 0;
    return true;
}

i32 EftBurst_IsBusy()
{
    // Also zero between EftBurst_Start and the layer's next update, as there is no task yet.
    return gEftBurst && gEftBurst->frame < EftBurst::kFrames;
}

void EftBurst_End()
{
    gEftBurstRes.hasEnded = 1;
}
