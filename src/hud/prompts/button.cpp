// The button that a fighter has to press now, at the lower corner of his side.
#include "hud/hud.h"
#include "hud/prompts.h"
#include "hud/prompts/record.h"

#include <algorithm>

namespace {

constexpr i32 kAlternativeLayout = 1; // without a stick to turn
constexpr i32 kTurns = 8;
constexpr Real kFadeTime = 0.28_r;

// While the prompt fades, only appearRamp runs here, so the icon, arrow and stick don't move until
// it is fully there. When the ramp ends, kAppears becomes kShown and kLeaves becomes kGone.
void advance(HudButtonPrompt *prompt)
{
    if (prompt->state != HudButtonPrompt::kShown) {
        if (!HudRamp_Step(&prompt->appearRamp))
            return;
        const bool isThere = prompt->state == HudButtonPrompt::kAppears;
        prompt->state = isThere ? HudButtonPrompt::kShown : HudButtonPrompt::kGone;
        // During the fade in turn was -1, for which setStick shows kStickPicture, the one picture
        // that the turning itself doesn't use.
        prompt->turn = 0;
        return;
    }
    if (Hud_IsPaused())
        return;
    switch (prompt->kind()) {
    case HudButtonPrompt::kAgainAndAgain:
        // chooseFrame compares this timer with the frame's duration and sets it back. Held and
        // timed buttons leave it at 0, so they stay on the frame they were given.
        prompt->icon.timer++;
        break;
    case HudButtonPrompt::kInTime:
        HudPrompt_RunArrow(&prompt->arrowRamp);
        prompt->icon.frame = HudPrompt_GetArrow(&prompt->arrowRamp) > kArrowPresses;
        break;
    case HudButtonPrompt::kStick:
        prompt->turn = (prompt->turn + 1) % kTurns;
        break;
    default:
        break;
    }
}

// The pictures show half a turn; the rest is its mirror image.
void setStick(const HudButtonPrompt &prompt)
{
    const bool isBack = prompt.turn >= kTurns / 2;
    // Turn 2 shows picture 1 + 1 + 2 = 4, and turn 6 shows 1 + 1 + (8 - 6) = 4 again, mirrored.
    HudPrompt_Place(kButton, kStickPicture + 1 + (isBack ? kTurns - prompt.turn : prompt.turn));
    HudSprite_SetMirror(HudPrompt_GetSprite(kButton), Hud_IsLeft(gHudPrompt->side) == isBack);
}

void setButton(HudButtonPrompt *prompt)
{
    constexpr Real kSize = 1.44_r;
    HudSprite *button = HudPrompt_GetSprite(kButton);
    HudPrompt_ApplyButton(button, &prompt->icon, prompt->layout, static_cast<i32>(prompt->type % 4));
    HudSprite_Scale(button, kSize, kSize);
    HudSprite_SetMirror(button, !Hud_IsLeft(gHudPrompt->side)); // the whole node is
}

void setArrow(const HudButtonPrompt &prompt, Real alpha)
{
    constexpr i32 kAbove = -24;
    const bool hasArrow = prompt.kind() == HudButtonPrompt::kHeld || prompt.kind() == HudButtonPrompt::kInTime;
    const Real near = HudPrompt_GetArrow(&prompt.arrowRamp);
    HudSprite *arrow = HudPrompt_Place(kArrow, kArrowPicture);
    // At near 0 the arrow stands at -24 - 16 = -40, at 0.5 at -32, and at 1 it arrives at -24.
    HudSprite_Move(arrow, 0, kAbove + i32((1.0_r - std::clamp(near, 0.0_r, 1.0_r)) * kArrowWay));
    const Real seen = near < 1.0_r ? alpha * near : alpha;
    // The square keeps the arrow faint until it is close: 0.5 gives 0.25. Below 0 the second
    // factor is 0, or squaring a negative value would make the arrow visible again.
    HudPrompt_SetAlpha(kArrow, seen * std::max(seen, 0.0_r));
    HudSprite_Show(arrow, hasArrow && prompt.state != HudButtonPrompt::kLeaves);
}

} // namespace

void HudPrompt_UpdateButton(HudNode *node)
{
    HudButtonPrompt *prompt = &gHudPrompt->buttons[gHudPrompt->side];
    if (prompt->state != HudButtonPrompt::kGone)
        advance(prompt);
    HudNode_Show(node, prompt->state != HudButtonPrompt::kGone);
    if (prompt->state == HudButtonPrompt::kGone)
        return;

    const bool isStick = prompt->kind() == HudButtonPrompt::kStick;
    const Real alpha = prompt->state == HudButtonPrompt::kShown ? 1.0_r : prompt->appearRamp.value;
    if (isStick)
        setStick(*prompt);
    else
        setButton(prompt);
    HudPrompt_SetAlpha(kButton, alpha);
    const Real ring = HudPrompt_RunRing(&prompt->ringRamp);
    HudPrompt_PlaceRing(kRing, kRingPicture, isStick ? ring * 1.2_r : ring);
    HudPrompt_SetAlpha(kRing, alpha);
    setArrow(*prompt, alpha);
}

void HudPrompt_DrawButton(HudNode *)
{
    HudPrompt_Draw(kRing);
    // The stick is one of the prompts' own pictures, while the buttons come from the icons of the
    // texts.
    if (gHudPrompt->buttons[gHudPrompt->side].kind() == HudButtonPrompt::kStick)
        HudPrompt_Draw(kButton);
    else
        HudPrompt_DrawIcon(HudPrompt_GetSprite(kButton));
    HudPrompt_Draw(kArrow);
}

// Asking again for the type that already runs changes only the layout. Another type starts the
// fade anew.
void HudPrompt_SetButton(i32 side, u32 type, i32 layout)
{
    HudButtonPrompt *prompt = &gHudPrompt->buttons[side];
    const bool isStick = type / 4 == HudButtonPrompt::kStick;
    if (type >= HudButtonPrompt::kTypes || (isStick && layout == kAlternativeLayout)) {
        HudPrompt_ClearButton(side);
        return;
    }
    prompt->layout = layout;
    const bool runs = prompt->state == HudButtonPrompt::kAppears || prompt->state == HudButtonPrompt::kShown;
    // A side shows a button or a command, not both. Even a command that is still fading keeps the
    // button away, so the caller has to ask again later.
    if ((runs && prompt->type == type) || gHudPrompt->commands[side].state != HudCommandPrompt::kGone)
        return;

    prompt->state = HudButtonPrompt::kAppears;
    prompt->type = type;
    prompt->turn = -1;
    prompt->icon = {};
    prompt->icon.frame = prompt->kind() == HudButtonPrompt::kHeld;
    prompt->icon.kind = HudIconAnim::kMoves;
    prompt->icon.loop = 1;
    Ramp_Start(&prompt->appearRamp, kFadeTime, 0.0_r, 1.0_r);
    HudPrompt_StartRing(&prompt->ringRamp);
    HudPrompt_StartArrow(&prompt->arrowRamp);
}

void HudPrompt_ClearButton(i32 side)
{
    HudButtonPrompt *prompt = &gHudPrompt->buttons[side];
    if (prompt->state != HudButtonPrompt::kAppears && prompt->state != HudButtonPrompt::kShown)
        return;
    // No update would finish the fade on a side that doesn't run, and its state would go on
    // blocking HudPrompt_SetCommand.
    if (!HudPrompt_Runs(side)) {
        *prompt = {};
        return;
    }
    prompt->state = HudButtonPrompt::kLeaves;
    Ramp_Start(&prompt->appearRamp, kFadeTime, 1.0_r, 0.0_r);
}
