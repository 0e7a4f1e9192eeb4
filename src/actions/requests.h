// What actions leave in the fighter's record for themselves and for the battle core.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// An attack as its row of the attack table and the situation made it.
struct BtlAtkSetup {
    u32 attr;
    i16 motion, motion2; // -1 for none
    i8 parts;
    u8 leadIn;
    i8 cut;                       // of the camera; negative for none
    i8 firstFollow, secondFollow; // attacks counted from 0; negative for none
    u8 unused13[3];
    Real step;
    Real cancelAt;     // progress after which another action may begin
    Real timeToImpact; // frames
    Real approach;     // speed
    i32 followFlag;
};
static_assert(sizeof(BtlAtkSetup) == 36);

// A transformation or fusion that waits for its model.
struct BtlFormRequest {
    i32 slot;
    i32 chara;
    i32 costume;
    i32 cost;
    i32 kind;     // 5 for a fusion
    i32 formWord; // the new member's variant
    i32 motions, extras, voice;
    i32 extra; // the partner's model
    i32 partCostume;
    i32 partner; // the fusion's other member, or -1
    i32 unused12;
};
static_assert(sizeof(BtlFormRequest) == 52);

struct BtlSwitchRequest {
    i32 member;
    i32 chara;
    i32 costume;
    i32 formWord;
    i32 models[3];
};

// How a rush sequence or a rush catch runs. The catch (battle/hits/throws.cpp) writes it whole, for both fighters: the
// victim has a copy of the attacker's record. Afterwards the sequence only notes its frames.
struct BtlRushState {
    i32 technique; // its id
    i32 attacker, victim;
    i32 slot; // 2 to 4
    i32 stepCount;
    i32 landingKind; // what the victim does afterwards
    i32 loadWaitStep;
    i32 lastStep;
    i32 partnerChara, partnerCostume, partnerForm, partnerValue;
    i32 throwAnglesOn;
    i32 oneDamage;
    i32 holdThroughFinish;
    i32 caughtTurn;
    i32 knockOutAction;
    i32 loopsCaughtMotion;
    i32 attackerChangesForm, victimChangesForm;
    i32 placeAtFirstStep;
    i32 pairedOption;
    i32 caughtDown;
    i32 putDownAtEnd;
    Real throwYaw, throwPitch;
    i32 releaseFlag;
    Real stepFrames[5]; // how far each step of the sequence has come
};

// What the steps of a rush sequence hold, all together. It is counted while the technique is still on its way, and the
// damage is set up with it after the catch (super/rush_damage.cpp).
struct BtlRushMeasure {
    i32 hitEvents;
    i32 totalFrames;
    i32 drainStartFrame, drainEndFrame, drainStartStep, drainEndStep;
};

// How a fighter leaves a grab or a throw.
struct BtlThrown {
    i32 reaction;   // queued after the release
    i32 quickStart; // motions begin without a blend
    i32 silent;
    Real releaseYaw, releasePitch;
};
