#include "battle/fighter/input_build.h"

#include "actions/super/records.h"
#include "battle/fighter/input.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

static const i32 *buttonSettings(const BtlChar *fighter)
{
    return gSaveData->buttonMap[TagBattle_Active() ? fighter->pad : fighter->actor];
}

u32 BtlInput_GetKeyMask(const BtlChar *fighter, i32 function)
{
    constexpr u32 kKeys[] = {0x2000, 0x4000, 0x8000, 0x1000, 0x0400, 0x0100, 0x0800, 0x0200};

    const i32 *settings = buttonSettings(fighter);
    for (i32 key = 0; key < 8; key++)
        if (settings[key] == function)
            return kKeys[key];
    return 0;
}

// Where one of the game's buttons comes from: buttons of the pad, or a function that the player assigns to one.
struct ButtonSource {
    enum Kind : u8 { kPad, kFunction, kAnyFace };

    Kind kind;
    u32 value;
};

constexpr ButtonSource pad(u32 buttons)
{
    return {ButtonSource::kPad, buttons};
}

constexpr ButtonSource function(u32 number)
{
    return {ButtonSource::kFunction, number};
}

static u32 padMask(const BtlChar *fighter, const ButtonSource &source)
{
    if (source.kind == ButtonSource::kPad)
        return source.value;
    if (source.kind == ButtonSource::kFunction)
        return BtlInput_GetKeyMask(fighter, static_cast<i32>(source.value));
    u32 mask = 0;
    for (i32 face = 0; face < 4; face++)
        mask |= BtlInput_GetKeyMask(fighter, face);
    return mask;
}

void BtlInput_BuildMaskTable(BtlChar *fighter)
{
    constexpr ButtonSource kSources[31] = {
        function(2),
        function(1),
        function(3),
        function(0),
        pad(kPadUp),
        pad(kPadDown),
        pad(kPadLeft),
        pad(kPadRight),
        pad(kPadRightStickLeft),
        function(5),
        pad(kPadRightStickRight),
        function(6),
        function(7),
        pad(kPadR3),
        function(4),
        pad(kPadL3 | kPadR3),
        pad(kPadRightStickUp),
        pad(kPadRightStickDown),
        pad(kPadRightStickLeft),
        pad(kPadRightStickRight),
        {ButtonSource::kAnyFace, 0},
        pad(0), // these two are double taps
        pad(0),
        pad(kPadSelect),
        function(3),
        pad(kPadRightStickUp),
        pad(kPadRightStickDown),
        pad(kPadCircle),
        pad(kPadCross),
        pad(kPadTriangle),
        pad(kPadSquare),
    };

    for (i32 i = 0; i < 31; i++)
        fighter->input.remap[i] = padMask(fighter, kSources[i]);
}

void BtlInput_Init(BtlChar *fighter)
{
    BtlInput_BuildMaskTable(fighter);
}

u32 BtlInput_RemapButtons(u32 padHeld, const BtlInputState *input)
{
    constexpr i32 kBothSticks = 15; // needs all its buttons

    u32 buttons = 0;
    for (i32 i = 0; i < 31; i++) {
        const u32 mask = input->remap[i], held = padHeld & mask;
        if (i == kBothSticks ? held == mask : held != 0)
            buttons |= button(i);
    }
    return buttons;
}

u8 BtlInput_StickToByte(Real value)
{
    return static_cast<u8>(std::clamp(static_cast<i32>((value * 0.5_r + 0.5_r) * 254.0_r), 0, 254));
}

Real BtlInput_ByteToStick(u8 value)
{
    constexpr Real kStep = Real::fromBits(0x3B810205); // 1/254, so that the centre is exactly 0

    return Real(i32{value}) * kStep * 2.0_r - 1.0_r;
}

void BtlInput_MergeStick(BtlInputFrame *frame)
{
    u8 &x = frame->stick[0], &y = frame->stick[1];
    if (frame->buttons & kDirections) {
        if (frame->buttons & kRight)
            x = 255;
        else if (frame->buttons & kLeft)
            x = 0;
        if (frame->buttons & kDown)
            y = 255;
        else if (frame->buttons & kUp)
            y = 0;
        return;
    }
    const i32 offX = std::abs(x - kStickCentre), offY = std::abs(y - kStickCentre);
    if (offX <= 1 && offY <= 1)
        return;
    if (offY < offX)
        frame->buttons |= x > kStickCentre ? kRight : kLeft;
    else
        frame->buttons |= y > kStickCentre ? kDown : kUp;
}

constexpr i32 kTapFrames = 7;

static bool isNew(const BtlChar *fighter, const BtlInputFrame *frame, i32 number)
{
    return frame->buttons & ~fighter->input.record.buttons & button(number);
}

void BtlInput_AddDoubleTaps(const BtlChar *fighter, BtlInputFrame *frame)
{
    constexpr i32 kTaps[][2] = {{11, 21}, {12, 22}};

    for (const auto &[tapped, twice] : kTaps)
        if (isNew(fighter, frame, tapped) && fighter->input.recordButtons.previousSincePress[tapped] < kTapFrames)
            frame->buttons |= button(twice);
}

// The member switch: how it is asked for depends on the technique whose prompt shows.
static bool BtlInput_TestSwitch(const BtlChar *fighter, const BtlInputFrame *frame)
{
    if (BtlChar_TestFlag(fighter, kFlagChargePrompt))
        return !(frame->buttons & button(2));
    if (BtlChar_TestFlag(fighter, kFlagRepeatPrompt))
        return isNew(fighter, frame, 2);
    const BtlPromptRow *prompt = BtlSuper_GetPromptRow(fighter, fighter->livePromptSlot);
    return prompt && prompt->direction < 4 && frame->buttons & button(4 + prompt->direction) &&
           isNew(fighter, frame, 3);
}

enum Qualifier : u32 { kToLeft = 1 << 26, kToRight = 1 << 27, kToUp = 1 << 28, kToDown = 1 << 29 };

struct DirectionQualifier {
    u32 button;
    u32 qualifier;
};
constexpr DirectionQualifier kDirectionQualifiers[] = {
    {button(4), kToUp}, {button(5), kToDown}, {button(6), kToLeft}, {button(7), kToRight}};

static u32 firstQualifier(u32 buttons, u32 none)
{
    for (const DirectionQualifier &direction : kDirectionQualifiers)
        if (buttons & direction.button)
            return direction.qualifier;
    return none;
}

// Towards which side an attack goes.
static u32 qualify(const BtlChar *fighter, const BtlInputFrame *frame)
{
    u32 qualifiers = 0;
    if (isNew(fighter, frame, 1)) {
        for (const DirectionQualifier &direction : kDirectionQualifiers)
            if (frame->buttons & direction.button)
                qualifiers |= direction.qualifier;
        if (!(frame->buttons & kDirections))
            qualifiers |= kToUp;
    }
    if (isNew(fighter, frame, 2) && !(frame->buttons & button(9)))
        qualifiers |= firstQualifier(frame->buttons & ~button(5), kToDown);
    if (frame->buttons & button(3))
        qualifiers |= firstQualifier(frame->buttons, 0);
    return qualifiers;
}

void BtlInput_BuildCommands(const BtlChar *fighter, BtlInputFrame *frame)
{
    const BtlInputCounters &counters = fighter->input.recordButtons;
    const u32 held = frame->buttons;
    const bool modifier = held & button(9);
    const bool up = held & button(4), down = held & button(5);
    const auto isHeld = [held](i32 number) { return (held & button(number)) != 0; };
    const auto isPressed = [=](i32 number) { return isNew(fighter, frame, number); };
    const bool wasHeld3 = fighter->input.record.buttons & button(3);

    const bool commands[] = {
        isHeld(1) && !modifier,
        isPressed(1) && modifier,
        isPressed(1),
        isHeld(1) && modifier,
        isHeld(0),
        wasHeld3 && !isHeld(3) && counters.sincePress[3] < kTapFrames,
        isHeld(3) && counters.sincePress[3] == kTapFrames - 1,
        isHeld(3),
        !isHeld(3),
        isPressed(2) && modifier && !up && !down,
        isPressed(2) && modifier && up && !down,
        isPressed(2) && modifier && down,
        fighter->livePromptSlot >= 2 && BtlInput_TestSwitch(fighter, frame),
        false,
        isPressed(0) && modifier && !up,
        isPressed(0) && modifier && up,
        isPressed(1),
        isPressed(1) && !(held & kDirections) && counters.previousSincePress[1] < kTapFrames,
        isPressed(1),
        isHeld(0) && (isPressed(6) || isPressed(7)),
        isHeld(0),
        isPressed(2) && !modifier,
        isPressed(14),
        isPressed(1),
        isPressed(3),
        (held & ~fighter->input.record.buttons & kDirections) != 0,
    };
    frame->commands = qualify(fighter, frame);
    for (i32 i = 0; i < static_cast<i32>(std::size(commands)); i++)
        if (commands[i])
            frame->commands |= 1u << i;
}

static void tick(i8 *counter, bool counts)
{
    constexpr i8 kMost = 100;

    if (!counts)
        *counter = 0;
    else if (*counter < kMost)
        ++*counter;
}

void BtlInput_TickCounters(BtlInputCounters *counters, u32 held, u32 previous)
{
    for (i32 i = 0; i < 32; i++) {
        const bool isHeld = held >> i & 1, wasHeld = previous >> i & 1;
        tick(&counters->held[i], isHeld);
        tick(&counters->notHeld[i], !isHeld);
        counters->previousSincePress[i] = counters->sincePress[i];
        tick(&counters->sincePress[i], !(isHeld && !wasHeld));
        tick(&counters->sinceRelease[i], !(wasHeld && !isHeld));
    }
}
