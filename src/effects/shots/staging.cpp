/*
 * Plays out a rush in step with the opponent's motion: cues tested there start and stop streaks
 * and blur, and start the flash. EftRush_InitGroup looks up the model and cameras for a whole
 * group, and EftRush_StartCamera later picks one by the slot's technique. Progress lies in
 * EftRushStaging, which has to begin zeroed, since kNotStarted is 0 and the streak steps count
 * from 0.
 */
#include "effects/shots/staging.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/body/flash.h"
#include "effects/camera.h"
#include "effects/maths.h"
#include "effects/particles/streaks.h"
#include "effects/shots/firing_nodes.h"
#include "objects/files.h"
#include "sys/math/angles.h"

#include <algorithm>
#include <iterator>

static constexpr i32 kFirstTechnique = 2;

void EftRush_InitGroup(EftRushGroup *group, const EftShotSlot *slot)
{
    constexpr i32 kModel = 1, kCameras = 8;

    const i32 actor = slot->fighter;
    // Without the flag the field is left alone, so a null model relies on the zeroed work of
    // EftShotGroup_Init.
    if (slot->parameters->flags & EftShotParam::kHasModel)
        group->model = BtlScene_GetPackEntry(slot->pack, kModel);
    const u8 *cameras = BtlScene_GetCharPackEntry(actor, kCameras);
    for (i32 i = 0; i < static_cast<i32>(std::size(group->cameras)); i++) {
        // A camera from the balance data goes first. The fallback skips entry 0 of the character's
        // cameras: index 2 takes entry 3.
        u8 *camera = KlxBalance_TechCamera(BtlCharApi_GetChara(actor), i);
        group->cameras[i] = reinterpret_cast<CamAnim *>(camera ? camera : BtlScene_GetPackEntry(cameras, i + 1));
    }
}

void EftRush_StartCamera(EftRushStaging *staging, const EftRushGroup *group, const EftShotSlot *slot)
{
    // Skills, slots 0 and 1, come out negative and get no camera; slot 3 gives index 1.
    const i32 technique = slot->request.slot - kFirstTechnique;
    if (staging->camera != EftRushStaging::kNotStarted || technique < 0 || !group->cameras[technique])
        return;
    EftCam_Start(group->cameras[technique], slot->request.actor);
    staging->camera = EftRushStaging::kRuns;
}

void EftRush_StopCamera(EftRushStaging *staging, const EftShotSlot *slot)
{
    if (staging->camera == EftRushStaging::kRuns)
        EftCam_StopFor(slot->request.actor);
    // Set even if no camera ran, because EftRush_StartCamera accepts kNotStarted alone.
    staging->camera = EftRushStaging::kIsOver; // a rush may still connect while its shot ends
}

static i32 opponentHas(const EftShotSlot *slot, u32 events)
{
    return EftShot_TestBits(BtlCharApi_GetOpponentObjId(slot->request.actor), events);
}

static BtlTask *startStreak(const EftShotSlot *slot, i32 step)
{
    const EftShotParam &shot = *slot->parameters;
    // The table's bytes are unsigned, so 255 becomes -1 here and means a step without a streak.
    const i8 kind = static_cast<i8>(shot.streaks[step]);
    const Real angle = EftMath_WrapAngle(shot.streakAngles[step] * kPi / 180.0_r);
    return kind < 0 ? nullptr : EftStreak_Start(slot->request.actor, kind, shot.streakParam, angle);
}

void EftRush_UpdateStreaks(EftRushStaging *staging, const EftShotSlot *slot)
{
    if (opponentHas(slot, kEventCue4) && staging->streakStep < EftRushStaging::kStreaks) {
        Ref<BtlTask> *streak = &staging->streaks[staging->streakStep];
        *streak = startStreak(slot, staging->streakStep);
        staging->hasStreak |= *streak != nullptr;
        // A step without a streak counts too, which keeps cues and table entries in line. After
        // eight steps cue 4 does nothing more.
        staging->streakStep++;
    }
    if (opponentHas(slot, kEventCue5) && staging->hasStreak) {
        // The step already points past the newest streak, and max keeps the index from falling to
        // -1. Older streaks are left to EftRush_StopStreaks.
        Ref<BtlTask> *last = &staging->streaks[std::max(staging->streakStep, 1) - 1];
        EftStreak_Stop(*last);
        *last = nullptr;
        staging->hasStreak = 0;
    }
}

void EftRush_StopStreaks(EftRushStaging *staging)
{
    // Empty entries are passed on as null, so EftStreak_Stop has to accept that.
    for (BtlTask *streak : staging->streaks)
        EftStreak_Stop(streak);
}

void EftRush_UpdateBlur(EftRushStaging *staging, const EftShotSlot *slot, i32 inner, i32 outer)
{
    if (!(slot->parameters->flags & EftShotParam::kBlurs))
        return;
    EftShot_UpdateBlur(
        {slot->request.actor, opponentHas(slot, kEventCue1), opponentHas(slot, kEventCue2), inner, outer},
        &staging->blurs, &staging->blurStrength, &staging->blurDirection);
}

void EftRush_UpdateFlash(const EftShotSlot *slot, i32 endsWithRush)
{
    constexpr Vec4 kWhite = {255.0_r, 255.0_r, 255.0_r, 255.0_r};

    if (slot->parameters->flags & EftShotParam::kNoFlash || !opponentHas(slot, kEventCue3))
        return;
    const EftFlashReq flash = {kWhite, 0.5_r, 0.0_r, 1.0_r, endsWithRush, slot->request.actor};
    EftFlash_Start(&flash);
}
