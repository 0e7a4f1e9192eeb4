/*
 * Translates a pad's held buttons into the game's own, joins them with the stick and derives the
 * frame's commands. The settings fill a table of pad masks once, and BtlInput_RemapButtons then
 * reads that table. The later steps add to one BtlInputFrame: the stick must be merged before
 * commands are built, or pushing it would give them no direction. What is new is judged against
 * fighter->input.record, which must therefore still hold the previous frame's buttons during these
 * steps. The counters turn held bits into frame counts that the double taps and commands compare
 * with a short window.
 */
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
    // The row goes by pad in a team battle and by actor otherwise, so the mask table has to be
    // rebuilt when either that mode or the settings change.
    return gSaveData->buttonMap[TagBattle_Active() ? fighter->pad : fighter->actor];
}

u32 BtlInput_GetKeyMask(const BtlChar *fighter, BtlKey function)
{
    // Indexed like the settings: entry 2 holding the function gives 0x8000. If two keys have the
    // same function, the lower index wins.
    constexpr u32 kKeys[] = {0x2000, 0x4000, 0x8000, 0x1000, 0x0400, 0x0100, 0x0800, 0x0200};

    const i32 *settings = buttonSettings(fighter);
    for (i32 key = 0; key < 8; key++)
        if (settings[key] == function)
            return kKeys[key];
    // An unassigned function has no bits, so a button that needs any held bit of its mask stays
    // off.
    return 0;
}

// Where one of the game's buttons comes from: buttons of the pad, or a function that the player assigns to one.
struct ButtonSource {
    enum Kind : u8 { kPad, kFunction, kAnyFace };

    Kind kind;
    // A pad mask for kPad, a BtlKey for kFunction, ignored for kAnyFace.
    u32 value;
};

constexpr ButtonSource pad(u32 buttons)
{
    return {ButtonSource::kPad, buttons};
}

constexpr ButtonSource function(BtlKey key)
{
    return {ButtonSource::kFunction, static_cast<u32>(key)};
}

static u32 padMask(const BtlChar *fighter, const ButtonSource &source)
{
    if (source.kind == ButtonSource::kPad)
        return source.value;
    if (source.kind == ButtonSource::kFunction)
        return BtlInput_GetKeyMask(fighter, static_cast<BtlKey>(source.value));
    // Follows the player's assignments, unlike the circle, cross, triangle and square rows, which
    // stay fixed to the pad.
    u32 mask = 0;
    for (const BtlKey face : {kKeyStrike, kKeyDash, kKeyGuard, kKeyBlast})
        mask |= BtlInput_GetKeyMask(fighter, face);
    return mask;
}

void BtlInput_BuildMaskTable(BtlChar *fighter)
{
    // Row i becomes remap[i] and bit i of the buttons, so the order must match the button numbers.
    // One source may feed several buttons, as kKeyBlast and the right stick's directions do.
    constexpr ButtonSource kSources[31] = {
        function(kKeyGuard),
        function(kKeyDash),
        function(kKeyBlast),
        function(kKeyStrike),
        pad(kPadUp),
        pad(kPadDown),
        pad(kPadLeft),
        pad(kPadRight),
        pad(kPadRightStickLeft),
        function(kKeyCharge),
        pad(kPadRightStickRight),
        function(kKeyRise),
        function(kKeySink),
        pad(kPadR3),
        function(kKeySearch),
        pad(kPadL3 | kPadR3),
        pad(kPadRightStickUp),
        pad(kPadRightStickDown),
        pad(kPadRightStickLeft),
        pad(kPadRightStickRight),
        {ButtonSource::kAnyFace, 0},
        pad(0), // these two are double taps
        pad(0),
        pad(kPadSelect),
        function(kKeyBlast),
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
    u32 buttons = 0;
    for (i32 i = 0; i < 31; i++) {
        const u32 mask = input->remap[i], held = padHeld & mask;
        const bool needsAll = i == kButtonSwitch;
        // R3 alone leaves held nonzero but unequal to the mask of L3 and R3, so it doesn't ask for
        // a switch. The double taps have a mask of 0 and stay clear here; BtlInput_AddDoubleTaps
        // sets them.
        if (needsAll ? held == mask : held != 0)
            buttons |= 1u << i;
    }
    return buttons;
}

u8 BtlInput_StickToByte(Real value)
{
    // -1 gives 0, 0 gives 127 and 1 gives 254; fractions are cut off, so 0.5 gives 190. 255 never
    // comes from here, only from a direction button.
    return static_cast<u8>(std::clamp(static_cast<i32>((value * 0.5_r + 0.5_r) * 254.0_r), 0, 254));
}

Real BtlInput_ByteToStick(u8 value)
{
    constexpr Real kStep = Real::fromBits(0x3B810205); // 1/254, so that the centre is exactly 0

    // 0, 127 and 254 return to -1, 0 and 1. The 255 of a direction button comes out slightly above
    // 1, at about 1.008.
    return Real(i32{value}) * kStep * 2.0_r - 1.0_r;
}

void BtlInput_MergeStick(BtlInputFrame *frame)
{
    u8 &x = frame->stick[0], &y = frame->stick[1];
    // Buttons win over the stick, but only on the axis they hold: with right held and y at 60, x
    // becomes 255 and y stays 60. Right beats left, and down beats up.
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
    // 126 to 128 count as centred, which absorbs the rounding of the byte.
    if (offX <= 1 && offY <= 1)
        return;
    // Only the stronger axis sets a direction, and a tie goes to the vertical one. x 200 and y 60
    // are 73 and 67 off, giving right; x 100 and y 154 are both 27 off, giving down.
    if (offY < offX)
        frame->buttons |= x > kStickCentre ? kRight : kLeft;
    else
        frame->buttons |= y > kStickCentre ? kDown : kUp;
}

constexpr i32 kTapFrames = 7;

static bool isNew(const BtlChar *fighter, const BtlInputFrame *frame, BtlButton number)
{
    return frame->buttons & ~fighter->input.record.buttons & button(number);
}

// Uses previousSincePress because a new press sets sincePress back to 0, which would hide how long
// ago the first tap was.
void BtlInput_AddDoubleTaps(const BtlChar *fighter, BtlInputFrame *frame)
{
    constexpr BtlButton kTaps[][2] = {{kButtonRise, kButtonRiseTwice}, {kButtonSink, kButtonSinkTwice}};

    for (const auto &[tapped, twice] : kTaps)
        if (isNew(fighter, frame, tapped) && fighter->input.recordButtons.previousSincePress[tapped] < kTapFrames)
            frame->buttons |= button(twice);
}

// The member switch: how it is asked for depends on the technique whose prompt shows.
static bool BtlInput_TestSwitch(const BtlChar *fighter, const BtlInputFrame *frame)
{
    // This tests a state, not an edge: it holds in any frame in which blast is up.
    if (BtlChar_TestFlag(fighter, kFlagChargePrompt))
        return !(frame->buttons & button(kButtonBlast));
    if (BtlChar_TestFlag(fighter, kFlagRepeatPrompt))
        return isNew(fighter, frame, kButtonBlast);
    // The row's direction shifts kUp, so up, down, left and right must have consecutive button
    // numbers. No row, or a direction of 4 or more, means no switch.
    const BtlPromptRow *prompt = BtlSuper_GetPromptRow(fighter, fighter->livePromptSlot);
    return prompt && prompt->direction < 4 && frame->buttons & kUp << prompt->direction &&
           isNew(fighter, frame, kButtonStrike);
}

struct DirectionQualifier {
    u32 button;
    u32 qualifier;
};
// The order is also the priority in firstQualifier: up with left held gives only up.
constexpr DirectionQualifier kDirectionQualifiers[] = {{kUp, command(kCmdToUp)},
                                                       {kDown, command(kCmdToDown)},
                                                       {kLeft, command(kCmdToLeft)},
                                                       {kRight, command(kCmdToRight)}};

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
    // A dash keeps every direction held, so up and left give both qualifiers. With none held it
    // goes up.
    if (isNew(fighter, frame, kButtonDash)) {
        for (const DirectionQualifier &direction : kDirectionQualifiers)
            if (frame->buttons & direction.button)
                qualifiers |= direction.qualifier;
        if (!(frame->buttons & kDirections))
            qualifiers |= command(kCmdToUp);
    }
    // Down is left out of the search because it is also the fallback: down alone still gives down,
    // but down with left gives left.
    if (isNew(fighter, frame, kButtonBlast) && !(frame->buttons & button(kButtonCharge)))
        qualifiers |= firstQualifier(frame->buttons & ~kDown, command(kCmdToDown));
    // Tested while held, not just when new, because a smash comes several frames after the press
    // and needs its direction then.
    if (frame->buttons & button(kButtonStrike))
        qualifiers |= firstQualifier(frame->buttons, 0);
    return qualifiers;
}

void BtlInput_BuildCommands(const BtlChar *fighter, BtlInputFrame *frame)
{
    const BtlInputCounters &counters = fighter->input.recordButtons;
    const u32 held = frame->buttons;
    const auto isHeld = [held](BtlButton number) { return (held & button(number)) != 0; };
    const auto isPressed = [=](BtlButton number) { return isNew(fighter, frame, number); };
    const bool charge = isHeld(kButtonCharge), up = held & kUp, down = held & kDown;
    const bool guard = isHeld(kButtonGuard), dash = isHeld(kButtonDash), strike = isHeld(kButtonStrike);
    const bool newGuard = isPressed(kButtonGuard), newDash = isPressed(kButtonDash), newBlast = isPressed(kButtonBlast);
    const bool struck = fighter->input.record.buttons & button(kButtonStrike);
    const i8 sinceStrike = counters.sincePress[kButtonStrike];

    // Several commands may be given at once; a new dash also gives step, pursue and rush grab, and
    // the action chooses by what it asks. One press of strike leads to a rush or a smash: let go
    // while the count is below 7 it is a rush, still held at 6 it is a smash for that one frame.
    const struct {
        BtlCommand command;
        bool isGiven;
    } commands[] = {
        {kCmdDash, dash && !charge},
        {kCmdFastDash, newDash && charge},
        {kCmdDashAnew, newDash},
        {kCmdFastDashOn, dash && charge},
        {kCmdGuard, guard},
        {kCmdRush, struck && !strike && sinceStrike < kTapFrames},
        {kCmdSmash, struck && strike && sinceStrike == kTapFrames - 1},
        {kCmdStrike, strike},
        {kCmdNoStrike, !strike},
        {kCmdTechnique, newBlast && charge && !up && !down},
        {kCmdSecondTechnique, newBlast && charge && up && !down},
        {kCmdUltimate, newBlast && charge && down},
        {kCmdPrompt, fighter->livePromptSlot >= 2 && BtlInput_TestSwitch(fighter, frame)},
        {kCmdSkill, newGuard && charge && !up},
        {kCmdSecondSkill, newGuard && charge && up},
        {kCmdStep, newDash},
        {kCmdGrab, newDash && !(held & kDirections) && counters.previousSincePress[kButtonDash] < kTapFrames},
        {kCmdPursue, newDash},
        {kCmdDeflect, guard && (isPressed(kButtonLeft) || isPressed(kButtonRight))},
        {kCmdFlightStep, guard},
        {kCmdVanishSmash, newBlast && !charge},
        {kCmdBurst, isPressed(kButtonSearch)},
        {kCmdRushGrab, newDash},
        {kCmdDashStrike, isPressed(kButtonStrike)},
        {kCmdDirection, (held & ~fighter->input.record.buttons & kDirections) != 0},
    };
    // Assigned, not added, so nothing is left over from an earlier call; the loop then adds to it.
    frame->commands = qualify(fighter, frame);
    for (const auto &given : commands)
        if (given.isGiven)
            frame->commands |= command(given.command);
}

static void tick(i8 *counter, bool counts)
{
    // Stopping at 100 keeps the count within an i8 and still above the windows it is compared
    // with.
    constexpr i8 kMost = 100;

    if (!counts)
        *counter = 0;
    else if (*counter < kMost)
        ++*counter;
}

// In the frame of a press, held becomes 1 while sincePress becomes 0.
void BtlInput_TickCounters(BtlInputCounters *counters, u32 held, u32 previous)
{
    for (i32 i = 0; i < 32; i++) {
        const bool isHeld = held >> i & 1, wasHeld = previous >> i & 1;
        tick(&counters->held[i], isHeld);
        tick(&counters->notHeld[i], !isHeld);
        // Must be copied before the tick, which may clear it. Pressed in frames 10 and 15, a
        // button has 4 here in frame 15 and a sincePress of 0.
        counters->previousSincePress[i] = counters->sincePress[i];
        tick(&counters->sincePress[i], !(isHeld && !wasHeld));
        tick(&counters->sinceRelease[i], !(wasHeld && !isHeld));
    }
}
