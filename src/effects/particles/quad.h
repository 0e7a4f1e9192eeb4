// Keyframed quads: records of an emitter and of the quads that it has sent out.
#pragma once

#include "effects/particles/life.h"
#include "effects/particles/piece_emitter.h"

struct EftAngles {
    Real x, y, z;
};

// Angles are in half-turns unless said otherwise, times in seconds.
struct QuadDef {
    // Of flags.
    static constexpr u8 kReversesSpin = 1 << 0, kReversesSomeSpins = 1 << 1, kMirrors = 1 << 2, kPulses = 1 << 3,
                        kKeyed = 1 << 4, kClipped = 1 << 5, kFourfold = 1 << 6, kGlows = 1 << 7;
    enum StartColour : u8 { kChanges, kStays, kStaysForSome };

    EftLifeCurve sizes[3], extraSizes[3], speeds[3], extraSpeeds[3]; // extra: a random part of it is added
    EftAngles rotation[3], extraRotation[3];                         // whole turns
    EftAngles emitterTurn[3];                                        // for each quad
    EftAngles unused252[3];
    EftAngles spin[3], extraSpin[3]; // a frame
    EftRange pulse[3];
    Real pulsePeriod[3];
    Real cone[3], extraCone[3];
    Real x[3], extraX[3], y[3], extraY[3], z[3], extraZ[3];
    Real life[3], extraLife[3];
    Real drift[3];
    Real keyTime, middleAt;
    Real fadeInUntil, fadeOutFrom, middleOfLife; // fractions of a quad's life
    Real size, extraSize, speed, extraSpeed;
    u8 flags;
    u8 negatesRotations; // a bit for x, y and z: for half of the quads
    u8 unused566[2];
    u8 interval[3]; // frames
    u8 count[3];
    u8 layer;
    u8 columns, rows; // of the sheet
    u8 frameTime;     // frames
    u8 startColour;
    u8 unused579;
};
static_assert(sizeof(QuadDef) == 580);

struct QuadColours {
    Vec4 start[3], startSpread[3], end[3], endSpread[3];
    Real changeStart[3], changeEnd[3];
    EftColourPulse pulse;
};
static_assert(sizeof(QuadColours) == 300);

struct Quad : ListNode {
    static constexpr u32 kKeepsColour = 1 << 0, kTransposed = 1 << 1; // its texture

    u32 flags;
    Vec4 offset, direction, drift; // in the emitter's space
    Vec4 origin;
    Vec4 rotation, spin;
    Vec4 corners[4];
    Vec4 colour, startColour, colourChange;
    Real age, life;
    Real baseSize, size, speedFactor;
    EftSlope sizes, speeds;
    Real changeStart, changeEnd; // fractions of its life
    Real changeFrame;
    EftRange pulseRange, red, green, blue;
    Real pulsePeriod, colourPeriod;
    EftPulse pulse, colourPulse;
    Real sheetFrame;
    EftTexRect part;
};
static_assert(sizeof(Quad) <= 384);

struct QuadEmitter : EftPieceEmitter {
    EftAngles turn;
    i32 columns, rows; // 0 without a sheet

    const QuadDef &definition() const { return *reinterpret_cast<const QuadDef *>(request.definition.get()); }
    const QuadColours &colours() const { return *reinterpret_cast<const QuadColours *>(request.colours.get()); }
};

void Quad_Emit(QuadEmitter *emitter, List *free);
void Quad_StepAll(QuadEmitter *emitter, List *free);
void Quad_PlaceAll(const QuadEmitter &emitter);
void Quad_DrawAll(const QuadEmitter &emitter);
