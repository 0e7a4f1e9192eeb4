// An orb's tail: nodes follow the orb one behind the other, and streaks of light flow along them.
#pragma once

#include "core/ref.h"
#include "effects/particles/life.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"

struct OrbDef {
    static constexpr i32 kBursts = 3;

    EftLifeCurve speed, extraSpeed; // extra: a random part of it is added
    EftLifeCurve size, extraSize;
    Real middle;                                     // fraction of a streak's life
    Real life, extraLife;                            // seconds
    Real headDistance;                               // of the first node before the orb
    Real fadeIn, extraFadeIn, fadeOut, extraFadeOut; // seconds
    Real reach;                                      // fraction of the tail at which streaks have faded
    Real spacing;
    Real lag; // of nodes: 0 to 1
    Real burstSize[kBursts], burstTime[kBursts];
    u8 nodes, extraNodes;
    u8 interval, count; // of streaks
    u8 columns, rows;   // of the sheet
    u8 unused122;
    u8 layer;
};
static_assert(sizeof(OrbDef) == 124);

struct OrbColours {
    static constexpr i32 kModes = 7;

    Vec4 colours[kModes];
    Real startAlpha, endAlpha, middle; // a fraction of a streak's life
};
static_assert(sizeof(OrbColours) == 124);

struct OrbNode : ListNode {
    Mtx frame; // its Z goes to the next node
    Real length;

    Vec4 *position() { return &frame.row[3]; }
    OrbNode *following() const { return static_cast<OrbNode *>(next.get()); }
    OrbNode *previous() const { return static_cast<OrbNode *>(prev.get()); }
};

struct OrbStreak : ListNode {
    static constexpr u32 kEnding = 1 << 0, kVisible = 1 << 1;

    u32 flags;
    Vec4 colour, position;
    EftSlope speed, size, alpha;
    Real age, life; // frames
    Real fadeInFrame, fadeIn, fadeOutLeft, fadeOut;
    Real angle, page;
    Ref<OrbNode> node; // behind which it is,
    Real along;        // by this much
    Real distance;     // from the tail's beginning
};

struct Orb {
    // Of flags, besides kEftAlive.
    static constexpr u32 kEnding = 1 << 1, kKilled = 1 << 2, kMoves = 1 << 3, kBursts = 1 << 4, kHasAnchor = 1 << 5;

    u32 flags;
    i32 fighter;
    i32 mode;              // of its colours
    Vec4 position, anchor; // it flies from one to the other
    Vec4 direction;
    Real scale;
    Real length, grown, growth; // of the tail: what it will be, how far it is, and by how much it grows in a frame
    Real grownPart;
    Real tailLength;
    i32 wantedNodes;
    i32 age;
    u64 tex0;
    List nodes, streaks;
    Ref<BtlTask> bursts[OrbDef::kBursts];
};

struct OrbMgr {
    static constexpr i32 kBurstSets = 2;

    Ref<const OrbDef> definition;
    Ref<const OrbColours> colours;
    EftTexSet<16> textures, burstTextures[kBurstSets];
    List nodes, streaks; // free ones
    Ref<BtlTaskList> orbs;
};
extern Ref<OrbMgr> gEftOrbTail; // null outside battles

void Orb_AddNodes(Orb *orb);
void Orb_UpdateNodes(Orb *orb);
void Orb_AddStreaks(Orb *orb);
void Orb_UpdateStreaks(Orb *orb);
void Orb_DrawStreaks(const Orb &orb);

inline bool Orb_HasTail(const Orb &orb)
{
    return orb.nodes.count > 1;
}
Vec4 Orb_GetHead(const Orb &orb);
