// One fighter of the running battle, and the table of all. A team's members share the record of the one who fights.
//
// All of this is game state: it goes back when online play corrects the past, and copies of a record must work, too. So
// find a fighter's data through his record, never by its place in the table.
#pragma once

#include "actions/requests.h"
#include "battle/fighter/flags.h"
#include "battle/fighter/input_state.h"
#include "battle/fighter/pose.h"
#include "battle/fighter/stat_group.h"
#include "battle/hits/reactions.h"
#include "battle/member.h"
#include "battle/sound_requests.h"
#include "cameras/cut_camera.h"
#include "core/math/types.h"
#include "core/ref.h"

struct BtlAtkRow;

struct BtlPlacement {
    Vec4 position;
    Vec4 rotation;
    i32 zone; // of the stage
    i32 grounded;
    i32 flying;
};

struct BtlLook {
    Vec4 offset;    // from the object's position to its head
    Vec4 direction; // of length 1
    Real height;
    i32 enabled;
    i32 looking;
    i32 snaps; // at once instead of slowly
};

struct BtlVibration {
    i32 enabled; // the player's option
    Real strength;
    i32 strongFrames, weakFrames;
    i32 phase;
    i32 weakToggle;
};

// An object that a technique brings in beside the fighter.
struct BtlPartner {
    i32 attached;
    i32 resource; // its model's handle
    i32 objectId;
    i32 unused3;
};

struct BtlEffectWork {
    Real blur;             // of the screen
    i32 charEffect;        // 1 while the character's effect runs
    i32 flashes[2];        // counters, 0 to 3
    i32 burstNode;         // where the rush burst starts
    Vec4 deflectDirection; // along which a deflected blast leaves
};

struct BtlChar {
    static constexpr i32 kMembers = 5;
    static constexpr i32 kSnapshots = 7;
    static constexpr i32 kVoices = 57;
    static constexpr i32 kFullSwitchGauge = 100000;
    static constexpr i32 kFullMomentum = 100000;

    i32 actor; // place in the table; also the side and the tag-team seat
    i32 pad;
    i32 side;
    i32 objectId;

    BtlPose pose;
    BtlPose previousPose; // when the frame began
    Vec4 snapshotPositions[kSnapshots];
    Vec4 snapshotRotations[kSnapshots];
    u32 snapshotMask;

    BtlCharCamera camera;
    BtlInputState input;

    // The action machine.
    i32 action;
    i32 requestedAction; // -1 for none
    i32 prevAction;      // when the frame began
    i32 actionQueue[4];  // the head first; -1 for none
    i32 actionFrame;
    i32 prevActionFrame;
    Real aimPitch;
    i32 holdForced;
    // The current action's own work, cleared when it changes. Handlers say which words they use.
    union {
        i32 actionLocals[20];
        Real actionReals[20];
        Vec4 actionVectors[5];
    };

    // The animation.
    i32 animation;
    i32 requestedAnimation; // -1 for none
    i32 prevAnimation;
    i32 subAnimation; // -1 for none
    Real blendTime;
    Real playbackRate;
    i32 stallCount, prevStallCount;

    // The team.
    i32 activeMember;
    i32 memberCount;
    i32 switchGauge;
    i32 switchTarget;
    BtlMember members[kMembers];
    i32 switchOption; // the side may change members
    BtlSwitchRequest switchRequest;
    i32 formChangeAllowed;
    BtlFormRequest formRequest;

    // Attacks.
    BtlAtkSetup preparedAttack, attack; // the next one, and the one that runs
    i32 lastAttack;                     // the action that was prepared last
    Real chargeLevel, chargeFill;       // of charged strikes, up to 1
    i32 fullChargeFrames;
    i32 chargeMomentum; // hits fill it
    i32 momentumFloor, momentumFloorTimer;
    i32 chargeBonus, chargeBonusTimer;
    i32 rushStep, rapidStep;
    i32 dashChain, dashChainLimit;
    i32 vanishChain, vanishChainLimit;
    i32 evadeCount;
    i32 dodgeVariant;
    Real searchAngle, searchRange;
    BtlCombo combo;
    BtlQueuedDamage queuedDamage;

    // Ki blasts.
    Vec4 aimDir;
    i32 fireNode;
    Real blastChargeLevel;
    i32 blastsFired, blastRefillTimer;
    i32 handToggle;

    // Skills and techniques. Binding a model clears the first block.
    struct Skills {
        i32 slotOn[2]; // a skill's stat effect runs
        i32 techniqueModsOn, powerModsOn;
        i32 dodgesLeft, counterDodgesLeft; // automatic dodges left
        i32 lastSkillSlot;
        i32 steadyTimer; // steadier against knock-downs
        i32 armourTimer; // hits don't make him flinch
        i32 autoDodgeTimer;
        i32 kiDrainPerFrame;
        i32 unused[5];
    } skills;
    static_assert(sizeof(Skills) == 64);
    i32 strengthenUses; // 0 to 3: more damage
    i32 stackCounter;   // 0 to 10: more damage
    i32 techCooldown;
    Real techCharge; // 0 to 1, of the running technique
    i32 techFullFrames;
    i32 regenTick;

    // Clashes.
    i32 clashCount; // presses or points
    i32 exchangeNo;
    i32 exchangeAnswer; // the frame of the right answer, -1 none yet, -2 a wrong one
    i32 strugglePoints;

    // Hits that he deals and takes.
    i32 hitTarget; // -1 for none
    i32 prevHitWindow;
    i32 hitFrameNo; // frames in reach of the current attack
    i32 reactCode;  // the reaction that waits; kReactNone for none
    i32 reactBackSide;
    Real reactHitYaw;
    Real reactYaw, reactPitch; // the heading of a launch or a release
    Real reactStrength;
    i32 reactVariant; // of the last stagger
    i32 pendingThrowDamage;
    u8 reactCounts[kReactCodes]; // in this combo
    u8 reactAge[kReactCodes];    // frames since, up to 100
    BtlThrown thrown;
    BtlRushState rush;
    BtlRushMeasure rushMeasure;
    i32 rushSlot;     // of the last rush hit
    Vec4 carryVector; // how the fighter whom he holds moves
    i32 stunFrames;
    i32 recoverWindow;
    i32 mashOut;
    i32 shakeTimer; // of a hit that he takes without flinching
    i32 hurtLookTimer;
    i32 skillHoldTimer, skillHoldLevel; // held, and blinded by a skill
    BtlDefenceWindows defence;
    i32 freezeFrames, pendingFreeze, pendingFreezeDelay;
    i32 framesToReach; // -1 when unknown
    u64 actionBits;    // what he does, for the computer

    BtlStatGroup stats[4];
    BtlCharFlags flags;
    u8 effectBits[9], previousEffectBits[9]; // 72 of them
    BtlEffectWork effects;
    BtlPartner partner;

    i32 aiDriven;
    u32 injectedButtons;
    Real injectedX, injectedY;

    // Placement.
    Vec4 relativePosition, relativeRotation;
    BtlPlacement saved;
    Vec4 warp;
    BtlLook look;

    // The story's script.
    i32 scriptMotion, scriptMotionFrame, scriptLoopMode;
    Vec4 scriptPosition, scriptRotation;
    i32 storyTimer;
    i32 storyWord;

    i32 heldTechSlot;   // -1 for none
    i32 livePromptSlot; // whose prompt counts in this frame; -1 for none
    u64 frameBits;      // events of this frame
    u32 onceBits[4];    // stay for the whole battle
    BtlVibration vibration;
    i32 voiceVariants[kVoices];
    i32 voiceCooldowns[kVoices];
    Ref<u8> stageTables[3]; // where techniques stand on each stage; null for none
};

// The change of a form, a member or an object that waits for its data.
struct BtlChangeEntry {
    enum Kind : i32 { kFighter, kObject };

    i32 actor;
    Kind kind;
    i32 args[7];
};

struct BtlChangeWork {
    static constexpr i32 kEntries = 32;
    enum State : i32 { kIdle, kPending, kTaken, kLoaded, kReady, kDone };

    BtlChangeEntry ring[kEntries];
    Ref<BtlChangeEntry> current;
    i32 write, read;
    i32 state;
    i32 isLoaded;
    i32 isAbandoned; // while the loader is at it
    i32 busy;        // the battle's time stands still
};

// Blows that two fighters exchange while they vanish and appear along the stage's paths.
struct BtlExchange {
    i32 level; // 0 to 2
    i32 count;
    i32 path, point;
    i32 pointsLeft;
    i32 direction, previousDirection; // to press; 0 to 3
};

// Of a battle with two fighters.
struct BtlClashWork {
    i32 state; // 0 none, 1 to 5 beams, 6 to 8 blows, 9 to 11 exchange
    i32 struggleFrames;
    i32 struggleResult; // 0 or 1: the winner
    i32 balance;
    Real bias;
    Vec4 point; // where the beams meet
    i32 blowFrames;
    i32 blowWinner;
    BtlExchange exchange;
};

struct BtlVoiceRow {
    i16 first;
    i16 variants;
    Real cooldown; // seconds
};
static_assert(sizeof(BtlVoiceRow) == 8);

struct BtlGaugeRow {
    i32 health, ki, unused, blastStocks;
};
static_assert(sizeof(BtlGaugeRow) == 16);

struct BtlPromptRow {
    u8 buttons[2];
    u8 direction;
    u8 unused[17];
};
static_assert(sizeof(BtlPromptRow) == 20);

struct BtlCharTable {
    i32 count;
    Ref<BtlChar> fighters;
    Ref<BtlCharSndRing> oneShots, loops; // for each fighter
    u32 started;
    i32 frame;
    u32 seed; // of the fighters' random numbers
    i32 stageTimer;

    // From the common battle pack; null when its entry is empty.
    Ref<const u32> animationFlags;
    Ref<const u8> sharedCuts;
    u32 sharedCutCount;
    Ref<const BtlVoiceRow> voices;
    Ref<const BtlAtkRow> attackRows;
    Ref<const BtlGaugeRow> gaugeRows;
    Ref<const BtlPromptRow> prompts;

    BtlClashWork clash;
    BtlCharSndQueue sounds;
    i32 replaySide; // that is watched
    BtlChangeWork change;
};

// Null outside battles.
extern Ref<BtlCharTable> gBtlChars;
