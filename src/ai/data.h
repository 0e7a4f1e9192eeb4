// What the disc says about the computer's play: rules, commands, and percentages for each kind of character.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

enum class BtlAiSituation : i16;
struct BtlAiSide;

// A rule holds while its situation lasts and its conditions are met.
struct BtlAiRule {
    static constexpr i32 kConditions = 8, kCommands = 4;
    static constexpr u8 kAsBefore = 254, kNone = 255;   // conditions; the second one also ends the commands
    static constexpr u8 kEndsList = 0, kSetsColumn = 4; // first commands
    static constexpr i32 kZero = 127;                   // of an argument

    BtlAiSituation situation;
    u8 unused[2];
    u8 conditions[kConditions];
    u8 arguments[kConditions];
    u8 commands[kCommands];
    u8 commandArguments[kCommands];
};
static_assert(sizeof(BtlAiRule) == 28);

struct BtlAiRuleList {
    i16 count;
    u8 unused[2];
    Ref<const BtlAiRule> rules; // behind this record
};
static_assert(sizeof(BtlAiRuleList) == 8);

struct BtlAiStepRec {
    i8 test; // when it is done
    i8 stage;
    u8 unused[2];
    u16 padType;
    i16 motionClass; // that it leads to
    u32 held, mashed, once;
};
static_assert(sizeof(BtlAiStepRec) == 20);

struct BtlAiCmdTable {
    static constexpr i32 kCommands = 128, kMotions = 512;

    // Of flags.
    static constexpr u16 kEndsWhenHit = 1, kWaitsUntilFree = 2, kSeen = 4, kEndsInClash = 8, kEndsAtTechnique = 16;
    // Of motionFlags.
    static constexpr u8 kNoReactions = 1, kPassing = 2;

    u32 unused;
    Ref<const BtlAiStepRec> steps; // behind this record
    u16 firstStep[kCommands];
    u8 stepCount[kCommands];
    i8 picker[kCommands];
    i8 timeLimit[kCommands]; // seconds
    u16 flags[kCommands];
    i8 motionClass[kMotions];
    u8 motionFlags[kMotions];
};
static_assert(sizeof(BtlAiCmdTable) == 1928);

// Percentages of the lowest and of the highest level. Names are places in both.
struct BtlAiTypeParam {
    static constexpr i32 kBasic = 4;                                  // 14 groups of 8
    static constexpr i32 kColumns[] = {116, 228, 376, 432, 592, 648}; // by kind
    static constexpr i32 kActs = 340;
    static constexpr i32 kBranches = 364; // three for each step of a combo
    static constexpr i32 kAgainstRush = 680;
    static constexpr i32 kPowerThreshold = 684;
    static constexpr i32 kSwitchThreshold = 685;
    static constexpr i32 kLowHealthBonus = 686;
    static constexpr i32 kBlowClash = 687, kBeamClash = 689; // behind, and leading
    static constexpr i32 kDown = 692, kRecovery = 693;
    static constexpr i32 kLowKi = 694, kVeryLowKi = 695;
    static constexpr i32 kMisc = 696;
    static constexpr i32 kSize = 704;

    i8 rates[2][kSize];
};
static_assert(sizeof(BtlAiTypeParam) == 1408);

// The same from a fighter's own parameters.
struct BtlAiFighterParam {
    static constexpr i32 kRates = 8; // of conditions
    static constexpr i32 kFormThreshold = 15;
    static constexpr i32 kAirRushOptions = 80, kRushOptions = 20; // 12 for each blow of a rush
    static constexpr i32 kLastBlow = 68;
    static constexpr i32 kDashFollowUps = 72, kFollowUps = 128;
    static constexpr i32 kOptionsAgainstGuard = 136, kOptionsAgainstAttack = 184;
    static constexpr i32 kBlasts = 230; // two for each ki blast in flight
    static constexpr i32 kSize = 248;
    static constexpr i8 kShortAttackCharge = 1, kShortBlastCharge = 2; // of the first byte

    i8 rates[2][kSize];
    u8 unused[16];
};
static_assert(sizeof(BtlAiFighterParam) == 512);

struct BtlAiData {
    static constexpr i32 kLists = 8, kTypes = 32;

    // In bytes; 0 for what the disc doesn't have.
    i32 commandsSize;
    i32 listSizes[kLists];
    i32 typeSizes[kTypes];

    // Set when it is bound. The sections follow in this order.
    Ref<BtlAiCmdTable> commands;
    Ref<BtlAiRuleList> lists[kLists];
    Ref<const BtlAiTypeParam> types[kTypes];
};
static_assert(sizeof(BtlAiData) == 328);

// Finds everything in the battle pack. Without sound data there is no computer player.
void AiThink_BindData(i32 isBound);

const BtlAiTypeParam *BtlAi_GetTypeParam(const BtlAiSide *side); // null without data

// Of a fighter's motion. Classes 1 to 7 are those of hits.
i32 BtlAi_GetMotionClass(i32 objectId);
i32 BtlAi_GetMotionFlags(i32 objectId);
constexpr i32 kClassIdle = 0, kClassFastDash = 10, kClassDash = 11, kClassRush = 13, kClassAirRush = 14;
constexpr i32 kClassSmash = 15; // three
constexpr i32 kClassKiBlast = 18, kClassTechnique = 24, kClassGuard = 26, kClassClash = 32;

constexpr bool isBetween(i32 value, i32 first, i32 last)
{
    return value >= first && value <= last;
}
constexpr bool isHitClass(i32 motionClass)
{
    return isBetween(motionClass, 1, 7);
}
constexpr bool isRushClass(i32 motionClass)
{
    return motionClass == kClassRush || motionClass == kClassAirRush;
}
constexpr bool isSmashClass(i32 motionClass)
{
    return isBetween(motionClass, kClassSmash, kClassSmash + 2);
}

// Which blow of a rush a motion is, 0 to 3; -1 for others.
constexpr i32 BtlAi_GetRushBlow(i32 motion)
{
    return isBetween(motion, 55, 58) ? motion - 55 : isBetween(motion, 60, 63) ? motion - 60 : -1;
}

// Steps of a command, from 0.
i32 BtlAi_GetStepCount(i32 command);
const BtlAiStepRec *BtlAi_GetStep(i32 command, i32 step);
