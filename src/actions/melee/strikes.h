// What attacks with fists and feet do alike.
#pragma once

#include "actions/units.h"
#include "battle/fighter/movement.h"

// The word of an attack's own work in which all keep the progress from which what is queued may begin.
constexpr i32 kCancelAt = 6;

// Strikes that are charged have three motions, one after the other.
enum BtlStrikeMotion : i32 { kStrikeStart, kStrikeHold, kStrikeBlow };

// The first motions of dashes that end in a smash.
constexpr i32 kDashSmashMotions[] = {101, 104, 95, 98, 92};

bool BtlStrike_HasHit(const BtlChar *fighter);
bool BtlStrike_HasFailed(const BtlChar *fighter); // missed, or met a guard
bool BtlStrike_IsStopped(const BtlChar *fighter); // by the body that it hit

void BtlStrike_Lunge(BtlChar *fighter);            // at the target, as fast as the blow's record says
void BtlStrike_Stop(BtlChar *fighter);             // at once
void BtlStrike_SlowDown(BtlChar *fighter);         // on his way
void BtlStrike_RunOut(BtlChar *fighter);           // the same after a failure: he doesn't run through the target
void BtlStrike_EndFrame(BtlChar *fighter);         // a quiet camera; water carries him
void BtlStrike_ShowCut(BtlChar *fighter, i32 cut); // one of those that all share
void BtlStrike_ShowCutBySide(BtlChar *fighter, i32 left, i32 right); // on which his camera is
void BtlStrike_Shake(BtlChar *fighter);                              // his pad, with a heavy blow
void BtlAct_PlayPickedVoice(BtlChar *fighter);                       // what the blow's record lets him shout

i32 BtlAct_StartBurstBlow(BtlChar *fighter); // the node from which the last finisher bursts

// How he moves while he charges and strikes.
struct BtlStrikeCourse {
    i32 yaw = kYawKeep;
    Real turn = 0.0_r; // at most, in a frame
    i32 pitch = kPitchLevel;
    i32 direction = kDirAheadPitched;
    Real speed = 0.0_r, acceleration = kTenKmh;
};
void BtlStrike_FollowRise(const BtlChar *fighter, BtlStrikeCourse *course);  // charging: after a target above him
void BtlStrike_FaceStopper(const BtlChar *fighter, BtlStrikeCourse *course); // striking: whoever stopped him
void BtlStrike_Move(BtlChar *fighter, const BtlStrikeCourse &course);

// What may follow a blow. Offers hold only while nothing is queued, and ask for both kinds.
void BtlStrike_Offer(BtlChar *fighter, u32 moves, u32 attacks, Real cancelAt);
bool BtlStrike_OfferAttack(BtlChar *fighter, i32 attack, Real cancelAt); // of the shared table; replaces what is queued
void BtlStrike_OfferChase(BtlChar *fighter);                             // after one who is blown away
void BtlStrike_Cancel(BtlChar *fighter);
void BtlStrike_CancelFrom(BtlChar *fighter, Real progress);
void BtlAct_CancelOnGuardCrush(BtlChar *fighter, Real progress);
