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
    BtlAsk ask;
    // Every bit of held is needed, while a single bit of notHeld is enough to fail. A word left at
    // 0 asks for nothing.
    u32 held = 0, notHeld = 0;
    // Bits given together must change in the same frame: kAskCounter wants up and strike both
    // newly pressed.
    u32 pressed = 0, released = 0;
    // command looks at what is given now, commandPressed at what has just begun. So kAskGuard
    // stays true while guarding, and kAskDefend is true only as the guard starts.
    u32 command = 0, noCommand = 0, commandPressed = 0;
    i8 direction = 0;     // 1 some direction is held, -1 none
    bool isPlain = false; // no direction qualifies the command
};

// The sides that BtlInput_BuildCommands may add to an attack; a plain test refuses them, so that
// kAskSmash doesn't also answer for a smash to the left.
constexpr u32 kQualifiers = command(kCmdToLeft) | command(kCmdToRight) | command(kCmdToUp) | command(kCmdToDown);

// Rows may stand in any order, as kTestOf finds them by their question, but a question given twice
// would use its later row. A directed smash takes its side from command and the smash from
// commandPressed: the side is already there from the press of strike, so it isn't new when the
// smash comes.
constexpr InputTest kTests[] = {
    {.ask = kAskMove, .notHeld = button(kButtonChange), .direction = 1},
    {.ask = kAskDash, .notHeld = button(kButtonChange), .command = command(kCmdDash)},
    {.ask = kAskDashInAir, .notHeld = button(kButtonCharge), .pressed = button(kButtonDash)},
    {.ask = kAskJump, .pressed = button(kButtonRise)},
    {.ask = kAskTakeOff, .pressed = button(kButtonRise)},
    {.ask = kAskRise, .held = button(kButtonRise), .notHeld = button(kButtonSink)},
    {.ask = kAskSink, .held = button(kButtonSink), .notHeld = button(kButtonRise)},
    {.ask = kAskDrop, .notHeld = button(kButtonRise), .pressed = button(kButtonSink)},
    {.ask = kAskFastRise, .pressed = button(kButtonRiseTwice)},
    {.ask = kAskStopFastRise, .notHeld = button(kButtonRise)},
    {.ask = kAskFastSink, .pressed = button(kButtonSinkTwice)},
    {.ask = kAskStopFastSink, .notHeld = button(kButtonSink)},
    {.ask = kAskCharge, .held = button(kButtonCharge)},
    {.ask = kAskHomingDash, .commandPressed = command(kCmdFastDash), .direction = -1},
    {.ask = kAskFreeDash, .commandPressed = command(kCmdFastDash), .direction = 1},
    {.ask = kAskStopFastDash, .commandPressed = command(kCmdDashAnew)},
    {.ask = kAskHomingDashNext, .command = command(kCmdFastDashOn), .direction = -1},
    {.ask = kAskFreeDashNext, .command = command(kCmdFastDashOn), .direction = 1},
    {.ask = kAskStepBack, .commandPressed = command(kCmdStep) | command(kCmdToDown)},
    {.ask = kAskStepLeft, .commandPressed = command(kCmdStep) | command(kCmdToLeft)},
    {.ask = kAskStepRight, .commandPressed = command(kCmdStep) | command(kCmdToRight)},
    {.ask = kAskStepIn, .commandPressed = command(kCmdStep) | command(kCmdToUp)},
    {.ask = kAskVanishBack, .held = kDown, .commandPressed = command(kCmdGuard)},
    {.ask = kAskVanishLeft, .held = kLeft, .commandPressed = command(kCmdGuard)},
    {.ask = kAskVanishRight, .held = kRight, .commandPressed = command(kCmdGuard)},
    {.ask = kAskVanishIn, .held = kUp, .commandPressed = command(kCmdGuard)},
    {.ask = kAskVanishBehind, .commandPressed = command(kCmdGuard)},
    {.ask = kAskGuard, .command = command(kCmdGuard)},
    {.ask = kAskGuardMiddle, .notHeld = kUp | kDown, .command = command(kCmdGuard)},
    {.ask = kAskGuardHigh, .held = kUp, .command = command(kCmdGuard)},
    {.ask = kAskGuardLow, .held = kDown, .command = command(kCmdGuard)},
    {.ask = kAskCounter, .pressed = kUp | button(kButtonStrike)},
    {.ask = kAskDefend, .commandPressed = command(kCmdGuard)},
    {.ask = kAskRecover, .held = kDown},
    {.ask = kAskRecoverToTarget, .held = kUp},
    {.ask = kAskPursue, .commandPressed = command(kCmdPursue)},
    {.ask = kAskDeflect, .commandPressed = command(kCmdDeflect)},
    {.ask = kAskFlightStep, .commandPressed = command(kCmdFlightStep)},
    {.ask = kAskQuickRecovery, .held = kDown, .pressed = button(kButtonAnyFace)},
    {.ask = kAskRecoverIntoStance, .held = kUp, .pressed = button(kButtonAnyFace)},
    {.ask = kAskVanishDash, .notHeld = button(kButtonCharge), .commandPressed = command(kCmdGuard), .direction = 1},
    {.ask = kAskStopGuard, .noCommand = command(kCmdGuard)},
    {.ask = kAskDirection, .command = command(kCmdDirection)},
    {.ask = kAskRush, .command = command(kCmdRush)},
    {.ask = kAskSmashUp, .command = command(kCmdToUp), .commandPressed = command(kCmdSmash)},
    {.ask = kAskSmashDown, .command = command(kCmdToDown), .commandPressed = command(kCmdSmash)},
    {.ask = kAskSmashLeft, .command = command(kCmdToLeft), .commandPressed = command(kCmdSmash)},
    {.ask = kAskSmashRight, .command = command(kCmdToRight), .commandPressed = command(kCmdSmash)},
    {.ask = kAskSmash, .commandPressed = command(kCmdSmash), .isPlain = true},
    {.ask = kAskDashSmashUp, .command = command(kCmdStrike) | command(kCmdToUp)},
    {.ask = kAskDashSmashDown, .command = command(kCmdStrike) | command(kCmdToDown)},
    {.ask = kAskDashSmashLeft, .command = command(kCmdStrike) | command(kCmdToLeft)},
    {.ask = kAskDashSmashRight, .command = command(kCmdStrike) | command(kCmdToRight)},
    {.ask = kAskDashSmash, .command = command(kCmdStrike), .isPlain = true},
    {.ask = kAskReleaseSmash, .command = command(kCmdNoStrike)},
    {.ask = kAskStrike, .notHeld = button(kButtonBlast), .pressed = button(kButtonStrike)},
    {.ask = kAskReleaseStrike, .notHeld = button(kButtonStrike)},
    {.ask = kAskFinish, .notHeld = button(kButtonStrike), .pressed = button(kButtonBlast), .direction = -1},
    {.ask = kAskReleaseFinish, .notHeld = button(kButtonBlast)},
    {.ask = kAskVanishSmashUp, .command = command(kCmdVanishSmash) | command(kCmdToUp)},
    {.ask = kAskVanishSmashDown, .command = command(kCmdVanishSmash) | command(kCmdToDown)},
    {.ask = kAskVanishSmashLeft, .command = command(kCmdVanishSmash) | command(kCmdToLeft)},
    {.ask = kAskVanishSmashRight, .command = command(kCmdVanishSmash) | command(kCmdToRight)},
    {.ask = kAskDashStrikeLeft, .command = command(kCmdDashStrike) | command(kCmdToLeft)},
    {.ask = kAskDashStrikeRight, .command = command(kCmdDashStrike) | command(kCmdToRight)},
    {.ask = kAskDashStrikeUp, .command = command(kCmdDashStrike) | command(kCmdToUp)},
    {.ask = kAskDashStrikeDown, .command = command(kCmdDashStrike) | command(kCmdToDown)},
    {.ask = kAskDashStrike, .command = command(kCmdDashStrike), .isPlain = true},
    {.ask = kAskFinishUp, .held = kUp, .notHeld = button(kButtonStrike), .pressed = button(kButtonBlast)},
    {.ask = kAskFinishDown, .held = kDown, .notHeld = button(kButtonStrike), .pressed = button(kButtonBlast)},
    {.ask = kAskPressStrike, .pressed = button(kButtonStrike)},
    {.ask = kAskPressBlast, .pressed = button(kButtonBlast)},
    {.ask = kAskPressGuard, .commandPressed = command(kCmdGuard)},
    {.ask = kAskPressStrikeUp, .held = kUp, .pressed = button(kButtonStrike)},
    {.ask = kAskPressBlastUp, .held = kUp, .pressed = button(kButtonBlast)},
    {.ask = kAskPressGuardUp, .held = kUp, .commandPressed = command(kCmdGuard)},
    {.ask = kAskPressStrikeDown, .held = kDown, .pressed = button(kButtonStrike)},
    {.ask = kAskPressBlastDown, .held = kDown, .pressed = button(kButtonBlast)},
    {.ask = kAskPressGuardDown, .held = kDown, .commandPressed = command(kCmdGuard)},
    {.ask = kAskReleaseKiBlast, .notHeld = button(kButtonBlast)},
    {.ask = kAskGrab, .notHeld = button(kButtonCharge), .commandPressed = command(kCmdGrab)},
    {.ask = kAskRushGrab, .commandPressed = command(kCmdRushGrab)},
    {.ask = kAskStandingGrab, .held = kUp, .notHeld = button(kButtonCharge), .pressed = button(kButtonBlast)},
    {.ask = kAskCounterStance, .pressed = button(kButtonCounterStance), .command = command(kCmdGuard)},
    {.ask = kAskNextCounterStance, .commandPressed = command(kCmdGuard), .direction = -1},
    {.ask = kAskLookLeft, .held = button(kButtonLookLeft)},
    {.ask = kAskLookRight, .held = button(kButtonLookRight)},
    {.ask = kAskSwitch, .pressed = button(kButtonSwitch)},
    {.ask = kAskTaunt, .pressed = button(kButtonGuard)},
};

// Where each question's test stands, or -1.
constexpr auto kTestOf = [] {
    // Filled while compiling, so a row whose question lies beyond kLastAsk fails the build. The i8
    // limits the table to 128 rows.
    std::array<i8, kLastAsk + 1> places;
    // Row 0 is a real test, so a question without a row needs a different mark.
    places.fill(-1);
    for (i32 i = 0; i < static_cast<i32>(std::size(kTests)); i++)
        places[kTests[i].ask] = i;
    return places;
}();

static bool holds(u32 word, u32 wanted)
{
    // Wanting 0 always holds, which lets the unused words of a test pass.
    return (word & wanted) == wanted;
}

static bool passes(const BtlInputState &input, const InputTest &test)
{
    const bool hasDirection = input.held & kDirections;
    // A direction of 0 skips that check; otherwise its sign must agree with whether one is held.
    // For kAskHomingDash, -1 with no direction held compares false with false and passes.
    return holds(input.held, test.held) && !(input.held & test.notHeld) && holds(input.pressed, test.pressed) &&
           holds(input.released, test.released) && holds(input.commandHeld, test.command) &&
           !(input.commandHeld & test.noCommand) && holds(input.commandPressed, test.commandPressed) &&
           (!test.direction || hasDirection == (test.direction > 0)) &&
           !(test.isPlain && input.commandHeld & kQualifiers);
}

// A technique that somebody else has asked of him counts as one that he presses.
static bool takesForcedSlot(BtlChar *fighter, i32 slot, BtlCommand number)
{
    // The flags of the slots must be consecutive: 0 and 1 are the skills, 2 and 3 the techniques,
    // 4 the ultimate.
    const i32 flag = kFlagSlotUsed + slot;
    // Without the flag, his own command decides, and no flag is touched.
    if (!BtlChar_TestFlag(fighter, flag))
        return fighter->input.commandHeld & command(number);
    // The request is used up by the asking. A second question in the same frame falls back on his
    // own command, so an action should keep the answer if it needs it twice.
    BtlChar_ClearFlag(fighter, flag);
    BtlChar_ClearFlag(fighter, kFlagTechUsed);
    return true;
}

static bool answersPrompt(const BtlChar *fighter, BtlCommand number)
{
    // Unlike a forced slot, this flag is left set, so the answer stays true for as long as the
    // flag does. BtlInput_BuildCommands has no row for kCmdNever, so with its commands kAskNever
    // depends on the flag alone.
    return BtlChar_TestFlag(fighter, kFlagSuperUsed) || fighter->input.commandHeld & command(number);
}

// A short press of R3, when it wasn't for L3 and R3 together.
static bool taps(const BtlInputState &input, u32 direction)
{
    // The 30 frames keep R3 from counting as a tap when it is let go just after L3. The press
    // itself may last up to 12 frames: pressed in frame 100, it counts if released in 112 but not
    // in 113. Without a direction to look for, none may be held.
    return input.buttons.notHeld[kButtonSwitch] >= 30 &&
           (direction ? holds(input.held, direction) : !(input.held & kDirections)) &&
           input.released & button(kButtonChange) && input.buttons.sincePress[kButtonChange] < 13;
}

static bool keepsHolding(const BtlInputState &input, u32 direction)
{
    // True in a single frame, when R3 is still down at a count of 12. If it is let go in that
    // frame instead, taps answers, and from 13 on neither does, so one press can't both transform
    // and fuse.
    return input.buttons.notHeld[kButtonSwitch] >= 30 && holds(input.held, button(kButtonChange) | direction) &&
           input.buttons.sincePress[kButtonChange] == 12;
}

// A blast: charged when the button stays down, plain when it is let go before.
static bool startsBlast(const BtlInputState &input, bool charged, bool plain)
{
    const i8 frames = input.buttons.sincePress[kButtonBlast];
    // With strike or charge held, blast belongs to other moves, such as the techniques, so neither
    // kind starts.
    if (input.held & (button(kButtonStrike) | button(kButtonCharge)))
        return false;
    // Still held at a count of 6, it is charged, in that frame only. Let go at 6 or earlier, it is
    // plain; let go at 7, it gives nothing more, since the charged one has had its frame.
    return input.held & button(kButtonBlast) ? charged && frames == 6
                                             : plain && input.released & button(kButtonBlast) && frames < 7;
}

static bool turnsAround(const BtlChar *fighter)
{
    // This is pi/4, or 45 degrees, and applies to both sides because the sign is dropped. A turn
    // of exactly this much doesn't count.
    constexpr Real kQuarterTurn = Real(0.7853982f);
    return Port_fabsf(BtlInput_GetStickTurnFromFacing(fighter)) > kQuarterTurn;
}

static void traceTaunt(const BtlChar *fighter)
{
    // Only reports to stderr when the variable is set; the answer to the question doesn't depend
    // on it.
    if (Port_GetTestEnv("KLX_TAUNT_AUDIT"))
        std::fprintf(stderr, "KLX input audit: predicate=115 actor=%d held=%08X action=%X\n", fighter->actor,
                     fighter->input.held, fighter->action);
}

// Questions that need counters, angles or flags are answered in the switch, and the others fall
// through to the table. A case that returns hides any row for the same question. The fighter isn't
// const because asking for a forced slot clears its flags.
static bool isTrue(BtlChar *fighter, BtlAsk ask)
{
    // Slightly less than pi/2, about 84 degrees, so a swing of the stick by a right angle passes
    // with some room.
    constexpr Real kHardTurn = Real(1.4707962f);

    const BtlInputState &input = fighter->input;
    const bool hasDirection = input.held & kDirections;
    switch (ask) {
    case kAskStand:
        // Waiting for three frames keeps him from standing when the stick crosses the centre from
        // one side to the other. If left is let go in frame 10, its count is 1 there and reaches 3
        // in frame 12.
        return input.buttons.notHeld[kButtonUp] >= 3 && input.buttons.notHeld[kButtonDown] >= 3 &&
               input.buttons.notHeld[kButtonLeft] >= 3 && input.buttons.notHeld[kButtonRight] >= 3;
    case kAskTurnDash:
        // Two ways to turn: the stick swings hard while pushed, or it has only now left the centre
        // and points away from where he faces. The second needs the previous frame without a
        // direction, so holding the stick to one side doesn't keep asking.
        return hasDirection && (Port_fabsf(input.stickRotation) > kHardTurn ||
                                (!(input.previousHeld & kDirections) && turnsAround(fighter)));
    case kAskDashOn:
        return hasDirection && input.commandHeld & command(kCmdDash) && turnsAround(fighter);
    case kAskStopDash:
        // The change button stops him at once. Otherwise both the direction and the dash must be
        // gone, the dash for six frames, so a short gap in the button doesn't end it.
        return input.held & button(kButtonChange) || (!hasDirection && input.commands.notHeld[kCmdDash] >= 6);
    case kAskStopRising:
        // The exact opposite of kAskRise: either letting go of rise or adding sink ends it.
        // kAskStopSinking mirrors this for kAskSink.
        return !(input.held & button(kButtonRise)) || input.held & button(kButtonSink);
    case kAskStopSinking:
        return !(input.held & button(kButtonSink)) || input.held & button(kButtonRise);
    case kAskRiseAndSink:
        // The count is 1 in the frame of the press, so both buttons must be in at least their
        // sixth frame, though they needn't have been pressed together.
        return input.held & kDown && input.buttons.held[kButtonRise] >= 6 && input.buttons.held[kButtonSink] >= 6;
    case kAskBurst:
        // A double press of search. The previous count is needed because the second press has
        // already cleared sincePress: presses in frames 20 and 27 leave 6 and pass, 20 and 28
        // leave 7 and don't.
        return input.commandPressed & command(kCmdBurst) && input.commands.previousSincePress[kCmdBurst] < 7;
    case kAskAnyKiBlast:
        // Accepts either kind; the two cases below take just one, so that an action can tell them
        // apart.
        return startsBlast(input, true, true);
    case kAskKiBlast:
        return startsBlast(input, false, true);
    case kAskChargedKiBlast:
        return startsBlast(input, true, false);
    case kAskTransform:
        return taps(input, 0);
    case kAskTransformLeft:
        return taps(input, kLeft);
    case kAskTransformUp:
        return taps(input, kUp);
    case kAskTransformRight:
        return taps(input, kRight);
    case kAskTransformDown:
        return taps(input, kDown);
    case kAskFuseLeft:
        return keepsHolding(input, kLeft);
    case kAskFuseUp:
        return keepsHolding(input, kUp);
    case kAskFuseRight:
        return keepsHolding(input, kRight);
    case kAskTechnique:
        // Clears a waiting request even when the caller asks with a polarity of 0.
        return takesForcedSlot(fighter, 2, kCmdTechnique);
    case kAskSecondTechnique:
        return takesForcedSlot(fighter, 3, kCmdSecondTechnique);
    case kAskUltimate:
        return takesForcedSlot(fighter, 4, kCmdUltimate);
    case kAskPrompt:
        return answersPrompt(fighter, kCmdPrompt);
    case kAskNever:
        return answersPrompt(fighter, kCmdNever);
    case kAskSkill:
        return takesForcedSlot(fighter, 0, kCmdSkill);
    case kAskSecondSkill:
        return takesForcedSlot(fighter, 1, kCmdSecondSkill);
    case kAskTaunt:
        // Only traces here; the break leads to the table, whose row gives the answer.
        if (input.pressed & button(kButtonGuard))
            traceTaunt(fighter);
        break;
    default:
        break;
    }
    const auto test = kTestOf[ask];
    // A question with neither a case nor a row is answered with no.
    return test >= 0 && passes(input, kTests[test]);
}

static void markAsked(BtlInputState *input, BtlAsk ask, i32 polarity)
{
    // Two bytes serve eight questions, the even one for a polarity of 0 and the odd one for
    // others. Question 19 asked with polarity 1 goes to byte 5, bit 3.
    const u32 place = static_cast<u32>(ask) / 8 * 2 + (polarity != 0);
    // The limit counts bytes, so the entries must stay one byte wide. A negative question becomes
    // a huge unsigned place and is dropped here, before the shift.
    if (place < sizeof input->asked)
        input->asked[place] |= 1 << ask % 8;
}

i32 BtlInput_TestFrameBit(const BtlChar *fighter, BtlAsk ask, i32 polarity)
{
    // Must be worked out just as in markAsked. The bit tells that the question was put with this
    // polarity, not how it was answered.
    const u32 place = static_cast<u32>(ask) / 8 * 2 + (polarity != 0);
    return place < sizeof fighter->input.asked && fighter->input.asked[place] >> ask % 8 & 1;
}

i32 BtlInput_TestAction(BtlChar *fighter, BtlAsk ask, i32 polarity)
{
    // Marked before the range check, so a question that isn't known is still remembered if its
    // place fits.
    markAsked(&fighter->input, ask, polarity);
    // Keeps isTrue from indexing kTestOf out of bounds; 0 would fit the array but counts as no
    // question.
    const bool isKnown = ask >= 1 && ask <= kLastAsk;
    // An unknown question is false, so it returns 0 for a polarity of 1 and 1 for a polarity of 0.
    return (isKnown && isTrue(fighter, ask)) == (polarity != 0);
}
