// What the parts of the fusion of two allies share.
#pragma once

#include "battle/member.h"
#include "battle/tag/fusion.h"

struct BtlChar;

struct TagFusionRecord {
    enum State : i32 {
        kNone,
        kInvites,
        kAbsent, // merged into his partner
        kStarts,
        kFused,
        kSeparates, // and what follows: the steps of his own model's return
        kRequested,
        kLoads,
        kLoaded,
        kLeaves,
    };
    enum Press : i32 { kNoPress, kAccepts, kParts };

    static constexpr i32 kWait = 90; // for an answer

    i32 state;
    i32 partner;
    i32 slot; // -1 for the one who is invited
    i32 ticks;
    i32 length; // 0 for good
    i32 press;  // in this frame
    i32 held;   // the press whose buttons haven't been let go
    i32 memberCount;
    i32 result; // the character that comes of it
    BtlMember member, secondMember;
    // Of the two together; when they part, his own share.
    i32 health, maxHealth, ki, blast;
    i32 pad, aiDriven;
    i32 controller;
    i32 hasConsent;
    i32 retries;
};

extern TagFusionRecord sFusion[10];
extern i32 sFusionClock;
extern i32 sCpuNextInvite[10]; // when he may take part in an invitation of the computer's again

bool TagFusion_IsRunning(); // fusions are on, and the fight is
bool TagFusion_IsIdle(i32 actor);
bool TagFusion_IsTraced();

void TagFusion_Separate(i32 actor);                  // begins it
void TagFusion_Restore(i32 actor, BtlChar *fighter); // his own self
void TagFusion_Invite(i32 actor, i32 partner, i32 slot);
void TagFusion_InviteByComputer();
