// Strands: short bands that grow out of a point node by node, writhe, and shrink away again.
#pragma once

#include "effects/particles/piece_emitter.h"
#include "effects/particles/pieces.h"

struct StrandRange {
    Real base[3], extra[3]; // a random part of the extra is added
};

// Angles are in half-turns, times in seconds.
struct StrandDef {
    // Of flags.
    static constexpr u8 kKeyed = 1 << 0, kClipped = 1 << 1, kPulses = 1 << 2, kGlows = 1 << 3,
                        kFollowsDirection = 1 << 4;
    enum Mode : u8 { kDrifts, kCrawls, kSpirals };
    enum Colouring : u8 { kChanges, kChangesForSome };

    u8 flags;
    u8 unused1[3];
    u8 mode, colouring, layer;
    u8 unused7;
    u8 count, extraCount; // in a burst
    u8 unused10[2];
    Real keyTime, middleAt;
    Real interval[3];
    StrandRange pitch, yaw, roll; // changes from one strand to the next
    Real unused104[3];
    Real growth[3], retraction[3]; // nodes a frame
    StrandRange life;
    Real unused164[3];
    StrandRange width;
    EftKeyedPulse widthPulse;
    Real flashAt[3], flashWidth[3], flashLight[3]; // it appears with a flash at a fraction of its life
    StrandRange startLength, endLength;
    Real jitter[3]; // by a segment's length
    Real unused332[3];
    StrandRange drift;
    StrandRange bendX, bendY;   // from node to node
    StrandRange steerX, steerY; // of its head, a frame
    Real fadeIn[3], fadeOut[3];
};
static_assert(sizeof(StrandDef) == 488);

struct StrandNode : ListNode {
    Vec4 place, jitter; // from the emitter
    Real widths[2];
    Real distance, amplitude;
};
static_assert(sizeof(StrandNode) <= 96);

struct Strand {
    static constexpr u32 kAlive = 1 << 0, kGrown = 1 << 1, kRetracted = 1 << 2, kFlashed = 1 << 3, kFinished = 1 << 4;

    u32 flags;
    List nodes;
    Vec4 drift;
    Vec4 colour, startColour, colourChange;
    Real shown; // nodes
    Real age, life, retractAt, flashAt, fadeOutAt;
    Real fadeIn, fadeOut, fadeOutLeft;
    Real pitch, yaw, roll; // of its head
    Real bendX, bendY, steerX, steerY;
    Real width, light; // factors
    EftPulse widthPulse, colourPulse;
};

struct StrandEmitter : EftPieceEmitter {
    static constexpr i32 kStrands = 16, kArms = 4;

    Mtx aim;
    Strand strands[kStrands];
    i32 nodes; // of a new strand
    i32 arm;   // strands start in four directions in turn
    Real armPitch[kArms], armYaw[kArms];
    Real roll;
    Real untilNext;

    const StrandDef &definition() const { return *reinterpret_cast<const StrandDef *>(request.definition.get()); }
    const EftPieceColours &colours() const { return *reinterpret_cast<const EftPieceColours *>(request.colours.get()); }
};
static_assert(sizeof(StrandEmitter) <= 3856);

void Strand_Emit(StrandEmitter *emitter, List *free);
void Strand_StepAll(StrandEmitter *emitter, List *free);
void Strand_Jitter(StrandNode *node);
void Strand_DrawAll(const StrandEmitter &emitter);
