// What auras look like: entry 1 of the common effects. Times are frames, nodes are numbers of the skeleton's.
#pragma once

#include "effects/aura/look.h"

#include <cstddef>

// Colours run to 255.
struct EftAuraColorSet {
    Vec4 flame;
    Vec4 extraFlames[4];
    Vec4 sparks[4];
    Vec4 sparksAlone[4]; // of an aura without flames
};

struct EftAuraPrm {
    static constexpr i32 kFlameNodes = 10, kSparkNodes = 12, kBodyNodes = 7;

    struct SparkLook {
        Real size, speed;
    };
    struct Regrowth {
        Real growFrames, fallFrames;
    };
    struct BySpeed {
        EftSpread spread;
        Real perSpeed; // of the fighter
    };
    struct Course {
        EftSpread sideScale, side, out;
        Real turn, acceleration;
    };
    struct FlameNode {
        i32 node, partner, tilt; // -1 for none of the last two
    };
    struct SparkNode {
        i32 node, partner;
    };

    Real endPart, growPart; // of a flame's life
    Real startDistance;
    Real rise;
    Real flameSpacing;
    Real cameraTilt;
    Real nearestWeight; // of the nearest body node, where flames fade near the body
    EftSpread flameLife;
    Real shortFlameLife; // of types 9 and 10, and its spread
    u32 unused40;
    Real flameFadeIn, flameFadeOut;
    Real flameSpeed, flameAcceleration, speedPerSpeed;
    Real specialExtraSpeed; // of extra flames
    u32 unused68;
    Real risingSpeed;
    EftSpread flameSpeeds[3]; // this and all that has three values: by a flame's kind
    Real stretches[4], sizes[4];
    u32 unused132;
    Real risingStretch, peakStretch;
    u32 unused144;
    Real risingSize, peakSize;
    Real stretchFactors[2][2]; // [special][extra flame]
    Real sizeFactor;
    u32 unused176;
    Real specialSizeFactor;
    u32 unused184;
    BySpeed stretchSpreads[3];
    BySpeed tips[3]; // speed makes them smaller
    Course courses[3];
    Real alphas[2], calmAlphas[2]; // of extra flames the second
    u32 unused372;
    Real risingAlpha;
    Real drift, sparksAloneDrift;
    Real sidePerSpread;
    Real drag;
    Real outDamping, outRise;
    Real fadeIn, fadeOut;
    Real peakFrames;
    Real burstSpread, burstPush;
    Regrowth size, alpha; // after a burst
    Real sparkFadeIn, sparkFadeOut;
    EftSpread sparkLife, shortSparkLife;
    Real sparkSpacing, sparkSpin, sparkGrowth, sparkDamping;
    SparkLook sparkLooks[2][2]; // [without flames][special]
    u32 unused512[2];
    Real risingSparkSpin, risingSparkSpeed;
    Vec4 shapes[2][2][4];   // [special][extra flame]
    Vec4 textures[2][2][4]; // [extra flame][variant]
    FlameNode flameNodes[kFlameNodes];
    i32 bodyNodes[kBodyNodes];
    SparkNode sparkNodes[kSparkNodes];
    u32 unused1284[3];
    EftAuraColorSet colours[9];
    EftAuraColorSet specialColours[5];
};
static_assert(offsetof(EftAuraPrm, stretchSpreads) == 0xBC);
static_assert(offsetof(EftAuraPrm, courses) == 0x104);
static_assert(offsetof(EftAuraPrm, fadeIn) == 0x194);
static_assert(offsetof(EftAuraPrm, sparkLooks) == 0x1E0);
static_assert(offsetof(EftAuraPrm, shapes) == 0x210);
static_assert(offsetof(EftAuraPrm, flameNodes) == 0x410);
static_assert(offsetof(EftAuraPrm, colours) == 0x510);
static_assert(sizeof(EftAuraPrm) == 4208);

extern Ref<const EftAuraPrm> gEftAuraPrm;
