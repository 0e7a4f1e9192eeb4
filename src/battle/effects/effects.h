// Pieces of a fighter's effects pass.
#pragma once

#include "core/math/types.h"

struct BtlChar;
struct BtlObj;

void BtlFx_UpdateAura(BtlChar *fighter);
void BtlFx_UpdatePowerUpLook(BtlChar *fighter);
void BtlFx_UpdateTransform(BtlChar *fighter);
void BtlFx_UpdateCharge(BtlChar *fighter);
void BtlFx_UpdateCharaFx(BtlChar *fighter);

void BtlFx_RequestShot(BtlChar *fighter);
void BtlFx_FireKiBlast(BtlChar *fighter);
void BtlFx_UpdateHeldCharge(BtlChar *fighter);

void BtlFx_HandleImpactEvents(BtlChar *fighter);
void BtlFx_PlaySwingSound(BtlChar *fighter);
void BtlFx_SpawnPartStreaks(BtlChar *fighter);
void BtlFx_SpawnPartFlashes(BtlChar *fighter);
void BtlFx_PushBack(BtlChar *fighter);

void BtlFx_UpdateScreenFilter(BtlChar *fighter);
void BtlFx_ShowSpeedLines(BtlChar *fighter);
void BtlFx_UpdateGround(BtlChar *fighter);
void BtlFx_UpdateWaterFx(BtlChar *fighter);
void BtlFx_UpdateRushBurst(BtlChar *fighter);

void BtlFx_SpawnHit(BtlChar *fighter);
void BtlFx_SpawnClashFlash(BtlChar *fighter);

// An impact at a node; its direction need not have length 1.
void BtlFx_SpawnImpact(const BtlChar *fighter, i32 set, i32 node, const Vec4 &direction);
Vec4 BtlFx_Direction(Real yaw, Real pitch);

// Events of an object's motion, a fighter's or his partner's.
void BtlFxObj_HandleFlagEvents(BtlObj *object);
void BtlFxObj_PlayEventSounds(BtlObj *object);
void BtlFxObj_HandleSubStateEvents(BtlObj *object);
