/*
 * Chooses which step of a command's current stage is carried out. pickStep in sequence.cpp gathers
 * the steps of the stage and calls one of these functions through gBtlAiPickFuncs, with their
 * count and the command's argument. The answer is an index among those steps, and a negative one
 * ends the command. Many pickers also leave a number in seq.value, which noteStart has set to 0
 * just before, so a picker that writes nothing leaves 0 there.
 */
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/rules/rates.h"
#include "ai/rules/thinking.h"
#include "ai/senses.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/math/library.h"
#include "stages/stage.h"
#include "sys/frame_rate.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>
#include <cstdlib>

static i32 random(i32 count)
{
    return static_cast<i32>(Rand_Range(static_cast<u32>(count)));
}

// Only the upper end is checked. A negative choice passes through and ends the command just as -1
// does.
static i32 within(i32 choice, i32 count)
{
    return choice < count ? choice : -1;
}

static i32 BtlAiPick_Random(BtlAiSide *, i32 count, i32)
{
    return random(count);
}

static i32 BtlAiPick_ByArg(BtlAiSide *, i32 count, i32 argument)
{
    return within(argument, count);
}

// The units choose, the tens are seconds.
static i32 BtlAiPick_ArgSeconds(BtlAiSide *side, i32 count, i32 argument)
{
    constexpr i32 kAny = 9;

    // With the argument 32 and at least three steps, step 2 is chosen and the value is three
    // seconds in frames. The units digit 9 draws a step at random.
    const i32 digit = std::abs(argument) % 10, choice = within(digit == kAny ? random(count) : digit, count);
    if (choice >= 0)
        side->seq.value = argument / 10 * kFramesPerSecond;
    return choice;
}

static i32 BtlAiPick_ArgFrames(BtlAiSide *side, i32 count, i32 argument)
{
    constexpr i32 kChoices = 5;
    constexpr i32 kAnyCharge = 8;

    const i32 digit = std::abs(argument) % 10;
    const bool isAny = digit == 5 || digit == kAnyCharge || digit == 9;
    // The digit matters only for a stage of exactly five steps; otherwise the first step is taken.
    const i32 choice = count != kChoices ? 0 : isAny ? random(kChoices) : digit;
    // A positive argument gives its tens as they are, so 73 gives 7. A negative one sets the upper
    // end of a draw: -57 gives 1 to 5.
    side->seq.value = argument >= 0 ? argument / 10 : random(-argument / 10) + 1;
    const i32 roll = BtlAi_Roll();
    // Digit 8 replaces the value from the argument: a roll below 30 gives -1, one below 60 gives
    // 10, and the rest give 0 to 9.
    if (count == kChoices && digit == kAnyCharge)
        side->seq.value = roll < 30 ? -1 : roll < 60 ? 10 : random(10);
    return choice;
}

static i32 BtlAiPick_KiTarget(BtlAiSide *side, i32, i32 argument)
{
    const i32 amounts[] = {100, 101, side->kiHigh, side->kiLow};
    // Arguments outside 0 to 3 leave the value at 0.
    if (isBetween(argument, 0, 3))
        side->seq.value = amounts[argument];
    return 0;
}

static i32 BtlAiPick_SkillCharge(BtlAiSide *side, i32, i32)
{
    constexpr i32 kUltimate = 2;

    const i32 roll = BtlAi_Roll(), slot = side->think.skillSlot;
    // The last case rolls a second time, so the amount does not depend on the roll that led here.
    side->seq.value = roll < 30 ? 100 : roll < 60 ? 0 : BtlAi_Roll();
    return slot == kUltimate ? -1 : slot;
}

static i32 BtlAiPick_LevelDelay(BtlAiSide *side, i32, i32 argument)
{
    constexpr Real kFramesPerLevel = Real::fromBits(0x3F308D3D);
    constexpr i32 kHighest = 29;
    constexpr Real kDelays[kLevelRows] = {45.0_r, 33.75_r, 22.5_r, 11.25_r, 0.0_r};

    const i32 roll = BtlAi_Roll();
    // Falls evenly from about 30 frames at level 0 to 10 at level 29. A negative level waits no
    // time.
    if (argument == 2)
        side->seq.value =
            side->level < 0 ? 0 : static_cast<i32>(Real(kHighest - side->level) * kFramesPerLevel + 10.0_r);
    if (argument == 1) {
        // Half of the row's delay is certain and the roll adds a share of the other half: row 0
        // with a roll of 50 gives 22.5 + 11.25, cut to 33.
        const Real half = kDelays[BtlAi_GetLevelRow(side->level)] * 0.5_r;
        side->seq.value = static_cast<i32>(half + Real(roll) * 0.01_r * half);
    }
    return 0;
}

// How a combo goes on, by how far it is.
static i32 BtlAiPick_ComboBranch(BtlAiSide *side, i32, i32 argument)
{
    const i32 blow = AiThink_GetBlastStep(side), roll = BtlAi_Roll();
    // Argument 1 only clears the mark, so that a new combo may branch again.
    if (argument == 1) {
        side->seq.flags &= ~BtlAiSeqState::kBranched;
        return 0;
    }
    // Each blow has three rates in a row, which are added up to limits for one roll. Rates of 50,
    // 20 and 10 make 50, 70 and 80: a roll of 60 takes step 1, 75 takes step 2, and 80 or more
    // goes back to step 0.
    const i32 place = BtlAiTypeParam::kBranches + 3 * blow;
    const i32 first = BtlAi_GetTypeRate(side, place);
    const i32 second = first + BtlAi_GetTypeRate(side, place + 1);
    const i32 third = second + BtlAi_GetTypeRate(side, place + 2);
    // Whoever branched at blow 0 always takes the first step at blow 1.
    if (roll < first || (blow == 1 && side->seq.flags & BtlAiSeqState::kBranched))
        return 0;
    if (roll < second) {
        if (blow == 0)
            side->seq.flags |= BtlAiSeqState::kBranched;
        return 1;
    }
    return roll < third && !BtlAi_Sees(side, BtlAiSituation::kTargetGiant) ? 2 : 0;
}

static i32 BtlAiPick_FusionSlot(BtlAiSide *side, i32, i32)
{
    // A negative answer becomes the first step instead of ending the command.
    return std::max(BtlCharApi_PickFusionSlot(side->objId), 0);
}

static i32 BtlAiPick_TransformSlot(BtlAiSide *side, i32, i32)
{
    return std::max(BtlCharApi_PickTransformSlot(side->objId), 0);
}

struct Reserve {
    i32 member, score;
};

// The best one first.
static i32 listReserves(const BtlAiSide *side, Reserve *reserves)
{
    // Leaves out the active member and those without health. The array needs room for all the
    // others.
    const i32 active = BtlCharApi_GetActiveMember(side->objId);
    i32 count = 0;
    for (i32 member = 0; member < BtlCharApi_GetMemberCount(side->objId); member++) {
        const i32 health = BtlCharApi_GetMemberHpPercent(side->objId, member);
        const i32 ki = BtlCharApi_GetMemberKiPercent(side->objId, member);
        if (member == active || !health)
            continue;
        // Both parts are cut to whole numbers before they are added: health 75 and ki 25 give 52 +
        // 7 = 59.
        const i32 score = static_cast<i32>(Real(health) * 0.7_r) + static_cast<i32>(Real(ki) * 0.3_r);
        i32 place = count++;
        // Shifts lower scores back to make room. Equal scores stay in member order, because only a
        // strictly lower one moves.
        for (; place > 0 && reserves[place - 1].score < score; place--)
            reserves[place] = reserves[place - 1];
        reserves[place] = {member, score};
    }
    return count;
}

// Mostly the best one.
static i32 BtlAiPick_SwitchMember(BtlAiSide *side, i32 count, i32)
{
    // The row is the number of reserves found, and the two limits split the roll. With three, a
    // roll below 50 takes the best, one below 85 the second, any other the third. A fourth is
    // never taken.
    constexpr i32 kBelow[BtlChar::kMembers][2] = {{}, {100, 100}, {60, 100}, {50, 85}, {40, 70}};

    const i32 roll = BtlAi_Roll();
    Reserve reserves[BtlChar::kMembers];
    const i32 found = listReserves(side, reserves);
    side->seq.value = 0;
    if (found)
        side->seq.value = reserves[(roll >= kBelow[found][0]) + (roll >= kBelow[found][1])].member;
    return found == 1 ? 0 : random(count);
}

static i32 BtlAiPick_DummyMode(BtlAiSide *side, i32, i32)
{
    // Level -2 gives step 0, -3 gives step 1 and so on; higher levels also give 0.
    return std::max(-side->level - 2, 0);
}

static i32 BtlAiPick_PromptButton(BtlAiSide *side, i32, i32)
{
    constexpr i32 kButtons[] = {0x10, 0x20, 0x40, 0x80, 0x04};

    const i32 prompt = BtlCharApi_GetPromptButtons(side->objId);
    // When several buttons are asked for, the one that comes first in the table wins.
    for (i32 i = 0; i < 5; i++)
        if (prompt & kButtons[i])
            return i;
    return -1;
}

static i32 BtlAiPick_GuardMode(BtlAiSide *side, i32, i32 argument)
{
    constexpr i32 kValues[] = {0, 15, -1};

    if (!isBetween(argument, 1, 3))
        return -1;
    side->seq.value = kValues[argument - 1];
    return 0;
}

// Which of the directions leads away from the centre.
static i32 findOutward(const BtlAiSide *side, const Vec4 &position, i32 count)
{
    constexpr Real kTurn = Real::fromBits(0x3F490FD9); // an eighth, also for four directions
    constexpr Real kReach = 15.0_r;

    Vec4 rotation;
    BtlCharApi_GetRot(side->objId, &rotation);
    Vec4 direction = {Port_sinf(rotation.y), 0.0_r, Port_cosf(rotation.y), 0.0_r};
    Vec3_Normalize(&direction, &direction);
    i32 best = 0;
    Real farthest = 0.0_r;
    for (i32 i = 0; i < count; i++) {
        Vec4 point;
        Vec3_ScaleAdd(&point, &direction, &position, kReach);
        // The centre is the origin, so the probe that ends farthest from it points outwards. At z
        // = 100 with rotation 0, the first probe reaches 115 and direction 0 wins.
        const Real distance = Vec3_Length(&point);
        if (distance > farthest) {
            farthest = distance;
            best = i;
        }
        Vec3_RotateY(&direction, &direction, kTurn);
    }
    return best;
}

static i32 pickDirection(const BtlAiSide *side, i32 count)
{
    constexpr i32 kWeight = 10, kOutwardWeight = 3;

    i32 weights[8];
    std::fill_n(weights, count, kWeight);
    Vec4 position;
    BtlCharApi_GetPos(side->objId, &position);
    // Away from the middle, or anywhere on a ring stage, the outward direction becomes less likely
    // but stays possible. With eight directions its two neighbours do too, which makes a total of
    // 59 instead of 80.
    if (BtlChar_IsRingStage() || BtlStage_GetInnerRadius() * 0.5_r < Vec3_Length(&position)) {
        const i32 outward = findOutward(side, position, count);
        weights[outward] = kOutwardWeight;
        if (count == 8)
            weights[(outward + 1) % 8] = weights[(outward + 7) % 8] = kOutwardWeight;
    }
    i32 total = 0;
    for (i32 i = 0; i < count; i++)
        total += weights[i];
    i32 roll = random(total), direction = 0;
    // Walks through the weights until the roll falls inside one. With 3, 10, 10, 10 a roll of 14
    // leaves 11, then 1, and so gives direction 2. The roll is below the total, so the walk stays
    // inside the array.
    while (roll >= weights[direction])
        roll -= weights[direction++];
    return direction;
}

static i32 BtlAiPick_Direction(BtlAiSide *side, i32 count, i32 argument)
{
    if (count == 1)
        return 0;
    // Stages of four or eight steps ignore the units digit and draw by weight; the tens still set
    // the seconds.
    const i32 choice = within(count == 4 || count == 8 ? pickDirection(side, count) : std::abs(argument) % 10, count);
    if (choice >= 0)
        side->seq.value = argument / 10 * kFramesPerSecond;
    return choice;
}

static i32 BtlAiPick_SetTimer(BtlAiSide *side, i32, i32 argument)
{
    side->seq.value = argument;
    return 0;
}

// The command data picks a function by its index here, so the order must match that data.
const BtlAiPicker gBtlAiPickFuncs[kPickers] = {
    BtlAiPick_Random,       BtlAiPick_ByArg,         BtlAiPick_ArgSeconds,   BtlAiPick_ArgFrames,
    BtlAiPick_KiTarget,     BtlAiPick_SkillCharge,   BtlAiPick_LevelDelay,   BtlAiPick_ComboBranch,
    BtlAiPick_FusionSlot,   BtlAiPick_TransformSlot, BtlAiPick_SwitchMember, BtlAiPick_DummyMode,
    BtlAiPick_PromptButton, BtlAiPick_GuardMode,     BtlAiPick_Direction,    BtlAiPick_SetTimer,
};
