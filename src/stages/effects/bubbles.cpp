/*
 * Runs the bubbles of an underwater stage from a fixed pool of 100. Each update first lets the
 * bursts and surroundings emit, then moves the live bubbles and gives the ended ones back to the
 * free list; the later steps load the textures and draw squares that face the camera. Bursts are
 * started from outside by EftBubble_StartBurst and thin out over the next frames. Everything hangs
 * on gEftBubble, which is null when the task is gone.
 */
#include "stages/effects/bubbles.h"

#include "battle/fighter.h"
#include "battle/random.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "cameras/battle_camera.h"
#include "console/console.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/file/binding.h"
#include "stages/filters/view_copy.h"
#include "stages/stage.h"
#include "stages/water/reactions.h"
#include "sys/math/angles.h"
#include "sys/math/game_math.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// Of a fighter who plunges in.
struct Burst {
    i32 actor;
    Real strength; // bubbles in this frame
};

// The bursts are indexed by player number, not by actor.
struct Bubbles {
    EftTexSet<32> textures;
    Burst bursts[BtlSceneWork::kFighters];
    Real cameraTime; // 1 for the next bubble
    List free, live;
};

Ref<Bubbles> gEftBubble;

void init(BtlTask *task, void *)
{
    constexpr i32 kTextures = 18, kBubbles = 100;

    gEftBubble = EftKind_New<Bubbles>();
    EftPieces_Init<Bubble>(&gEftBubble->free, kBubbles);
    EftTexSet_Load(&gEftBubble->textures, StgFile_GetMember(kTextures));
    // Without a texture at kSmall, which needs at least six in the set, there is nothing to show
    // and the task ends at once.
    if (gEftBubble->textures.count <= BubbleStart::kSmall)
        BtlTask_SetDead(task);
}

void term(BtlTask *)
{
    // EftBubble_StartBurst tests this pointer to learn whether there are bubbles at all.
    gEftBubble = nullptr;
}

Real getSurface()
{
    constexpr Real kNone = 5.0_r;

    Real level;
    return BtlStage_GetWaterLevel(&level) ? level : kNone;
}

const View &getView(i32 view)
{
    // With a split screen each half has its own camera; otherwise `view` makes no difference.
    return StgView_AreHalves() ? gBtlCam->views[view].view : *gBtlCamView;
}

bool isUnderWater(i32 view)
{
    Real level;
    // Heights grow downwards, so an eye at or below the surface has the greater y. Without water
    // the answer is false.
    return BtlStage_GetWaterLevel(&level) && getView(view).eye.y >= level;
}

void updateBurst(Burst &burst)
{
    constexpr Real kWeakens = 8.0_r;

    if (burst.strength <= 0.0_r)
        return;
    EftBubble_EmitBurst(burst.actor, static_cast<i32>(burst.strength));
    // A strength of 50 asks for 50, 42, 34, 26, 18, 10 and 2 bubbles, 182 in seven frames; those
    // for which the pool has no room are dropped.
    burst.strength -= kWeakens;
}

void updateSurroundings()
{
    constexpr i32 kRarity = 120;

    if (isUnderWater(0)) {
        // Adds 0.0625 on average, so a bubble comes about every 16 frames. Taking off 1 below,
        // rather than starting again from 0, keeps the remainder.
        gEftBubble->cameraTime += Port_Rand() & 3 ? 0.05_r : 0.1_r;
        if (gEftBubble->cameraTime > 1.0_r) {
            gEftBubble->cameraTime -= 1.0_r;
            EftBubble_EmitCamera(getView(0));
        }
    }
    const i32 actor = gEftBubble->bursts[0].actor;
    if (BtlCharApi_IsInWater(actor))
        EftBubble_EmitBody(actor, kRarity, 0);
}

void move(BubbleStart *bubble)
{
    Vec3_Add(&bubble->position, &bubble->position, &bubble->velocity);
    // The drag is a negative part of the velocity: at -1/8, a speed of 0.8 is 0.7 in the next
    // frame. The place has already moved by the old velocity.
    Vec3_ScaleAdd(&bubble->velocity, &bubble->velocity, &bubble->velocity, bubble->drag);
    bubble->position.y += bubble->rise;
    bubble->rise += bubble->rise * bubble->riseGrowth;
    bubble->position.x += Mathf_CosFast(bubble->phase) * bubble->radius;
    bubble->position.z += Mathf_SinFast(bubble->phase) * bubble->radius;
    bubble->phase += bubble->phaseSpeed;
    // Kept within half a turn either way for the fast sine and cosine.
    if (bubble->phase > kPi)
        bubble->phase -= kTwoPi;
    bubble->alpha += bubble->fade;
}

// It has faded, reached the surface, or its camera has left the water.
bool hasEnded(const BubbleStart &bubble)
{
    // The top edge counts, not the middle, so a bubble never pokes out of the water.
    return bubble.alpha <= 0.0_r || bubble.position.y - bubble.size * 0.5_r < getSurface() ||
           (bubble.view != BubbleStart::kAllViews && !isUnderWater(bubble.view));
}

void update(BtlTask *)
{
    if (BtlScene_IsTimeStopped())
        return;
    // Bursts emit before the bubbles move, so new ones take their first step in the same frame.
    std::ranges::for_each(gEftBubble->bursts, updateBurst);
    if (BtlScene_IsSingleView()) {
        const PictureNumbers numbers; // there are bubbles only before a camera under water
        updateSurroundings();
    }
    EftPieces_ForEach<Bubble>(gEftBubble->live, [](Bubble *bubble) {
        move(&bubble->now);
        // The bubble leaves the live list while that list is being walked, so the walk must not
        // need it afterwards.
        if (hasEnded(bubble->now))
            EftPieces_Give(&gEftBubble->free, &gEftBubble->live, bubble);
    });
}

void postUpdate(BtlTask *)
{
    // No video memory is spent on textures while no bubble lives.
    if (!gEftBubble->live.count)
        return;
    for (i32 i = BubbleStart::kSmall; i <= BubbleStart::kOtherFoam; i++) {
        EftTex *texture = &gEftBubble->textures.entries[i];
        texture->tex0 = EftVram_AddTex(texture, 1, 0);
    }
}

void drawBubble(const BubbleStart &bubble, const Mtx &facing)
{
    Mtx placing = facing, turn;
    if (bubble.angle != 0.0_r) {
        Mtx_StoreIdentity(&turn);
        Mtx_RotateZ(&turn, &turn, bubble.angle);
        // The turn goes in before the facing, so the bubble spins in the plane of the picture.
        Mtx_Mul(&placing, &facing, &turn);
    }
    Mtx_SetTrans(&placing, &bubble.position);
    const auto &[corners] = EftSquare_Place(placing, bubble.size * 0.5_r, {128.0_r, 128.0_r, 128.0_r, bubble.alpha});
    // One corner far off the screen drops the whole square.
    if (!std::ranges::all_of(corners, EftStage_IsNearScreen))
        return;
    // The mean depth of the corners divided by 256, in one shift: four corners at 4096 add up to
    // 16384 and give row 16.
    const i32 row = (corners[0].xyz.z + corners[1].xyz.z + corners[2].xyz.z + corners[3].xyz.z) >> 10;
    EftPrim_DrawStrip(corners, 0, 0, row, gEftBubble->textures.entries[bubble.texture].tex0);
}

void draw(BtlTask *, i32)
{
    if (!EftStage_IsSeen())
        return;
    const i32 view = BtlScene_IsSecondView();
    const Mtx facing = EftPrim_GetFacing();
    EftStage_DrawInView([&] {
        EftPieces_ForEach<Bubble>(gEftBubble->live, [&](const Bubble *bubble) {
            if (bubble->now.view == view || bubble->now.view == BubbleStart::kAllViews)
                drawBubble(bubble->now, facing);
        });
    });
}

} // namespace

const BtlTaskClass gEftBubbleClass = {update, init, term, postUpdate, nullptr, draw};

void EftBubble_Add(const BubbleStart &start)
{
    if (auto *bubble = EftPieces_Take<Bubble>(&gEftBubble->free, &gEftBubble->live))
        bubble->now = start;
}

i32 EftBubble_StartBurst(i32 actor)
{
    constexpr Real kWeakest = 40.0_r, kStrongest = 60.0_r;

    const i32 player = BtlCharApi_GetPlayer(actor);
    // A burst that still has strength is not started anew, so repeated calls during one plunge do
    // nothing.
    if (!gEftBubble || player < 0 || player >= BtlSceneWork::kFighters || gEftBubble->bursts[player].strength > 0.0_r)
        return 0;
    // A speed of 10 gives 50; slower than 8 or faster than 12 makes no further difference.
    gEftBubble->bursts[player] = {actor, std::clamp(BtlCharApi_GetSpeed(actor) * 5.0_r, kWeakest, kStrongest)};
    return 1;
}
