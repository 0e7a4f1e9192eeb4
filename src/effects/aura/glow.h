// The glow of a fighter at the height of his power: short blades of light that rise from rings around his body.
#pragma once

#include "effects/aura/look.h"
#include "sys/containers/list.h"

#include <cstddef>

// Entry 7 of the common effects. Times are frames, colours run to 255.
struct GlowCfg {
    static constexpr i32 kRings = 10;

    // Of a blade when it is born, has grown and dies.
    struct Sizes {
        Real stages[3];
        u32 unused12;
    };
    struct Factors {
        Real length, width, secondLength, secondWidth;
    };
    struct Ring {
        i32 node;
        i32 direction; // the first of those for its blades
        Factors factors;
    };
    struct BladeClass {
        EftSpread steepness; // of its direction
        EftSpread rise, size, width, tail, pull;
        Real offset[3];
    };
    struct Colours {
        Vec4 main;
        Vec4 points[4];
    };

    Real growPart; // of a blade's life
    Real phaseFrames;
    Real shapeHeight;
    EftSpread drift;
    Real driftOfMovement;
    Real pull;
    EftSpread life;
    u32 unused36[2];
    Real widths[3];
    Real lateWidth;
    Real lengths[3];
    Real lateLength;
    Real specialWidth;
    u32 unused80;
    Real specialLength;
    u32 unused88;
    Real firstWidth, singleWidth, secondWidth;
    Real singleLength;
    u32 unused108;
    Real secondLength;
    Sizes lateWidths[2], lateLengths[2]; // [second]
    BladeClass classes[4];
    Real shapeScale;
    Real fadeIn, fadeOut;
    Vec3 offset; // of all blades, x and y at random
    u32 unused444;
    Vec4 shapePoints[13];
    Vec4 quads[2][4];          // [second]
    Vec4 textures[2][2][4];    // [flipped][phase]
    Vec4 secondTextures[2][4]; // [flipped]
    Ring rings[kRings];
    Factors fastRings[kRings]; // while he rises or falls fast
    Colours colours[9];
    Colours specialColours[5];
};
static_assert(offsetof(GlowCfg, classes) == 180);
static_assert(offsetof(GlowCfg, shapePoints) == 448);
static_assert(offsetof(GlowCfg, rings) == 1168);
static_assert(offsetof(GlowCfg, colours) == 1568);
static_assert(sizeof(GlowCfg) == 2688);

extern Ref<const GlowCfg> gEftGlowCfg;

struct GlowWork {
    // Of flags, besides kEftAlive.
    static constexpr u32 kFadesOut = 1 << 1, kEnds = 1 << 2, kHasPair = 1 << 3; // in this ring
    static constexpr i32 kFirstSpecial = 8;                                     // of the types
    static constexpr i32 kFrames = 5;
    enum Movement : i32 { kRises = 3, kFalls = 4, kRushes = 5 }; // or any other

    u32 flags;
    i32 fighter;
    i32 type;
    Ref<const GlowCfg::Colours> colours;
    i32 movement; // when it began
    i32 ring;     // where blades come from now
    i32 ringParts;
    u32 ringToggles;
    i32 liveParts; // after the last step
    Real level;
    Real bodyScale;
    Vec4 offset;
    Mtx frames[kFrames]; // how he was turned, the newest first
    Vec4 nodes[GlowCfg::kRings];
    List parts; // the newest last

    bool isSpecial() const { return type >= kFirstSpecial; }
    bool isFast() const { return movement == kRises || movement == kFalls; }
    i32 variants() const { return isSpecial() ? 2 : 1; } // of colours and palettes
};

// What the blades of all glows share.
struct GlowTables {
    static constexpr i32 kCount = 20;

    List freeParts;
    Vec4 shape[kCount];
    Vec4 directions[kCount];
};
GlowTables *EftGlow_GetTables();

Vec4 EftGlow_DrawOffset(); // at random
u64 EftGlow_GetTexture(const GlowWork &glow, i32 variant);
u64 EftGlow_GetSecondTexture();

struct GlowPart : ListNode {
    // Blades can come in pairs, the second more to the inside. Late ones come while the glow fades out; they are never
    // drawn, but take their places and their random numbers.
    static constexpr u32 kFadesOut = 1 << 0, kLate = 1 << 1, kShrinks = 1 << 2, kSpecial = 1 << 4, kSecond = 1 << 5,
                         kFirst = 1 << 6, kFast = 1 << 7;
    enum Stage { kIsBorn, kHasGrown, kDies };

    u32 flags;
    u8 palette;
    u8 frame; // of the glow's
    u8 isFlipped;
    u8 phase, phaseFrames;
    u8 ring;
    u8 direction; // and shape
    Real life, lifeLeft;
    Real size;
    Real width, widthStep, widthScale;
    Real length, lengthStep, tail;
    Real rise;
    Real angle; // about the ring, in degrees
    Real steepness;
    Vec4 offset;
    Real pull;
    Vec4 position, facing;
    Vec4 colour, colourStep; // 1 is full

    bool isSecond() const { return flags & kSecond; }
};
static_assert(sizeof(GlowPart) <= 192);

Real EftGlow_CalcWidth(const GlowPart &part, GlowPart::Stage stage);
Real EftGlow_CalcLength(const GlowPart &part, GlowPart::Stage stage);
void EftGlow_GrowTo(GlowPart *part, GlowPart::Stage stage, Real frames);
Vec4 EftGlow_GetShapeDir(const GlowPart &part);

void EftGlow_Emit(GlowWork *glow);
void EftGlow_StepParts(GlowWork *glow);
void EftGlow_DrawParts(const GlowWork &glow, Real opacity);
