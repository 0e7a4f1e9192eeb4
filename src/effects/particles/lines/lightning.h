// Lightning: lines whose head circles around an axis or over a ball, and whose other points follow it.
#pragma once

#include "effects/particles/life.h"
#include "effects/particles/piece_emitter.h"
#include "effects/particles/pieces.h"

struct LightningDef {
    // Of flags.
    static constexpr u32 kEvenAdvance = 1 << 0, kEvenWidth = 1 << 1, kEvenRadius = 1 << 2, kEvenSpin = 1 << 3,
                         kKeyed = 1 << 4, kGlows = 1 << 5, kIsDots = 1 << 6, kClipped = 1 << 7, kFadesAtEnd = 1 << 8;
    enum Mode : u8 { kAroundAxis, kOnBall };
    // Whether lines have something; by another count whether they turn the other way round.
    enum Share : u8 { kAll, kNone, kHalf };
    enum Reversal : u8 { kForwards, kBackwards, kEitherWay };

    Real life, extraLife, delay, extraDelay; // seconds; extra: a random part of it is added
    Real fadeInUntil, fadeOutFrom, middle;   // fractions of a line's life
    EftLifeCurve width, extraWidth;
    EftLifeCurve radius, extraRadius;
    EftLifeCurve advance, extraAdvance; // a frame
    EftLifeCurve spin, extraSpin;       // half-turns a frame
    Real angle, extraAngle;             // whole turns
    Real pitch, yaw;                    // half-turns away from the axis, on a ball
    Real distance;                      // along the axis
    EftRange elevation;                 // half-turns
    Real keyTime, middleAt;
    i32 points, extraPoints;
    u8 layer, mode;
    u8 blends; // shares: from colour to colour instead of out of the dark, and which values change
    u8 advances, widens, opens, speedsUp;
    u8 reversal;
    u8 interval, count;
    u8 unused178[2];
    u32 flags;
};
static_assert(sizeof(LightningDef) == 184);

struct LightningPoint : ListNode {
    Vec4 position; // about the axis
};
static_assert(sizeof(LightningPoint) <= 48);

struct LightningLine : ListNode {
    static constexpr u32 kBackwards = 1 << 0;

    u32 flags;
    List points; // from its head
    Vec4 head;
    Vec4 colour;
    EftTint tint;
    EftSlope width, radius, advance, spin;
    Real angle, elevation;
    Real delay, age, life;
    Real fadeOut, fadeOutLeft; // when the whole effect ends
};
static_assert(sizeof(LightningLine) <= 304);

struct LightningEmitter : EftPieceEmitter {
    static constexpr u32 kLinesFade = kFades << 1;

    const LightningDef &definition() const { return *reinterpret_cast<const LightningDef *>(request.definition.get()); }
    const EftPieceColours &colours() const { return *reinterpret_cast<const EftPieceColours *>(request.colours.get()); }
};
static_assert(sizeof(LightningEmitter) <= 400);

struct LightningMgr {
    List lines, points; // free ones
    Ref<BtlTaskList> emitters;
};

void Lightning_Emit(LightningEmitter *emitter, LightningMgr *manager);
void Lightning_Step(LightningEmitter *emitter, LightningMgr *manager);
void Lightning_GiveLine(LightningEmitter *emitter, LightningMgr *manager, LightningLine *line);
