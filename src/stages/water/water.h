// The water's effects: what they consist of, for the files of this folder.
//
// Drops fly and face the camera, sprays are upright sheets that lean outwards while they fly, rings spread on the
// surface. A splash and a step of a beam's trail have pieces of their own; wakes share the loose ones.
#pragma once

#include "effects/particles/pieces.h"
#include "effects/textures.h"

struct EftHitRec;

constexpr Real kWaterPi = Real::fromBits(0x40490FDB);       // the nearest float, unlike kPi
constexpr Real kTenthOfSecond = Real::fromBits(0x403FFFFF); // in frames
constexpr i32 kWaterTextures = 5;

struct WaterPiece : ListNode {
    Vec4 position;
    Real size, growth, growthChange; // a part of the growth, each frame
    Real angle;                      // degrees
    Real delay;                      // frames until it begins
    u8 isSeen;
    u8 light; // 128 for the texture as it is
    u8 texture;
    u8 dissolves; // pixels with less alpha than `fade` vanish; others have it for their alpha
    Real fade, fadeStep;
};

struct WaterDrop : WaterPiece {
    Vec4 origin, velocity;
    Real gravity;
    Real time; // seconds
};

struct WaterSpray : WaterDrop { // flies like one
    Vec4 direction;
    Real lean, leanStep; // 1 for upright
    Real length, width;  // for its size
};

struct WaterRing : WaterPiece {
    Real peak; // of its alpha; 0 once it was there
    Real fadeOut;
};

struct WaterGroup : ListNode {
    List drops, sprays, rings;
    i32 isFadingOut;
};

struct WaterWake {
    i32 isOn;
    i32 steps;
};

struct EftWater {
    static constexpr i32 kWakes = 10;

    List freeGroups[2]; // of splashes and of trails
    List freeDrops, freeSprays, freeRings;
    List splashes, trails;
    WaterGroup loose;
    WaterWake wakes[kWakes]; // of the battle's objects
    i32 beamPauses[2];       // until a beam splashes again: of object 0, of all others
    EftTexSet<8> textures;
};

extern Ref<EftWater> gEftDust; // null on stages without water

bool EftWater_IsOff(); // also in a split screen
Real EftWater_GetLevel();
Vec4 EftWater_GetSurface(const Vec4 &below); // a little above it

// Null when there are too many. What a full pool lacks is left out without a word.
enum WaterGroupKind : i32 { kWaterSplash, kWaterTrail };
WaterGroup *EftWater_AddGroup(WaterGroupKind kind);

// Chosen by chance for each piece, drawn in the order of the kinds' members.
struct WaterRange {
    Real least{}, more{};
};

// Speeds, growth and gravity are for a strength of 1.
struct WaterDropKind {
    WaterRange speed{}, growth{};
    WaterRange seconds{};
    WaterRange pitch{}; // degrees
    Real side{};        // to one side or the other, degrees
    Real gravity{};
    u8 texture{};
    u8 dissolves{};
};

struct WaterSprayKind {
    WaterRange size{}, growth{};
    WaterRange seconds{};
    WaterRange pitch{}, angle{};
    Real side{};
    Real leanStart{}, leanEnd{};
    Real ahead{};
    Real length{}, width{};
    Real delay{};
};

struct WaterRingKind {
    Real size, growth, growthChange;
    Real delay;
    u8 light;
    u8 texture;
    Real peak;
    Real seconds;
};

void EftWaterDrop_Spawn(List *drops, const WaterDropKind &kind, const Vec4 &origin, Real yaw, Real strength);
void EftWaterSpray_Spawn(List *sprays, const WaterSprayKind &kind, const Vec4 &origin, Real yaw, Real strength,
                         Real extraLength = 0.0_r);
void EftWaterRing_Spawn(List *rings, const WaterRingKind &kind, const Vec4 &position, Real strength);

i32 EftWaterGroup_Update(WaterGroup *group); // 1 when nothing of it is left
void EftWaterGroup_FadeOut(WaterGroup *group);

void EftWater_UpdateWakes();
void EftWater_AddBlastTrail(i32 actor, const EftHitRec *record); // one step
void EftWater_Draw(BtlTask *, i32);
