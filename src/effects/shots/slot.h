// A fighter's shots: one slot for each of his skills and techniques, with what its shots are like.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlTask;

// What the battle asks for.
struct EftShotReq {
    i32 actor; // the fighter's object
    i32 slot;  // 0 and 1 skills, 2 to 4 techniques
    i32 zone;  // of the stage, where he is
    Real size;
    Real shotTime; // seconds
    Real speed;
    Real turnRate; // radians a frame
};
static_assert(sizeof(EftShotReq) == 28);

struct EftShotParam {
    enum Class : u8 { kSkill, kTechnique, kUltimate };

    // Of flags.
    static constexpr u32 kHits = 1 << 0;
    static constexpr u32 kStays = 1 << 1, kNoAbsorb = kStays; // it doesn't fly
    static constexpr u32 kNodesOfEvents = 1 << 2, kFixedNodes = 1 << 3;
    static constexpr u32 kGoesOn = 1 << 5; // through what it hits
    static constexpr u32 kNoStruggle = 1 << 8;
    static constexpr u32 kBlurs = 1 << 9; // the stage
    static constexpr u32 kRaisesDust = 1 << 10;
    static constexpr u32 kAimsAnew = 1 << 11; // at every fire event
    static constexpr u32 kFromMouth = 1 << 13;
    static constexpr u32 kThrowsPieces = 1 << 15;
    static constexpr u32 kHitsOnce = 1 << 16;
    static constexpr u32 kHasModel = 1 << 17, kHasRings = 1 << 18; // in its pack
    static constexpr u32 kChangesStage = 1 << 21;
    static constexpr u32 kNoFlash = 1 << 22;
    static constexpr i32 kRushSkill = 4, kRush = 9; // attackKind, of skills and of techniques

    i16 technique;
    i16 power; // in struggles and clashes
    u8 kind;   // Class
    u8 attackKind;
    u8 hitKind;
    u8 unused7;
    u8 hitShape; // 0 spheres, 1 capsules
    u8 pieces;
    i8 extraHits;   // after the first
    i8 hitInterval; // frames between them
    u8 keepsAim;
    i8 shotKind;
    u8 nodes[6];
    u8 extraByte;
    u8 unused21;
    i16 eventFrames[6];
    u32 unused34;
    i32 shotTime; // frames
    Real blastLife;
    Real size;
    Real speed, turnRate;
    u32 flags;
    i16 fighterImpact, stageImpact; // sets of emitters, negative for none
    i16 shots;
    i16 unused66;
    i16 blurStart, blurStop; // cues
    Real step;               // of a technique shot, each frame
    Real fighterImpactScale, stageImpactScale;
    u8 streaks[8];
    Real streakAngles[8]; // degrees
    i16 streakParam;
    i16 unused126;
    Real hitScale;
    Real lastScale;
};

// Shots get it as the argument of their Init.
struct EftShotSlot {
    static constexpr i32 kSlots = 6;        // the last one is always without shots
    static constexpr u32 kAimKept = 1 << 1; // of startWord

    EftShotReq request; // the last one
    Ref<u8> pack;       // null for a slot without shots
    i32 fighter;
    Ref<EftShotParam> parameters;
    Ref<BtlTask> group; // above its shots
    Vec4 keptAim;
    u32 startWord;
};

void EftShot_Request(const EftShotReq *request);
