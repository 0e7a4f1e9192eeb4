// What the computer knows, plans and presses for one fighter. All of it is game state.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "stages/navigation.h"

struct BtlAiFighterParam;

// The pad that it plays with. Buttons are those of BtlAiPad_Set.
struct BtlAiPadState {
    static constexpr i32 kButtons = 14, kCodes = 14; // a last state for the codes
    static constexpr u32 kReleased = 1, kPressedOnce = 2, kLatched = 4;

    u32 buttons; // the game's
    Real stickX, stickY;
    u32 states[kButtons + 1];
    Real prevX, prevY;
    i32 countdown;
};

struct BtlAiCommand {
    i32 command;
    i8 argument;
};

// The commands that it carries out, the last one first.
struct BtlAiSeqState {
    static constexpr i32 kMost = 8;
    enum Phase : i32 { kInit, kStart, kRun, kEnd };

    static constexpr u32 kFollowsPath = 0x2;
    static constexpr u32 kWayBlocked = 0x4;        // where it is going now,
    static constexpr u32 kGoalBlocked = 0x8;       // and the straight way to the goal,
    static constexpr u32 kGoalBehindObject = 0x10; // by something that can break
    static constexpr u32 kReached = 0x40;          // the motion that the step is for
    static constexpr u32 kMarked = 0x80;
    static constexpr u32 kBranched = 0x100; // a combo's first choice was the second branch
    static constexpr u32 kFullCharge = 0x200;
    static constexpr u32 kIgnoresHits = 0x400;
    static constexpr u32 kNoButtons = 0x800;
    static constexpr u32 kTechniqueBegan = 0x1000;

    u32 flags;
    i32 depth;
    i32 phase;
    i32 stage;
    i32 step;
    BtlAiCommand entries[kMost];
    i32 value; // a time, an amount or a member, as the command's picker chose
    i32 timer;

    // When the stage began.
    i32 startMotion;
    Real startCharge;
    Real startDist;

    i32 listId; // the rules that are being tested
    i32 powerCooldown;
    Real prevFacingX, prevFacingZ;
    i32 savedCmd; // what the power-up follows

    i32 top() const { return depth > 0 ? entries[depth - 1].command : -1; }
    i32 bottom() const { return depth > 0 ? entries[0].command : -1; }
};

struct BtlAiMoveWork {
    static constexpr u32 kStalled = 1;
    static constexpr i32 kNear = 1, kWanders = 4; // of moveMode

    StgNavPath path;
    i32 replanTimer;
    i32 moveMode; // how far from the target, as in the ranges
    Vec4 moveGoal;
    Real waypointDist;
    i32 heightMode;
    i32 dirKind; // drawn for every move, but nothing follows it
    u32 moveFlags;
    Vec4 stillPos;
    i32 stillFrames;
    i32 moveFrames;
};

struct BtlAiAtkWork {
    static constexpr u32 kUntilDash = 1, kWaitsForRecovery = 2, kThenCombo = 4;
    enum Kind : i32 { kPlain, kAgainstAttack, kAgainstGuard };

    u32 held, mashed;
    Real chargeTarget;
    i32 startMotion;
    u32 atkFlags;
    i32 sameMotionWait, recoverWait;
    i32 comboKind;
};

struct BtlAiThinkState {
    static constexpr i32 kGroups = 14; // also the number for none
    static constexpr i32 kSubGroups = 4;
    static constexpr i32 kConditions = 8;

    struct Roll {
        i32 roll, total;
    };

    i32 group;
    i32 column;
    i32 skillSlot; // that a rule has chosen, or -1
    i32 code;      // the condition that is being tested, and its place
    i32 condIndex;
    Roll rolls[kConditions];
    i32 sub;
    i8 basicRate[kGroups];
    u8 ranges[3][kGroups]; // of the rolls for the lists 1 to 3
    u8 subRange[kSubGroups];
    i32 cooldown; // of skills
};

// What it has noticed or answered. Answers are forgotten when the target does something else.
enum BtlAiNote : u32 {
    kNoteNotBehind = 1 << 0,
    kNoteStrike = 1 << 1, // the target's, that it must answer
    kNoteHardFall = 1 << 2,
    kNoteApproach = 1 << 3,
    kNoteBurstPassed = 1 << 4,
    kAnsweredStrike = 1 << 5,
    kAnsweredAttack = 1 << 6,
    kAnsweredTechnique = 1 << 7,
    kAnsweredVanish = 1 << 8,
    kAnsweredSmash = 1 << 9,
    kAnsweredEarly = 1 << 10,
    kAnsweredBeam = 1 << 11,
    kAnsweredKind3 = 1 << 12,
    kAnsweredKind0 = 1 << 13,
    kAnsweredDown = 1 << 14,
    kAnsweredRecovery = 1 << 15,
    kAnsweredPrompt = 1 << 16,
    kAnsweredMarked = 1 << 17,
    kAnsweredChance = 1 << 18,
    kSawRecovery = 1 << 19,
    kSawBurst = 1 << 20,
    kAnswers = 0x1FFFE0,
};

struct BtlAiSide {
    static constexpr i32 kRanges = 5;
    static constexpr u32 kHasKind6 = 1, kHasKind7 = 2, kIsArtificial = 4; // of kitFlags

    i32 objId;
    i32 type;
    i32 level; // 0 to 29; -1 stands still, below it are the training's dummies
    u32 kitFlags;
    i32 kiLow, kiHigh;                  // for the cheaper and the dearer technique, in thousands
    Ref<const BtlAiFighterParam> param; // null for a fighter without computer player
    BtlAiSeqState seq;
    Real ranges[kRanges];
    BtlAiMoveWork move;
    BtlAiAtkWork atk;
    BtlAiPadState pad;
    u64 situation; // bits of BtlAiSituation
    i32 busyFrames;
    i32 notedClass, notedMotion; // of the target
    u32 note;
    i32 transformWait, fusionWait, switchWait;
    Real approachDistance;
    BtlAiThinkState think;
};
