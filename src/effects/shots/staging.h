// What a rush adds to its shot once it has connected: a camera, a flash, sounds, streaks and a blur. They follow the
// events of the opponent's motion.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "effects/shots/skeleton.h"

struct CamAnim;

struct EftRushGroup : EftShotGroup {
    Ref<u8> model;           // of its pack; null for none
    Ref<CamAnim> cameras[3]; // by technique
};

struct EftRushStaging {
    static constexpr i32 kStreaks = 8;
    enum Camera : i32 { kNotStarted, kRuns, kIsOver };

    i32 blurs;
    Real blurStrength;
    Vec4 blurDirection;
    i32 camera;
    i32 streakStep; // the next one
    i32 hasStreak;
    Ref<BtlTask> streaks[kStreaks];
};

void EftRush_InitGroup(EftRushGroup *group, const EftShotSlot *slot);

void EftRush_StartCamera(EftRushStaging *staging, const EftRushGroup *group, const EftShotSlot *slot);
void EftRush_StopCamera(EftRushStaging *staging, const EftShotSlot *slot);

void EftRush_UpdateStreaks(EftRushStaging *staging, const EftShotSlot *slot);
void EftRush_StopStreaks(EftRushStaging *staging);

// If the slot's shots have them. `inner` and `outer` as in EftShotBlurReq.
void EftRush_UpdateBlur(EftRushStaging *staging, const EftShotSlot *slot, i32 inner, i32 outer);
void EftRush_UpdateFlash(const EftShotSlot *slot, i32 endsWithRush);
