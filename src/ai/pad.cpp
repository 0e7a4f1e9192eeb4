/*
 * Turns the numbered buttons and stick values that a command asks for into the game's own button
 * word and a smoothed stick. BtlAiPad_Set adds to the buttons already in the pad, so they pile up
 * until BtlAiPad_Clear empties it. Mashing rests on a bit in each button's state that
 * BtlAiPad_EndFrame flips, so that has to run once a frame, after the frame's input is set.
 */
#include "ai/pad.h"

#include "ai/record.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// The stick's history goes even with keep, so smoothing starts again from the centre. What keep
// saves is the rhythm of mashing and the memory of buttons already pressed once.
void BtlAiPad_Clear(BtlAiPadState *pad, i32 keep)
{
    pad->buttons = 0;
    pad->stickX = pad->stickY = pad->prevX = pad->prevY = 0.0_r;
    if (keep)
        return;
    std::ranges::fill(pad->states, 0);
    pad->countdown = 0;
}

u32 BtlAiPad_AddButtons(u32 buttons, u32 mask)
{
    // The place in this list is the button's bit in the mask: 1 << 3 gives strike, while bit 10
    // adds nothing by itself.
    constexpr u32 kWords[BtlAiPadState::kButtons] = {button(kButtonGuard),
                                                     button(kButtonDash),
                                                     button(kButtonBlast),
                                                     button(kButtonStrike),
                                                     kUp,
                                                     kDown,
                                                     kLeft,
                                                     kRight,
                                                     button(kButtonSearch),
                                                     button(kButtonCharge),
                                                     0,
                                                     button(kButtonRise),
                                                     button(kButtonSink),
                                                     button(kButtonChange)};

    for (i32 i = 0; i < BtlAiPadState::kButtons; i++)
        if (mask >> i & 1)
            buttons |= kWords[i];
    return buttons;
}

static u32 pressed(BtlAiPadState *pad, u32 held, u32 mashed, u32 once)
{
    u32 mask = held;
    for (i32 i = 0; i < BtlAiPadState::kButtons; i++) {
        const u32 button = 1u << i;
        u32 *state = &pad->states[i];
        if (once & button && !(*state & BtlAiPadState::kPressedOnce)) {
            mask |= button;
            *state |= BtlAiPadState::kPressedOnce;
        }
        // After a full clear the bit is off, so a mashed button is down in the first frame, up in
        // the second and down in the third.
        if (!(*state & BtlAiPadState::kReleased))
            mask |= mashed & button;
    }
    return mask;
}

// Words that stand for several buttons of a person's pad.
static void addCode(BtlAiPadState *pad, i32 type)
{
    constexpr u32 kCodes[] = {0, button(kButtonChooseUp), button(kButtonChooseDown)};
    constexpr u32 kBetween = button(kButtonChooseLeft);
    constexpr i32 kLatch = 3, kLatchFrames = 2;

    if (type == 1 || type == 2)
        pad->buttons = pad->states[BtlAiPadState::kCodes] & BtlAiPadState::kReleased ? kBetween : kCodes[type];
    u32 *latch = &pad->states[3];
    if (type != kLatch || *latch & BtlAiPadState::kLatched)
        return;
    pad->countdown = kLatchFrames;
    *latch |= BtlAiPadState::kLatched;
    pad->buttons &= ~kPadRush;
}

void BtlAiPad_Set(BtlAiSide *side, u32 held, u32 mashed, u32 once, i32 type, Real x, Real y)
{
    constexpr u32 kChordHeld = 1 << 9 | 1 << 10, kChordMashed = 1 << 13;

    BtlAiPadState *pad = &side->pad;
    pad->buttons = BtlAiPad_AddButtons(pad->buttons, pressed(pad, held, mashed, once));
    // Tests the masks asked for, not what pressed() let through, so switch stays down between
    // mashes too. It replaces all buttons gathered so far.
    if ((held & kChordHeld) == kChordHeld && mashed & kChordMashed)
        pad->buttons = button(kButtonSwitch);
    addCode(pad, type);
    // Half new, half old: from the centre, x = 1 gives 0.5 and then, unless the pad is cleared,
    // 0.75.
    pad->prevX = pad->stickX = (x + pad->prevX) * 0.5_r;
    pad->prevY = pad->stickY = (y + pad->prevY) * 0.5_r;
    BtlAiPad_TrackStill(side);
}

void BtlAiPad_TrackStill(BtlAiSide *side)
{
    constexpr u32 kMovement = button(kButtonDash) | button(kButtonRise) | button(kButtonSink);
    constexpr i32 kPatience = 30;

    BtlAiMoveWork *move = &side->move;
    if (!(side->pad.buttons & kMovement)) {
        move->stillFrames = 0;
        move->moveFlags &= ~BtlAiMoveWork::kStalled;
        return;
    }
    Vec4 position;
    BtlCharApi_GetPos(side->objId, &position);
    // The count is compared before it grows, so the 31st short step sets the flag. A step is
    // measured from the last call that had a movement button down.
    if (Vec3_Dist(&position, &move->stillPos) < BtlCharApi_GetRadius(side->objId) && move->stillFrames++ >= kPatience)
        move->moveFlags |= BtlAiMoveWork::kStalled;
    move->stillPos = position;
}

void BtlAiPad_EndFrame(BtlAiPadState *pad)
{
    if (pad->countdown > 0)
        pad->countdown--;
    for (u32 &state : pad->states)
        state ^= BtlAiPadState::kReleased;
}
