// Particles in rings: squares that fly out from a point to all sides, one for each place on the rings of a ball.
#pragma once

#include "effects/particles/squares/square.h"

struct RingDef {
    // Of flags.
    static constexpr u8 kFollowsDirection = 1 << 0, kMirrors = 1 << 1, kReversesSome = 1 << 2, kClipped = 1 << 3,
                        kBeginsAnywhere = 1 << 4, kKeepsTurning = 1 << 5, kTurns = 1 << 6, kPulses = 1 << 7;
    // Of flags2.
    static constexpr u8 kGlows = 1 << 0, kKeyed = 1 << 1;
    enum Style : u8 { kFlat, kFacesCamera };
    enum Colouring : u8 { kChanges, kStays, kChangesForSome };

    EftLifeCurve sizes[3], extraSizes[3]; // extra: a random part of it is added
    Real roll[3], extraRoll[3];           // whole turns
    Real tumbleX[3], extraTumbleX[3];     // half-turns a frame
    Real tumbleY[3], extraTumbleY[3];
    Real spin[3], extraSpin[3];
    Real elevation[3], extraElevation[3]; // half-turns from its place
    Real azimuth[3], extraAzimuth[3];
    Real distance[3], extraDistance[3], innerDistance[3];
    Real speed[3], extraSpeed[3];
    Real pivotX[3], pivotY[3];
    Real life[3], extraLife[3], wait[3], extraWait[3]; // seconds
    SquareWave wave;
    Real rollStep;                                     // half-turns from one new square to the next
    EftLifeCurve turnX, extraTurnX, turnY, extraTurnY; // of the whole, in turns a frame
    EftLifeCurve scale, extraScale;
    EftLifeCurve rings;
    Real turnTime, middleOfTurn; // seconds, a fraction
    SquareTimes times;
    u8 flags, flags2;
    u8 unused502[2];
    SquareSheet sheet;
    Real firstRing, lastRing; // fractions of all
    Real tiltX, tiltY;        // half-turns
    u8 style, colouring;
    u8 unused526[2];
};
static_assert(sizeof(RingDef) == 528);

struct RingSquare : Square {
    Vec4 direction;
    Real distance, speed;
    Real roll, spin;
    Real angleX, angleY, tumbleX, tumbleY;
};
static_assert(sizeof(RingSquare) <= 336);

struct RingEmitter : EftPieceEmitter {
    EftSlope turnX, turnY, scale, rings;
    Real angleX, angleY;

    const RingDef &definition() const { return *reinterpret_cast<const RingDef *>(request.definition.get()); }
};
static_assert(sizeof(RingEmitter) <= 976);
