/*
 * Works out whether effects move, are hidden or are in view, from the pause flag, the state of the
 * fighters and the stage, and the way the screen is split. The answers depend on the class of
 * effect and on whether a tag battle runs, and the more complex questions are built from the
 * simple ones. The scene's own state is only read here.
 */
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "effects/camera.h"
#include "effects/effect_class.h"
#include "net/session.h"
#include "objects/files.h"
#include "stages/filters/tint.h"
#include "stages/stage.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "ui/mods.h"

#include <algorithm>
#include <iterator>

static bool isPaused()
{
    return gBattleWork.flags & BattleWork::kPaused;
}

i32 BtlScene_IsTimeStopped()
{
    return isPaused() || !BtlStage_IsReady();
}

i32 BtlScene_IsCharStopped(i32 fighter)
{
    return isPaused() || BtlCharApi_IsFrozen(fighter);
}

// Only fighters 0 and 1 are asked, however many there are.
static bool anyInRush()
{
    return BtlCharApi_IsInRushSequence(0) || BtlCharApi_IsInRushSequence(1);
}

i32 BtlScene_IsAnyCharStopped()
{
    return isPaused() || BtlCharApi_AnyFrozen() || anyInRush();
}

i32 BtlScene_IsEffectStopped(i32 owner, i32 effectClass)
{
    // Outside tag battles, one frozen fighter or a rush stops every ki blast. In a tag battle this
    // falls through to the next test, where just the owner counts.
    if (effectClass == kEftKiBlast && !TagBattle_Active())
        return BtlScene_IsAnyCharStopped();
    if (effectClass == kEftKiBlast || effectClass == kEftShot)
        return BtlScene_IsCharStopped(owner);
    // The remaining classes also wait for the stage to be ready, which ki blasts and shots do not.
    return BtlScene_IsTimeStopped() || (effectClass == kEftStun && BtlCharApi_IsInRushSequence(owner));
}

i32 BtlScene_IsEffectHidden(i32 owner, i32 effectClass)
{
    const bool isHidden = BtlCharApi_IsHidden(owner);
    const bool standsStill = BtlCharApi_IsFrozen(owner) || !BtlStage_IsReady();
    // A hidden owner is not enough here: he must also be frozen, or the stage not ready.
    if (effectClass == kEftTransformation)
        return isHidden && standsStill;
    if (effectClass == kEftCharacter)
        return isHidden;
    // The two classes above are decided before this test, so they can stay visible while their
    // owner is being changed; the others can't.
    if (BtlCharApi_IsChanging(owner))
        return 1;
    switch (effectClass) {
    case kEftKiBlast:
        if (TagBattle_Active())
            return isHidden;
        // Camera priority or a rush hides even the blasts of a visible owner. Otherwise he must be
        // hidden while some fighter, not necessarily he, is frozen.
        return BtlCharApi_AnyCamPriority() || anyInRush() || (isHidden && BtlCharApi_AnyFrozen());
    case kEftShot:
        // A rush keeps the shots of a hidden owner visible, while it hides kEftStun below.
        return isHidden && !BtlCharApi_IsInRushSequence(owner);
    case kEftCharge:
        return isHidden;
    case kEftStun:
        return isHidden || BtlCharApi_IsInRushSequence(owner);
    default:
        return isHidden && standsStill;
    }
}

i32 BtlScene_IsSecondView()
{
    return gBtlScene->view;
}

i32 BtlScene_IsSingleView()
{
    return !Port_PresentationSplitDrawing(-1) && (!Battle_IsSplitScreen() || gBtlScene->isSingleView);
}

i32 BtlScene_IsCharInView(i32 fighter)
{
    // With split views each view shows its own actor, so the view being drawn decides before any
    // camera is asked.
    if (!BtlScene_IsSingleView())
        return fighter == TagBattle_SplitViewActor(gBtlScene->view);
    if (TagBattle_Active() || !Battle_IsSplitScreen())
        return BtlCharApi_IsCamShown(fighter);
    if (EftCam_IsActive())
        return 1;
    // The net view decides only while no view has camera priority; with priority, the camera's own
    // answer below is used.
    if (Port_NetView() >= 0 && BtlCam_GetPriorityView() < 0)
        return fighter == Port_NetView();
    return BtlCharApi_IsCamShown(fighter);
}

i32 BtlScene_GetStageFlag()
{
    return StgTint_IsOn(kTintDark);
}

i32 BtlScene_IsStageFlagOn()
{
    constexpr i32 kDarkStages[] = {3, 15, 16, 24, 26, 30, 32};

    return std::ranges::find(kDarkStages, Battle_GetStage()) != std::end(kDarkStages) || BtlScene_GetStageFlag();
}

u8 *BtlScene_GetPackEntry(const void *pack, i32 entry)
{
    return BObjFile_GetEntry(pack, entry);
}

u8 *BtlScene_GetCommonEntry(i32 entry)
{
    return Archive_GetEntry(gCommonRes->commonEffects, entry);
}

u8 *BtlScene_GetStageData()
{
    return gCommonRes->stage;
}

u8 *BtlScene_GetCharPackEntry(i32 fighter, i32 entry)
{
    return BtlScene_GetPackEntry(BtlCharApi_GetPlayerEffectPack(fighter), entry);
}

i32 BtlScene_TestCharPackBit(i32 fighter, i32 bit)
{
    // Entry 1 of the fighter's pack is a pack itself, and its entry 1 begins with the word of
    // bits.
    const u8 *effects = BtlScene_GetPackEntry(BtlScene_GetCharPackEntry(fighter, 1), 1);
    // Bit 1 is shifted by 0 and bit 32 by 31; the mask keeps the shift below 32. A missing entry
    // gives 0.
    return effects ? *reinterpret_cast<const u32 *>(effects) >> ((bit - 1) & 31) & 1 : 0;
}
