// What many actions do alike. Angles are radians, heights grow upwards here.
#pragma once

#include "core/math/types.h"

struct BtlChar;

// Above the ground.
Real BtlAct_GetGroundY(const BtlChar *fighter); // y of the ground below him; y points down
Real BtlAct_GetHeight(const BtlChar *fighter);
Real BtlAct_GetHeightRatio(const BtlChar *fighter);    // 0 at the ground, 1 at the stage's top
Real BtlAct_GetFramesToGround(const BtlChar *fighter); // 1000000 while he rises

// As the player sees it.
Real BtlAct_GetRotYRelCam(const BtlChar *fighter);   // of the model
Real BtlAct_GetFacingRelCam(const BtlChar *fighter); // of the heading
Real BtlAct_GetVelDirRelCam(const BtlChar *fighter); // of the movement

// Slower beside a target who is near, so that he isn't circled too fast; and not faster than the way that is left.
Real BtlAct_ScaleSpeedByApproach(const BtlChar *fighter, Real speed, Real range);
Real BtlAct_ScaleSpeedByDist(const BtlChar *fighter, Real speed, Real factor, Real scale);

// A step as BtlMove_Step takes it, and gravity. Braking keeps the heading.
void BtlAct_Move(BtlChar *fighter, i32 yaw, i32 pitch, i32 direction, Real speed, Real acceleration);
void BtlAct_Brake(BtlChar *fighter);

void BtlAct_PlayThen(BtlChar *fighter, i32 action); // advances the motion; the action follows at its end
void BtlAct_Swim(BtlChar *fighter);                 // water carries him
void BtlAct_IgnoreHits(BtlChar *fighter);           // of every kind, for this frame

// Pushes that fade. A limit holds for all pushes together.
void BtlAct_PushAngle(BtlChar *fighter, Real yaw, Real strength, Real limit);
void BtlAct_PushBack(BtlChar *fighter, Real strength, Real limit); // from where he looks
void BtlAct_PushDir(BtlChar *fighter, const Vec4 *direction, Real strength, Real limit);
void BtlAct_AddSway(BtlChar *fighter, Real amount, Real limit);

// Cameras and pads of all who are near.
void BtlAct_ShakeNear(const BtlChar *fighter, Real strength, Real seconds, Real padStrength, Real padSeconds);

// Motions.
void BtlAct_SetPitchMotion(BtlChar *fighter, i32 up, i32 down, i32 recomputes); // aims at the target's height
i32 BtlAct_GetMotionLevel(i32 motion);                                          // 0 to 4 within its group
i32 BtlAct_IsAirMotion(const BtlChar *fighter, i32 usesReaction);               // 1: hit on the back, lying on the face

// Attacks out of the table that all fighters share. Preparing one doesn't disturb the one that runs.
i32 BtlAct_TestAttackSkill(const BtlChar *fighter, i32 row);
void BtlAct_PrepareAttack(BtlChar *fighter, i32 action);
void BtlAct_ResetAttack(BtlChar *fighter);
void BtlAct_LatchAttack(BtlChar *fighter);
i32 BtlAct_TestPoweredSkill(const BtlChar *fighter, u32 mask); // of the parameters' poweredFeats, at max power only

// What the next change of form or member shall bring.
void BtlAct_SetFormCurrent(BtlChar *fighter);
void BtlAct_SetFormRandom(BtlChar *fighter);
void BtlAct_PrepareSwitch(BtlChar *fighter);

void BtlAct_CountAndMarkOpponent(BtlChar *fighter); // in an exchange of blows
void BtlAct_EndKiDrain(BtlChar *fighter);
void BtlAct_ApplyLaunchHeading(BtlChar *fighter);
