// The aura of a fighter who has much ki: flames from the nodes of his skeleton, and sparks.
#pragma once

#include "effects/aura/parameters.h"
#include "sys/containers/list.h"

struct EftAuraWork {
    // Of flags, besides kEftAlive.
    static constexpr u32 kFinished = 1 << 1, kHidden = 1 << 2, kHasMoved = 1 << 3, kSparksAlone = 1 << 5,
                         kHasSparks = 1 << 8;
    static constexpr i32 kFirstSpecial = 8; // of the types
    enum Fade : u8 { kSteady, kFadesIn, kFadesOut, kEnds };
    enum Burst : u8 { kCalm, kRises, kPeaks, kFalls };

    // After a burst the flames vanish and grow again, faster and faster.
    struct Regrowth {
        bool falls;
        Real value, speed;
    };

    u32 flags;
    i32 fighter;
    i32 type;
    Ref<const EftAuraColorSet> colours;
    Fade fade;
    Burst burst;
    i32 filledNodes;
    u32 nodeToggles; // a bit for each flame node
    Real visibility;
    Real level; // of his ki
    Real bodyScale;
    Real burstLevel, burstScale, peakFrames;
    Regrowth alpha, size;
    Vec4 center, previousCenter;
    Vec4 side, base;
    Vec4 flameNodes[EftAuraPrm::kFlameNodes], previousFlameNodes[EftAuraPrm::kFlameNodes];
    Vec4 partnerNodes[EftAuraPrm::kFlameNodes], tiltNodes[EftAuraPrm::kFlameNodes];
    Vec4 sparkNodes[EftAuraPrm::kSparkNodes];
    List flames, sparks; // the newest last

    bool isSpecial() const { return type >= kFirstSpecial; }
    bool isShortLived() const { return type >= 9; }
    i32 variants() const { return isSpecial() ? 2 : 1; } // of colours and palettes
};

EftAuraWork *EftAura_Find(i32 fighter); // null without one

// Goes on with an aura that there is.
void EftAura_Begin(i32 fighter, bool hasFlames);

// The state machine of a frame.
void EftAura_UpdateState(EftAuraWork *aura);

// The pieces of all auras wait in these.
struct EftAuraPool {
    List flames, sparks;
};
EftAuraPool *EftAura_GetPool();

// TEX0 of this frame.
u64 EftAura_GetFlameTexture(const EftAuraWork &aura, i32 variant);
u64 EftAura_GetSparkTexture();

// How many pieces it takes from a place to a node.
i32 EftAura_CountPieces(const EftAuraWork &aura, const Vec4 &from, i32 node, Real spacing);

// Backwards from where he flies, and up.
Vec4 EftAura_GetDrift(const EftAuraWork &aura, Real factor);

struct EftAuraFlame : ListNode {
    // Extra flames are never drawn, but have their part in the random numbers and in how many flames there are.
    enum Kind : u8 { kFirst, kSecond, kExtra };
    // Towards each of them a flame takes another size. It lives from the first to the last.
    enum Phase : u8 { kIsBorn, kHasGrown, kHasBurnt, kDies };

    static constexpr u32 kHasFadedIn = 1 << 0, kFadesOut = 1 << 1, kIsFollowed = 1 << 2, kIsGrown = 1 << 3,
                         kShrinks = 1 << 4, kInRise = 1 << 5, kInPeak = 1 << 6, kSpecial = 1 << 7, kHasNoSize = 1 << 8;

    u32 flags;
    Kind kind;
    u8 node;
    u8 palette;
    u8 texture;
    Real life, lifeLeft;
    Real scale;
    Real size, sizeStep;
    Real stretch, stretchStep;
    Real tip;
    Real speed;
    Real partnerPart; // how far its root lies towards the partner node
    Vec4 offset;      // of its root
    Vec4 position, drift;
    Vec4 direction, firstDirection, side;
    Vec4 colour, colourStep; // 1 is full

    bool isExtra() const { return kind == kExtra; }
};

// At a flame node: as many as it takes to its partner, or a single one. Returns whether there was room for the last.
bool EftAura_SpawnFlames(EftAuraWork *aura, i32 node, bool isSingle);
void EftAura_StepFlames(EftAuraWork *aura);
void EftAura_DrawFlames(const EftAuraWork &aura, Real opacity);
Real EftAura_GetFlameSize(const EftAuraFlame &flame, EftAuraFlame::Phase phase);
Real EftAura_GetFlameStretch(const EftAuraWork &aura, const EftAuraFlame &flame, EftAuraFlame::Phase phase);

struct EftAuraSpark : ListNode {
    bool fadesOut;
    u8 node;
    Real life, age;
    Real angle, spin;
    Real size, speed;
    Real partnerPart;
    Vec4 position, drift, direction;
    Vec4 colour; // 1 is full
    Real alphaStep;
};

// Battles don't draw the sparks, but they have their part in the random numbers.
void EftAura_UpdateSparks(EftAuraWork *aura);
void EftAura_DrawSparks(const EftAuraWork &aura, Real opacity);
