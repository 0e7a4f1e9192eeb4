/*
 * Holds the record of the button, cue and command prompts, builds their nodes, and offers the
 * sprite and ramp helpers for them. HudPrompt_SelectSide chooses whose prompts the next update or
 * draw is for, so it must come before either. The root node slides all three prompts together by
 * one ramp.
 */
#include "hud/prompts.h"

#include "battle/setup.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/prompts/record.h"
#include "sys/heap.h"

#include <algorithm>

// Null before HudPrompt_Init and after HudPrompt_Term; of the functions here,
// Port_HudPromptVisible alone tests for that.
Ref<HudPromptWork> gHudPrompt;

HudSprite *HudPrompt_GetSprite(i32 sprite)
{
    return &gHudPrompt->sprites[sprite];
}

void HudPrompt_Draw(i32 sprite)
{
    HudSprite_Draw(HudPrompt_GetSprite(sprite), gHudPrompt->texSet, kHudPaint);
}

HudSprite *HudPrompt_Place(i32 number, i32 tex)
{
    HudSprite *sprite = HudPrompt_GetSprite(number);
    HudSprite_InitTex(sprite, gHudPrompt->texSet, tex, 0);
    HudSprite_Center(sprite);
    return sprite;
}

void HudPrompt_StartRing(Ramp *ramp)
{
    Ramp_Start(ramp, 0.1_r, 1.0_r, 0.0_r);
}

// Returns a size between 1.6 at ramp value 1 and 1.2 at 0, with a tenth of a second for each way.
Real HudPrompt_RunRing(Ramp *ramp)
{
    if (HudRamp_Step(ramp))
        HudRamp_SwingBack(ramp, 0.1_r);
    return ramp->value * 0.4_r + 1.2_r;
}

void HudPrompt_PlaceRing(i32 sprite, i32 tex, Real size)
{
    HudSprite *ring = HudPrompt_Place(sprite, tex);
    HudSprite_Scale(ring, size, size);
    HudSprite_Move(ring, 1, -2);
}

void HudPrompt_SetAlpha(i32 sprite, Real alpha)
{
    HudSprite_SetColor(HudPrompt_GetSprite(sprite), 128, 128, 128, i32(alpha * 128.0_r));
}

void HudPrompt_StartArrow(Ramp *ramp)
{
    Ramp_Start(ramp, 1.5_r, 1.0_r, 0.0_r);
}

// Starts over from 1 at the end, unlike the ring, which swings back.
void HudPrompt_RunArrow(Ramp *ramp)
{
    if (Ramp_Step(ramp))
        HudPrompt_StartArrow(ramp);
}

// Goes from 1.8 down to -0.8, past both ends of 0 to 1; a ramp value of 0.5 gives 0.5.
Real HudPrompt_GetArrow(const Ramp *ramp)
{
    return ramp->value * 2.6_r - 0.8_r;
}

static void HudPrompt_UpdateRoot(HudNode *root)
{
    const Ramp *ramp = &gHudPrompt->slideRamp;
    // Both sides share the ramp, so stepping it for each would double its speed in split screen.
    if (gHudPrompt->side == 0)
        HudRamp_Step(&gHudPrompt->slideRamp);
    // At 1 the prompts stand 256 pixels to the left and 224 down, at 0 in their place.
    HudNode_SetPos(root, i32(ramp->value * -256.0_r), i32(ramp->value * 224.0_r));
}

void HudPrompt_Init(Ref<HudNode> *root, TexSet *set)
{
    static constexpr HudNodePlan kPlan[] = {
        {0, 0, {}, {kButtonNode, kCueNode, kCommandNode}, HudPrompt_UpdateRoot, nullptr},
        {64, 384, {}, {}, HudPrompt_UpdateButton, HudPrompt_DrawButton},
        {256, 384, {}, {}, HudPrompt_UpdateCue, HudPrompt_DrawCue},
        {60, 400, {}, {}, HudPrompt_UpdateCommand, HudPrompt_DrawCommand},
    };
    // Checks only the count; the order of the rows must follow the node numbers.
    static_assert(std::size(kPlan) == kHudPromptNodes);
    gHudPrompt = Heap_New<HudPromptWork>();
    gHudPrompt->texSet = set;
    HudNode_Build(gHudPrompt->nodes, gHudPrompt->sprites, kPlan);
    *root = gHudPrompt->nodes;
}

void HudPrompt_Term()
{
    Heap_Free(gHudPrompt);
    gHudPrompt = nullptr;
}

void HudPrompt_Reset()
{
    std::fill_n(gHudPrompt->buttons, 2, HudButtonPrompt{});
    std::fill_n(gHudPrompt->commands, 2, HudCommandPrompt{});
    gHudPrompt->cue = HudPromptWork::kCueGone;
    gHudPrompt->slideRamp = {};
}

void HudPrompt_SelectSide(i32 side)
{
    gHudPrompt->side = side;
    Port_GsMarker(Hud_IsLeft(side) ? kMarkerHudLeft : kMarkerHudRight);
    HudNode_SetMirror(&gHudPrompt->nodes[kButtonNode], !Hud_IsLeft(side));
}

void HudPrompt_SlideOut(Real seconds)
{
    Ramp_Start(&gHudPrompt->slideRamp, seconds, 0.0_r, 1.0_r);
}

void HudPrompt_SlideIn(Real seconds)
{
    Ramp_Start(&gHudPrompt->slideRamp, seconds, 1.0_r, 0.0_r);
}

bool HudPrompt_Runs(i32 side)
{
    return side == 0 || Battle_IsSplitScreen();
}

// May be asked at any time, hence the null test. A negative side becomes a large u32 and gives 0
// as well. A command that is gone still counts while its nameRamp is above 0.
i32 Port_HudPromptVisible(u32 side)
{
    if (!gHudPrompt || side > 1)
        return 0;
    return gHudPrompt->buttons[side].state != HudButtonPrompt::kGone ||
           gHudPrompt->commands[side].state != HudCommandPrompt::kGone ||
           gHudPrompt->commands[side].nameRamp.value > 0.0_r;
}
