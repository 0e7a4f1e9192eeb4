// What all techniques do alike: how they begin and end, protect their user, shake cameras and pads, and what a caught
// victim will lose. The handlers in this folder are built from these steps.
#pragma once

#include "actions/handlers.h"
#include "actions/super/records.h"
#include "actions/units.h"
#include "battle/fighter/movement.h"

// Every slot has motions of its own. From 7 and from 14 on the first seven stand again, aiming up and down.
enum BtlSuperMotion : i32 {
    kSuperStart = 0,
    kSuperCharge = 1, // a loop, as both holds
    kSuperFire = 2,
    kSuperHold = 3,
    kSuperFireAgain = 4,
    kSuperHoldAgain = 5,
    kSuperRecovery = 6,
    kSuperAimsUp = 7,
    kSuperAimsDown = 14,
    kSuperFinish = 21,
    kSuperCaught = 22,
    kSuperSteps = 23,       // of the rush sequence, five
    kSuperVictimSteps = 28, // the same
    kSuperLaunched = 33,
};
i32 BtlSuper_GetMotion(i32 slot, i32 motion);
i32 BtlSuper_GetPhase(const BtlChar *fighter, i32 slot); // the motion that he plays now

// Words of the action's work that most techniques use alike.
enum BtlSuperWork : i32 { kSuperBits, kSuperDone, kSuperFrames, kSuperCount, kSuperStage };

// A technique's action. All leave it alike.
struct BtlSuperHandler {
    void (*enter)(BtlChar *fighter, i32 slot);
    void (*update)(BtlChar *fighter, i32 slot);
    void (*decide)(BtlChar *fighter, i32 slot);
};
void BtlSuper_Handle(BtlChar *fighter, BtlActPhase phase, const BtlSuperHandler &handler);

void BtlSuper_Begin(BtlChar *fighter, i32 slot, i32 force); // the ultimate's lead-in has begun it already
void BtlSuper_PlayStartSound(BtlChar *fighter, i32 slot, i32 force);
void BtlSuper_SetClassFlag(BtlChar *fighter, i32 slot, i32 force); // its name is shown
void BtlSuper_SetStartFx(BtlChar *fighter, i32 slot);              // the shot
void BtlSuper_RequestCut(BtlChar *fighter, i32 slot);
void BtlSuper_Announce(BtlChar *fighter, i32 slot);       // sound, name and shot
void BtlSuper_Pay(BtlChar *fighter, i32 slot, i32 parts); // of its price; rushes pay one of two parts first
void BtlSuper_Face(BtlChar *fighter, i32 pitchGoal);

// In its frames.
void BtlSuper_RequestHitStop(BtlChar *fighter, i32 light); // protects him; unless light, the others stand still
void BtlSuper_SetClass(BtlChar *fighter, i32 slot);        // its prompt counts in this frame
void BtlSuper_TakePrompt(BtlChar *fighter);                // the player's answer to it
void BtlSuper_PlayPowerSounds(BtlChar *fighter);           // it will be stronger
void BtlSuper_SetFiringFlags(BtlChar *fighter);
void BtlSuper_SetRushFlags(BtlChar *fighter);
void BtlSuper_SwayCharge(BtlChar *fighter);
void BtlSuper_VibrateCharge(BtlChar *fighter);
void BtlSuper_ShakeOnEvent(BtlChar *fighter, i32 slot, i32 isHeld);
void BtlSuper_FitAnimToEvent(BtlChar *fighter, Real seconds);   // the shot comes soon
i32 BtlSuper_IsBeforeShot(const BtlChar *fighter, Real frames); // at least so many
void BtlSuper_Recoil(BtlChar *fighter, i32 slot, i32 isHeld);
i32 BtlSuper_LoopEnds(BtlChar *fighter, i32 flag); // the shot has raised it, or it took too long
void BtlSuper_Recover(BtlChar *fighter, i32 slot);

// Sacrifices leave one health.
void BtlSuper_Sacrifice(BtlChar *fighter, i32 slot);

// Rush sequences. The first frames measure one step each.
void BtlSuper_MeasureRushStep(BtlChar *fighter, i32 slot, i32 step);
void BtlSuper_SetupRushDamage(BtlChar *fighter, i32 slot, i32 isFinish);

void BtlSuper_Leave(BtlChar *fighter, i32 slot);
void BtlSuper_Finish(BtlChar *fighter, i32 slot); // requests what follows
