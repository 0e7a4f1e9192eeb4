// Effects that stay on a fighter's body.
#pragma once

#include "core/math/types.h"

void EftShock_Start(i32 fighter);

void EftBodyFx_Start(i32 fighter, i32 kind, Real scale);
void EftBodyFx_Stop(i32 fighter);

// Ignored while the fighter already has one running.
void EftAbsorb_Start(i32 fighter, Real scale);
void EftAbsorb_Stop(i32 fighter);
// Adds a new effect at each call; EftAbsorb_Stop does not reach it, and it ends by itself.
void EftAbsorb_StartHands(i32 fighter, Real scale);

// Of some characters.
void EftCharaFx_Start(i32 fighter, Real scale);
void EftCharaFx_Stop(i32 fighter);

struct EftRushBurstReq {
    // Any length will do, as it is normalized at the start.
    Vec4 direction;
    i32 actor;
    i32 node;
    Real scale;
};
void EftRushBurst_Start(const EftRushBurstReq *request);
// Only the first call for a burst has an effect.
void EftRushBurst_Explode(i32 fighter);
void EftRushBurst_Stop(i32 fighter);

void EftSpdLine_SpawnBodyTrails(i32 fighter);
void EftSpdLine_SpawnPartStreaks(i32 fighter, const Vec4 *velocity, i32 node);
