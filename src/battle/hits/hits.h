// Melee: who hits whom in this frame, what the victim does against it, and what the blow does to him.
#pragma once

#include "battle/hits/reactions.h"
#include "platform/types.h"

struct BtlBodyPart;
struct BtlChar;
struct BtlCharWork;
struct BtlObj;

void BtlBodyHit_Update(); // whose blows touch whose bodies
void BtlColl_Update();
void BtlColl_UpdateFrozen(BtlChar *fighter);

i32 BtlBodyHit_TestVolumes(const BtlCharWork *attacker, const BtlBodyPart *parts);

// BtlMember_Damage by another fighter: tag-team battles have rules for who deals and takes how much.
i32 BtlHit_Damage(const BtlChar *attacker, BtlChar *victim, i32 amount, u32 flags);

// Contests and grabs. Those that return 1 end the frame's hits.
i32 BtlHit_CheckClash();
i32 BtlHit_CheckRush();
void BtlHit_CheckProximityAll();

// The blasts, skills and techniques of others, in this frame. Their blows still land.
void BtlHit_IgnoreShots(BtlChar *fighter);

void BtlHit_TestHit(BtlChar *attacker);

// What keeps a blow from landing, in the order in which it is asked. 1 when it does.
i32 BtlHit_IsVoid(const BtlChar *attacker, const BtlChar *victim);
i32 BtlHit_CheckDodge(BtlChar *attacker, BtlChar *victim);
i32 BtlHit_CheckArmor(const BtlChar *attacker, const BtlChar *victim);
i32 BtlHit_CheckRepel(BtlChar *attacker, const BtlChar *victim);
i32 BtlHit_CheckGuard(BtlChar *attacker, BtlChar *victim, i32 *takesChip);
i32 BtlHit_CheckThrowBreak(BtlChar *attacker, BtlChar *victim);

// What they ask first. The answers have no effects.
bool BtlHit_IsAimed(const BtlChar *attacker); // at his target
bool BtlHit_IsDodgeInTime(const BtlChar *attacker, const BtlChar *victim);
bool BtlHit_DodgesByHimself(const BtlChar *victim); // by a skill or a state
bool BtlHit_Sways(const BtlChar *attacker, const BtlChar *victim);
bool BtlHit_Repels(const BtlChar *victim);
bool BtlHit_IsCounterOpen(const BtlChar *attacker, const BtlChar *victim);

void BtlHit_SpendDodges(BtlChar *victim, bool *spentAny, bool *spentCounter); // the automatic ones

void BtlHit_ApplyHit(BtlChar *attacker);
void BtlHit_RaiseAttackEffects(BtlChar *attacker);

// How much firmer than usual a blow must be to make the victim flinch; above 0 for a steady one. The ability is the
// victim's own against this kind of hit.
i32 BtlHit_GetSteadiness(const BtlChar *attacker, const BtlChar *victim, i32 ability);

i32 BtlHit_IsFromBehind(const BtlChar *attacker, const BtlChar *victim);
i32 BtlHit_GetHitNo(const BtlChar *fighter); // which blow of his attack it is, or -1
i32 BtlHit_GetVoiceKind(i32 reaction);
i32 BtlColl_GetGuardKind(const BtlChar *fighter);
i32 BtlColl_IsGuarding(const BtlChar *fighter);

// Of the animation that runs.
u32 BtlHit_GetMotionFlags(const BtlChar *fighter);
bool BtlHit_HasNoWindow(const BtlChar *fighter); // the motion doesn't strike, or not any more
bool BtlHit_HasStruck(const BtlChar *fighter);   // the motion strikes, but not any more
