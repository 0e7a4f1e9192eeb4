// A fighter's state flags. Each is held until it is cleared, or set for one frame, and remembers its last value.
//
// A frame has phases, which a fighter enters one after the other. A flag that was set for one frame ends when the phase
// in which it was set comes round again, so every reader sees it once, wherever in the frame he reads.
#pragma once

#include "battle/fighter/flag_names.h"
#include "platform/types.h"

#include <initializer_list>

struct BtlChar;

struct BtlCharFlags {
    static constexpr i32 kCount = 317;
    static constexpr i32 kWords = 10;

    u8 phase;
    u32 held[kWords];
    u32 frame[kWords];
    u32 previousHeld[kWords];
    u32 previousFrame[kWords];
    u8 phases[kCount + 3]; // in which each flag was last written
};

enum BtlFramePhase : u8 {
    kPhaseReset = 1, // outside frames
    kPhaseInput,
    kPhaseBegin,
    kPhaseAction,
    kPhaseActionEnd,
    kPhasePartner,
    kPhasePushOut,
    kPhaseStage,
    kPhaseGround,
    kPhaseHits,
    kPhaseEnd,
    kPhaseDone,
};

void BtlChar_SetStage(BtlChar *fighter, i32 phase);
i32 BtlChar_GetStage(const BtlChar *fighter);
void BtlChar_PromoteFlags(BtlChar *fighter, i32 phase);

void BtlChar_SetHeldFlag(BtlChar *fighter, i32 flag);
void BtlChar_SetFlag(BtlChar *fighter, i32 flag); // for one frame
void BtlChar_SetFlags(BtlChar *fighter, std::initializer_list<i32> flags);
void BtlChar_ClearFlag(BtlChar *fighter, i32 flag);
void BtlChar_ClearFlagRange(BtlChar *fighter, i32 first, i32 last); // in either order
void BtlChar_HoldFlag(BtlChar *fighter, i32 flag, bool on);         // or clears it
void BtlChar_ToggleHeldFlag(BtlChar *fighter, i32 flag);
i32 BtlChar_TestFlag(const BtlChar *fighter, i32 flag);
i32 BtlChar_TestPrevFlag(const BtlChar *fighter, i32 flag);
i32 BtlChar_IsFlagRaised(const BtlChar *fighter, i32 flag);  // set now, but not a frame ago
i32 BtlChar_IsFlagDropped(const BtlChar *fighter, i32 flag); // the reverse

// These stay for the whole battle.
void BtlChar_SetOnceBit(BtlChar *fighter, i32 bit);
i32 BtlChar_TestOnceBit(const BtlChar *fighter, i32 bit);

// What happened in this frame.
void BtlChar_SetFrameBits(BtlChar *fighter, u64 mask);
