// What happened to each side in a battle: fighters raise events, story scripts wait for them, and the result sums them
// up.
#pragma once

#include "platform/types.h"

struct BtlClock;

// Events are numbered 0 to 127; event n is bit n mod 64 of word n / 64. The first 19 are reached times.
enum BtlEventId : i32 {
    kEventStruggle = 20,
    kEventClash = 21,
    kEventHealthLost = 22, // a bar, up to seven
    kEventKiFull = 29,
    kEventBlastFull = 30,
    kEventMaxPower = 31,
    kEventFormChangeBegins = 32,
    kEventGaugeStolen = 33,
    kEventLies = 34,
    kEventExhausted = 35,
    kEventTechnique = 36,        // five slots
    kEventHitBySlot = 41,        // likewise
    kEventGuardedTechnique = 46, // three slots
    kEventDashedOn = 49,
    kEventHitVanishingSmash = 50,
    kEventHitThrow = 51,
    kEventHitFullSmash = 52,
    kEventHitChargedKiBlast = 54,
    kEventHitSmash = 55, // five directions
    kEventFirstHit = 60,
    kEventHitRush = 61,
    kEventHitDashSmash = 62, // after a chase
    kEventHitLateBlow = 63,
    kEventHitFlyingKick = 64,
    kEventDodged = 65, // by vanishing
    kEventEvasionAttack = 66,
    kEventGuardKnockedBack = 67,
    kEventDodge = 68, // the action
    kEventBurst = 69,
    kEventWonStruggle = 70,
    kEventWonBlows = 71,
    kEventKnockedOutOther = 72,
    kEventRingOut = 73,
    kEventKnockedOut = 74,
    kEventHitHard = 75,
    kEventInterrupted = 76, // by the story
    kEventFormChanged = 77,
    kEventMemberChanged = 78,
    kEventFreeCamera = 79,
    kEventChangePressed = 80, // the button, by a fighter who can act
    kEventFinish3 = 81,       // the knock-out was done with a finishing hit of this kind
    kEventFinish2 = 82,
    kEventFinish1 = 83,
    kEventNarrowWin = 84,
    kEventHitInMotion = 85, // hit somebody who was at something
    kEventHitLiftStrike = 86,
    kEventCrushedGuard = 87,
    kEventDeflected = 88, // a ki blast
    kEventHurt = 89,
    kEventFormReady = 90, // these two also let the story script go on
    kEventMemberReady = 91,
};

struct BtlEventSet {
    u64 pending[2]; // raised since the last update
    u64 current[2]; // raised in the frame before
    u64 accumulated[2];
};

struct BtlEventWork {
    u32 scriptFile; // handles; 0 is a valid one
    u32 scriptTask;
    BtlEventSet sides[2];
    i32 interruptRequest;
    i32 wait;
};
static_assert(sizeof(BtlEventWork) == 112);

void BtlEvent_Raise(i32 side, i32 event);
i32 BtlEvent_IsNew(i32 side, i32 event);
i32 BtlEvent_WasRaised(i32 side, i32 event);

void BtlEvent_Update();
void BtlEvent_RaiseTimeEvents();
void BtlEvent_UpdateRequests();
void BtlEvent_BeginInterrupt();
void BtlEvent_EndInterrupt();
void BtlEvent_SetWaitOff(i32 off);
i32 BtlEvent_IsWaitOff();
void BtlEvent_ClearAll();
void BtlEvent_Reset(); // but for the story script

i32 BtlClock_ToSeconds(const BtlClock *clock);

void BtlEvent_SetBit(u64 *words, i32 event);
void BtlEventSet_Rotate(BtlEventSet *set);
i32 BtlEventSet_IsNew(const BtlEventSet *set, i32 event);
i32 BtlEventSet_WasRaised(const BtlEventSet *set, i32 event);
