/*
 * Shows two pictures of one texture set through a small tree of HUD nodes. The second node's
 * update makes the lower picture pulse, and its draw leaves that picture out in replays.
 * HudCaption_Init must run before the rest, and HudCaption_Reset only starts the pulse afresh.
 */
#include "hud/caption.h"

#include "battle/game.h"
#include "hud/node.h"
#include "hud/sprites.h"
#include "sys/heap.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/ramp.h"

namespace {

enum Sprite : i32 { kUpper, kLower, kSprites };

struct HudCaptionWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kSprites];
    HudNode nodes[2];
    Ramp pulseRamp;
};

} // namespace

static Ref<HudCaptionWork> gHudCaption;

static void HudCaption_Update(HudNode *)
{
    Ramp *ramp = &gHudCaption->pulseRamp;
    // Starting the ramp again whenever it ends repeats the pulse.
    if (Ramp_Step(ramp))
        Ramp_Start(ramp, 1.0_r, 0.0_r, 1.0_r);
    const Real half = ramp->value * kPi;
    // One run of the ramp is a full sine wave between 64 and 128: 96 at 0, 128 at a quarter, 64 at
    // three quarters. It ends at 96 again, so the restart doesn't show.
    const Real alpha = (Mathf_Sin(half + half) + 1.0_r) * 0.5_r * 64.0_r + 64.0_r;
    HudSprite_SetColor(&gHudCaption->sprites[kLower], 255, 255, 255, i32(alpha));
}

static void HudCaption_Draw(HudNode *)
{
    if (!BtlGame_IsReplay())
        HudSprite_Draw(&gHudCaption->sprites[kLower], gHudCaption->texSet, kHudPaint);
    HudSprite_Draw(&gHudCaption->sprites[kUpper], gHudCaption->texSet, kHudPaint);
}

void HudCaption_Init(Ref<HudNode> *root, TexSet *set)
{
    // The first node is only the root of the second, which does all the work.
    static constexpr HudNodePlan kPlan[] = {
        {0, 0, {}, {1}, nullptr, nullptr},
        {0, 0, {}, {}, HudCaption_Update, HudCaption_Draw},
    };
    gHudCaption = Heap_New<HudCaptionWork>();
    gHudCaption->texSet = set;
    HudSprite *sprites = gHudCaption->sprites;
    HudSprite_InitTex(&sprites[kUpper], set, 0, 0);
    HudSprite_Move(&sprites[kUpper], 240, 19);
    HudSprite_InitTex(&sprites[kLower], set, 1, 0);
    HudSprite_Move(&sprites[kLower], 0, 386);
    HudNode_Build(gHudCaption->nodes, sprites, kPlan);
    *root = gHudCaption->nodes;
}

void HudCaption_Term()
{
    Heap_Free(gHudCaption);
    gHudCaption = nullptr;
}

void HudCaption_Reset()
{
    gHudCaption->pulseRamp = {};
}
