// Keyframed particles: records of an emitter and of the particles that it has sent out.
#pragma once

#include "effects/particles/emitter.h"
#include "effects/particles/keys.h"
#include "sys/containers/list.h"

// All angles are in half-turns, all times in seconds.
struct PtclDef {
    // Of flags.
    static constexpr u8 kKeyed = 1 << 0, kInWorld = 1 << 1, kHasSheet = 1 << 2, kPulses = 1 << 3, kPulsesApart = 1 << 4,
                        kGlows = 1 << 5, kMirrorsSome = 1 << 6, kBeginsAtTop = 1 << 7;
    enum Style : u8 { kBands, kSquares, kSprites };
    enum Colouring : u8 { kChanges, kSomeChange };
    enum Centring : u8 { kNotCentred, kWithinHeight };
    enum Shape : u8 { kBall, kRing, kTube };
    enum Drift : u8 { kFromWay, kFromShape, kFromBoth };

    u8 flags;
    u8 startsUpright; // bit 0
    u8 unused2[2];
    u8 fliesBack; // 1: from the end of its way
    u8 style;
    u8 colouring;
    u8 centring; // of bands; 2 and more: about the particle, at twice the height
    u8 shape;    // where particles start, around the emitter
    u8 driftMode;
    u8 layer;
    u8 unused11[3];
    u8 columns, rows; // of the sheet
    Real frameTime;
    Real keyTime, middleAt;
    i16 count[3], extraCount[3]; // extra: a random part of it is added
    Real interval[3];
    Real life[3], extraLife[3], middle[3];
    EftLifeCurve speed[3], extraSpeed[3], width[3], extraWidth[3], height[3], extraHeight[3];
    EftKeyedPulse widthPulse, heightPulse;
    Real drift[3], lift[3];
    Real radius[3], extraRadius[3], innerRadius[3], extraInnerRadius[3];
    Real depth[3]; // of the tube
    Real coneOuter[3], coneInner[3], coneTurn[3], extraConeTurn[3];
    Real distance[3], extraDistance[3], coneStretch[3];
    Real fadeIn[3], fadeOut[3];
    Real rotation[3], extraRotation[3];
    Real spin[3], extraSpin[3], laterSpin[3], extraLaterSpin[3];
    struct {
        Real start, extraStart, turn, extraTurn;
    } shapeTurns[3]; // about x, y and z, for each particle
};
static_assert(sizeof(PtclDef) == 688);

struct Particle : ListNode {
    static constexpr u32 kFadedIn = 1 << 0, kFadedOut = 1 << 1, kIsLater = 1 << 2, kMirrored = 1 << 3,
                         kDetached = 1 << 4; // it no longer follows the emitter

    u32 flags;
    Vec4 position;
    Vec4 travelled, shapeOffset, origin; // add up to the position
    Vec4 direction, drift;
    Vec4 colour, startColour, colourChange;
    Real age, life, middle;
    Real fadeInFrame, fadeIn, fadeOutLeft, fadeOut;
    EftLifeCurve speeds, widths, heights;
    Real width, height;
    EftPulse widthPulse, heightPulse, colourPulse;
    Real rotation, spin;
    Real sheetTime;
    EftTexRect part;
};
static_assert(sizeof(Particle) <= 304);

struct PtclEmitter : EftEmitter {
    static constexpr u32 kBlends = kFirstOwn;

    EftKeys keys;
    Mtx aim; // from the emitter's space, whose z is its direction
    Real coneTurn;
    Real shapeAngles[3], shapeTurns[3];
    i32 sheetFrames; // 0 without a sheet
    Real sheetTime;  // of all its frames
    Real untilNext;  // frames until it sends out particles
    List particles;

    const PtclDef &definition() const { return *reinterpret_cast<const PtclDef *>(request.definition.get()); }
    const EftPieceColours &colours() const { return *reinterpret_cast<const EftPieceColours *>(request.colours.get()); }
};

void Ptcl_Emit(PtclEmitter *emitter, List *free);
void Ptcl_Step(PtclEmitter *emitter, List *free);
void Ptcl_Place(const PtclEmitter &emitter, Particle *particle);
void Ptcl_Draw(const PtclEmitter &emitter);
