// Tag-team battles of two to ten fighters: who fights for whom, by which rules, and against whom.
//
// Outside them all of this answers as a battle of two does, so everybody may ask without a test.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BattleSide;
struct ItemSet;

// What the room changes of a fighter's health.
struct TagHealthRule {
    i32 multiplier;   // of the maximum that his character has
    i32 maximum;      // exactly, when above 0
    i32 start;        // the same
    i32 startPercent; // of the maximum
    i32 isFrozen;     // he neither loses nor gains any
};

i32 TagBattle_ConfigureLocal();  // from the room; 0 when it isn't ready
void TagBattle_Prepare();        // when a battle loads
void TagBattle_ReplacePlayers(); // by the computer, where they have left the room since the last battle
void TagBattle_End();

i32 TagBattle_Active();
i32 TagBattle_Network();
i32 TagBattle_Local(); // set up by a room
i32 TagBattle_FreeForAll();
i32 TagBattle_DevCombatActive(); // the extended rules hold
i32 TagBattle_Count();
BattleSide *TagBattle_ExtraSide(i32 side); // 2 to 9; null for one that isn't there

i32 TagBattle_Team(i32 actor);
i32 TagBattle_Allied(i32 a, i32 b);
i32 TagBattle_TeamIndex(i32 actor); // his place in the team
i32 TagBattle_TeamCount(i32 team);
i32 TagBattle_LocalActor(); // who is played on this machine
i32 TagBattle_WinningActor();
void TagBattle_SetWinningActor(i32 actor);

// Rules.
const TagHealthRule *TagBattle_HealthRule(i32 actor); // null for the usual one
void TagBattle_SetLocalHealth(const TagHealthRule rules[2][5]);
i32 TagBattle_CombatDamage(i32 attacker, i32 victim, i32 damage);
i32 TagBattle_Boss(i32 actor);
i32 TagBattle_AllowsTransformation(i32 actor);

// What the selection screens choose, and where they go on after the battle.
void TagBattle_SetArena(i32 stage, i32 music);
void TagBattle_SetReturn(i32 code);
i32 TagBattle_TakeReturn();
void TagBattle_ClearDraftItems();
void TagBattle_SetDraftItems(i32 seat, i32 character, const ItemSet *items);
const ItemSet *TagBattle_GetDraftItems(i32 seat, i32 character);

// Targets. Directions are those of the actor's screen: 1 up, 2 down, 3 left, 4 right.
i32 TagBattle_Target(i32 actor);
i32 TagBattle_FirstEnemy(i32 actor);
i32 TagBattle_SetTarget(i32 actor, i32 target); // 0 when he may not
void TagBattle_CycleTarget(i32 actor);
i32 TagBattle_TargetDirection(i32 actor, i32 direction);
void TagBattle_CounterTarget(i32 actor, i32 striker); // he answers whoever struck him
void TagBattle_ClearCounterTarget(i32 actor);

// Exchanges of two that others stay out of: throws, rushes, clashes.
i32 TagBattle_ReservePair(i32 attacker, i32 victim); // 0 when one of them is in another
void TagBattle_ReleasePair(i32 actor);
void TagBattle_UpdatePairs();
i32 TagBattle_Pair(i32 actor);         // the other one, or -1
i32 TagBattle_PairAttacker(i32 actor); // or -1
i32 TagBattle_CanInteract(i32 a, i32 b);
i32 TagBattle_DamageTarget(i32 actor); // who takes his queued damage, or -1
void TagBattle_ClearDamageTarget(i32 actor);
void TagBattle_ResetPairs();
i32 TagBattle_Preparing(i32 actor); // something that another's hit stop must not interrupt

// Cameras.
i32 TagBattle_CameraActor(i32 viewer); // whose cut he sees
i32 TagBattle_CutVisible(i32 actor, i32 viewer);
i32 TagBattle_CameraMode(i32 actor); // 0 enemy, 1 ally, 2 free
i32 TagBattle_Focus(i32 actor);      // the ally that his camera shows, -1 for the enemy, -2 for the free camera
void TagBattle_SelectCamera(i32 actor, i32 mode);
void TagBattle_StepCamera(i32 actor);
void TagBattle_ChangeFocus(i32 actor, i32 ally);
void TagBattle_FocusEnemy(i32 actor);
void TagBattle_NavigateCamera(i32 actor, i32 direction); // 0: the next one

// Who is watched on this machine.
i32 TagBattle_ViewActor();
i32 TagBattle_Spectating();
void TagBattle_UpdateSpectator(i32 direction);
i32 TagBattle_SplitSpectating(i32 half);
i32 TagBattle_SplitViewActor(i32 half);
void TagBattle_UpdateSplitSpectator(i32 half, i32 direction, Real x, Real y);
i32 TagBattle_SplitOrbit(i32 half, Real *yaw, Real *pitch);

// Automated checks: the number of failures. The scene step returns an exit code, or a negative number to go on.
i32 Klx_RunRulesRegression();
i32 ChrCam_TagRegression();
i32 TagClash_SceneStep(i32 frame);
i32 TagClash_RunRegression();
i32 ClashAnswers_RunRegression();
i32 TagBattle_RunTargetAudit();
i32 TagBattle_RunCombatAudit();
void TagDamage_TestHit(i32 attacker, i32 victim); // the hit code tells it of every blow
