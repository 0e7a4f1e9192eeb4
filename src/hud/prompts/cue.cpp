// The button that lets the story go on.
#include "hud/hud.h"
#include "hud/prompts.h"
#include "hud/prompts/record.h"

static constexpr Real kFadeTime = 0.28_r;

void HudPrompt_UpdateCue(HudNode *node)
{
    // Both sides share one cue. Were it updated in the second side's turn too, its ramps would run
    // twice as fast.
    if (gHudPrompt->side != 0)
        return;
    i32 *state = &gHudPrompt->cue;
    const bool moves = *state == HudPromptWork::kCueAppears || *state == HudPromptWork::kCueLeaves;
    // The ramp is stepped only while the cue comes or goes; its value then holds for the other
    // states.
    if (moves && HudRamp_Step(&gHudPrompt->cueRamp))
        *state = *state == HudPromptWork::kCueAppears ? HudPromptWork::kCueShown : HudPromptWork::kCueGone;
    HudNode_Show(node, *state != HudPromptWork::kCueGone);
    if (*state == HudPromptWork::kCueGone)
        return;

    constexpr Real kSize = 1.2_r;
    const bool isDim = gHudPrompt->isCueDim;
    const Real shown = gHudPrompt->cueRamp.value, alpha = isDim ? shown * 0.5_r : shown;
    const Real ring = HudPrompt_RunRing(&gHudPrompt->cueRingRamp);
    // A dim cue keeps its ring at a fixed size, but the ring's ramp runs on, so the swelling goes
    // on in step when the cue lights up.
    HudPrompt_PlaceRing(kCueRing, kCueRingPicture, isDim ? kSize : ring * kSize);
    HudPrompt_SetAlpha(kCueRing, alpha);

    HudSprite *icon = HudPrompt_GetSprite(kCueIcon);
    HudPrompt_SetCueIcon(icon);
    HudSprite_Scale(icon, kSize, kSize);
    HudSprite_Move(icon, 2, 0);
    HudPrompt_SetAlpha(kCueIcon, alpha);
}

void HudPrompt_DrawCue(HudNode *)
{
    if (gHudPrompt->side != 0)
        return;
    HudPrompt_Draw(kCueRing);
    HudPrompt_DrawIcon(HudPrompt_GetSprite(kCueIcon));
}

// A cue that is leaving doesn't count, so HudPrompt_ShowCue can bring it back, from alpha 0.
// Repeated calls to show or hide don't restart a fade.
static bool isCueThere()
{
    return gHudPrompt->cue == HudPromptWork::kCueAppears || gHudPrompt->cue == HudPromptWork::kCueShown;
}

void HudPrompt_ShowCue()
{
    if (isCueThere())
        return;
    gHudPrompt->cue = HudPromptWork::kCueAppears;
    Ramp_Start(&gHudPrompt->cueRamp, kFadeTime, 0.0_r, 1.0_r);
    HudPrompt_StartRing(&gHudPrompt->cueRingRamp);
}

void HudPrompt_HideCue()
{
    if (!isCueThere())
        return;
    gHudPrompt->cue = HudPromptWork::kCueLeaves;
    Ramp_Start(&gHudPrompt->cueRamp, kFadeTime, 1.0_r, 0.0_r);
}

void HudPrompt_SetCueDim(i32 canAct)
{
    // The argument is turned round: 0 dims the cue to half its alpha.
    gHudPrompt->isCueDim = !canAct;
}
