// The questions that actions ask of a fighter's input. Most are words of buttons and commands; a few count frames.
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "core/environment.h"
#include "core/math/library.h"

#include <array>
#include <cstdio>

// All that is given must hold.
struct InputTest {
    i32 predicate;
    u32 held = 0, notHeld = 0;
    u32 pressed = 0, released = 0;
    u32 command = 0, noCommand = 0, commandPressed = 0;
    i8 direction = 0;     // 1 some direction is held, -1 none
    bool isPlain = false; // no direction qualifies the command
};

constexpr u32 kQualifiers = button(26) | button(27) | button(28) | button(29);

constexpr InputTest kTests[] = {
    {.predicate = 1, .notHeld = button(13), .direction = 1},
    {.predicate = 3, .notHeld = button(13), .command = button(0)},
    {.predicate = 7, .notHeld = button(9), .pressed = button(1)},
    {.predicate = 8, .pressed = button(11)},
    {.predicate = 9, .pressed = button(11)},
    {.predicate = 10, .held = button(11), .notHeld = button(12)},
    {.predicate = 12, .held = button(12), .notHeld = button(11)},
    {.predicate = 14, .notHeld = button(11), .pressed = button(12)},
    {.predicate = 15, .pressed = button(21)},
    {.predicate = 16, .notHeld = button(11)},
    {.predicate = 17, .pressed = button(22)},
    {.predicate = 18, .notHeld = button(12)},
    {.predicate = 19, .held = button(9)},
    {.predicate = 20, .commandPressed = button(1), .direction = -1},
    {.predicate = 21, .commandPressed = button(1), .direction = 1},
    {.predicate = 22, .commandPressed = button(2)},
    {.predicate = 23, .command = button(3), .direction = -1},
    {.predicate = 24, .command = button(3), .direction = 1},
    {.predicate = 25, .commandPressed = button(16) | button(29)},
    {.predicate = 26, .commandPressed = button(16) | button(26)},
    {.predicate = 27, .commandPressed = button(16) | button(27)},
    {.predicate = 28, .commandPressed = button(16) | button(28)},
    {.predicate = 29, .held = button(5), .commandPressed = button(4)},
    {.predicate = 30, .held = button(6), .commandPressed = button(4)},
    {.predicate = 31, .held = button(7), .commandPressed = button(4)},
    {.predicate = 32, .held = button(4), .commandPressed = button(4)},
    {.predicate = 33, .commandPressed = button(4)},
    {.predicate = 34, .command = button(4)},
    {.predicate = 35, .notHeld = button(4) | button(5), .command = button(4)},
    {.predicate = 36, .held = button(4), .command = button(4)},
    {.predicate = 37, .held = button(5), .command = button(4)},
    {.predicate = 38, .pressed = button(4) | button(3)},
    {.predicate = 39, .commandPressed = button(4)},
    {.predicate = 40, .held = button(5)},
    {.predicate = 41, .held = button(4)},
    {.predicate = 42, .commandPressed = button(18)},
    {.predicate = 43, .commandPressed = button(19)},
    {.predicate = 44, .commandPressed = button(20)},
    {.predicate = 47, .held = button(5), .pressed = button(20)},
    {.predicate = 48, .held = button(4), .pressed = button(20)},
    {.predicate = 49, .notHeld = button(9), .commandPressed = button(4), .direction = 1},
    {.predicate = 50, .noCommand = button(4)},
    {.predicate = 51, .command = button(25)},
    {.predicate = 52, .command = button(5)},
    {.predicate = 53, .command = button(28), .commandPressed = button(6)},
    {.predicate = 54, .command = button(29), .commandPressed = button(6)},
    {.predicate = 55, .command = button(26), .commandPressed = button(6)},
    {.predicate = 56, .command = button(27), .commandPressed = button(6)},
    {.predicate = 57, .commandPressed = button(6), .isPlain = true},
    {.predicate = 58, .command = button(7) | button(28)},
    {.predicate = 59, .command = button(7) | button(29)},
    {.predicate = 60, .command = button(7) | button(26)},
    {.predicate = 61, .command = button(7) | button(27)},
    {.predicate = 62, .command = button(7), .isPlain = true},
    {.predicate = 63, .command = button(8)},
    {.predicate = 64, .notHeld = button(2), .pressed = button(3)},
    {.predicate = 65, .notHeld = button(3)},
    {.predicate = 66, .notHeld = button(3), .pressed = button(2), .direction = -1},
    {.predicate = 67, .notHeld = button(2)},
    {.predicate = 68, .command = button(21) | button(28)},
    {.predicate = 69, .command = button(21) | button(29)},
    {.predicate = 70, .command = button(21) | button(26)},
    {.predicate = 71, .command = button(21) | button(27)},
    {.predicate = 72, .command = button(24) | button(26)},
    {.predicate = 73, .command = button(24) | button(27)},
    {.predicate = 74, .command = button(24) | button(28)},
    {.predicate = 75, .command = button(24) | button(29)},
    {.predicate = 76, .command = button(24), .isPlain = true},
    {.predicate = 77, .held = button(4), .notHeld = button(3), .pressed = button(2)},
    {.predicate = 78, .held = button(5), .notHeld = button(3), .pressed = button(2)},
    {.predicate = 79, .pressed = button(3)},
    {.predicate = 80, .pressed = button(2)},
    {.predicate = 81, .commandPressed = button(4)},
    {.predicate = 82, .held = button(4), .pressed = button(3)},
    {.predicate = 83, .held = button(4), .pressed = button(2)},
    {.predicate = 84, .held = button(4), .commandPressed = button(4)},
    {.predicate = 85, .held = button(5), .pressed = button(3)},
    {.predicate = 86, .held = button(5), .pressed = button(2)},
    {.predicate = 87, .held = button(5), .commandPressed = button(4)},
    {.predicate = 91, .notHeld = button(2)},
    {.predicate = 92, .notHeld = button(9), .commandPressed = button(17)},
    {.predicate = 93, .commandPressed = button(23)},
    {.predicate = 94, .held = button(4), .notHeld = button(9), .pressed = button(2)},
    {.predicate = 95, .pressed = button(24), .command = button(4)},
    {.predicate = 96, .commandPressed = button(4), .direction = -1},
    {.predicate = 97, .held = button(8)},
    {.predicate = 98, .held = button(10)},
    {.predicate = 107, .pressed = button(15)},
    {.predicate = 115, .pressed = button(0)},
};

constexpr i32 kLastPredicate = 115;

// Where each predicate's test stands, or -1.
constexpr auto kTestOf = [] {
    std::array<i8, kLastPredicate + 1> places;
    places.fill(-1);
    for (i32 i = 0; i < static_cast<i32>(std::size(kTests)); i++)
        places[kTests[i].predicate] = i;
    return places;
}();

static bool holds(u32 word, u32 wanted)
{
    return (word & wanted) == wanted;
}

static bool passes(const BtlInputState &input, const InputTest &test)
{
    const bool hasDirection = input.held & kDirections;
    return holds(input.held, test.held) && !(input.held & test.notHeld) && holds(input.pressed, test.pressed) &&
           holds(input.released, test.released) && holds(input.commandHeld, test.command) &&
           !(input.commandHeld & test.noCommand) && holds(input.commandPressed, test.commandPressed) &&
           (!test.direction || hasDirection == (test.direction > 0)) &&
           !(test.isPlain && input.commandHeld & kQualifiers);
}

// A technique that somebody else has asked of him counts as one that he presses.
static bool takesForcedSlot(BtlChar *fighter, i32 slot, i32 command)
{
    const i32 flag = kFlagSlotUsed + slot;
    if (!BtlChar_TestFlag(fighter, flag))
        return fighter->input.commandHeld & button(command);
    BtlChar_ClearFlag(fighter, flag);
    BtlChar_ClearFlag(fighter, kFlagTechUsed);
    return true;
}

static bool asksForSwitch(const BtlChar *fighter, i32 command)
{
    return BtlChar_TestFlag(fighter, kFlagSuperUsed) || fighter->input.commandHeld & button(command);
}

// A short press of R3, when it wasn't for L3 and R3 together.
static bool taps(const BtlInputState &input, u32 direction)
{
    return input.buttons.notHeld[15] >= 30 &&
           (direction ? holds(input.held, direction) : !(input.held & kDirections)) && input.released & button(13) &&
           input.buttons.sincePress[13] < 13;
}

static bool keepsHolding(const BtlInputState &input, u32 direction)
{
    return input.buttons.notHeld[15] >= 30 && holds(input.held, button(13) | direction) &&
           input.buttons.sincePress[13] == 12;
}

// A blast: charged when the button stays down, plain when it is let go before.
static bool startsBlast(const BtlInputState &input, bool charged, bool plain)
{
    const i8 frames = input.buttons.sincePress[2];
    if (input.held & (button(3) | button(9)))
        return false;
    return input.held & button(2) ? charged && frames == 6 : plain && input.released & button(2) && frames < 7;
}

static bool turnsAround(const BtlChar *fighter)
{
    constexpr Real kQuarterTurn = Real(0.7853982f);
    return Port_fabsf(BtlInput_GetStickTurnFromFacing(fighter)) > kQuarterTurn;
}

static void traceTaunt(const BtlChar *fighter)
{
    if (Port_GetTestEnv("KLX_TAUNT_AUDIT"))
        std::fprintf(stderr, "KLX input audit: predicate=115 actor=%d held=%08X action=%X\n", fighter->actor,
                     fighter->input.held, fighter->action);
}

static bool isTrue(BtlChar *fighter, i32 predicate)
{
    constexpr Real kHardTurn = Real(1.4707962f);

    const BtlInputState &input = fighter->input;
    const bool hasDirection = input.held & kDirections;
    switch (predicate) {
    case 2:
        return input.buttons.notHeld[4] >= 3 && input.buttons.notHeld[5] >= 3 && input.buttons.notHeld[6] >= 3 &&
               input.buttons.notHeld[7] >= 3;
    case 4:
        return hasDirection && (Port_fabsf(input.stickRotation) > kHardTurn ||
                                (!(input.previousHeld & kDirections) && turnsAround(fighter)));
    case 5:
        return hasDirection && input.commandHeld & button(0) && turnsAround(fighter);
    case 6:
        return input.held & button(13) || (!hasDirection && input.commands.notHeld[0] >= 6);
    case 11:
        return !(input.held & button(11)) || input.held & button(12);
    case 13:
        return !(input.held & button(12)) || input.held & button(11);
    case 45:
        return input.held & button(5) && input.buttons.held[11] >= 6 && input.buttons.held[12] >= 6;
    case 46:
        return input.commandPressed & button(22) && input.commands.previousSincePress[22] < 7;
    case 88:
        return startsBlast(input, true, true);
    case 89:
        return startsBlast(input, false, true);
    case 90:
        return startsBlast(input, true, false);
    case 99:
        return taps(input, 0);
    case 100:
        return taps(input, button(6));
    case 101:
        return taps(input, button(4));
    case 102:
        return taps(input, button(7));
    case 103:
        return taps(input, button(5));
    case 104:
        return keepsHolding(input, button(6));
    case 105:
        return keepsHolding(input, button(4));
    case 106:
        return keepsHolding(input, button(7));
    case 108:
    case 109:
    case 110:
        return takesForcedSlot(fighter, predicate - 106, predicate - 99);
    case 111:
    case 112:
        return asksForSwitch(fighter, predicate - 99);
    case 113:
    case 114:
        return takesForcedSlot(fighter, predicate - 113, predicate - 99);
    case 115:
        if (input.pressed & button(0))
            traceTaunt(fighter);
        break;
    }
    const auto test = kTestOf[predicate];
    return test >= 0 && passes(input, kTests[test]);
}

static void markAsked(BtlInputState *input, i32 predicate, i32 polarity)
{
    const u32 place = static_cast<u32>(predicate) / 8 * 2 + (polarity != 0);
    if (place < sizeof input->asked)
        input->asked[place] |= 1 << predicate % 8;
}

i32 BtlInput_TestFrameBit(const BtlChar *fighter, i32 predicate, i32 polarity)
{
    const u32 place = static_cast<u32>(predicate) / 8 * 2 + (polarity != 0);
    return place < sizeof fighter->input.asked && fighter->input.asked[place] >> predicate % 8 & 1;
}

i32 BtlInput_TestAction(BtlChar *fighter, i32 predicate, i32 polarity)
{
    markAsked(&fighter->input, predicate, polarity);
    const bool isKnown = predicate >= 1 && predicate <= kLastPredicate;
    return (isKnown && isTrue(fighter, predicate)) == (polarity != 0);
}
