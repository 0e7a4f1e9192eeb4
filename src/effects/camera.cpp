#include "effects/camera.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "cameras/demo_camera.h"
#include "objects/table.h"

#include <algorithm>

struct EftCamSlot {
    Ref<CamAnim> anim;
    i32 actor; // object, -1 for none
    i32 active;
    i32 hold;
};

static EftCamSlot gEftCam;
static EftCamSlot sTagEffectCams[10]; // each fighter's own

void EftCam_Clear()
{
    gEftCam = {};
    std::ranges::fill(sTagEffectCams, EftCamSlot{});
}

void EftCam_Init()
{
    EftCam_Clear();
}

void EftCam_Term()
{
    EftCam_Clear();
}

static EftCamSlot *findTagSlot(i32 object)
{
    const BtlChar *fighter = TagBattle_Active() && object >= 0 ? BtlChar_FindByObjId(object) : nullptr;
    return fighter ? &sTagEffectCams[fighter->actor] : nullptr;
}

static i32 getSeenActor()
{
    return TagBattle_CameraActor(TagBattle_ViewActor());
}

static void show(const EftCamSlot &slot, Real time)
{
    DemoCam_SetAnim(slot.anim);
    if (slot.actor >= 0)
        DemoCam_SetChr(BtlObj_Get(slot.actor));
    DemoCam_SetTime(time);
    DemoCam_Start();
}

static Real getTime(const EftCamSlot &slot)
{
    return slot.actor >= 0 ? BtlCharApi_GetSequenceFrame(slot.actor) : 0.0_r;
}

void EftCam_Start(CamAnim *animation, i32 actor)
{
    const bool isTag = TagBattle_Active() && actor >= 0;
    EftCamSlot *slot = isTag ? findTagSlot(actor) : &gEftCam;
    if (!slot)
        return;
    *slot = {animation, actor, 1, 0};
    if (!isTag || slot == &sTagEffectCams[getSeenActor()])
        show(*slot, getTime(*slot));
}

void EftCam_SetHold(i32 holds)
{
    gEftCam.hold = holds;
}

i32 EftCam_IsActive()
{
    if (TagBattle_Active())
        return std::ranges::any_of(sTagEffectCams, [](const EftCamSlot &slot) { return slot.active != 0; });
    return gEftCam.active;
}

void EftCam_Stop()
{
    if (gEftCam.active)
        DemoCam_Stop();
    gEftCam.active = 0;
}

static bool isShown(const EftCamSlot &slot)
{
    return DemoCam_OwnedBy(slot.anim, BtlObj_Get(slot.actor));
}

static void endTagSlot(EftCamSlot *slot)
{
    if (slot->active && isShown(*slot))
        DemoCam_Stop();
    slot->active = 0;
}

void EftCam_StopFor(i32 actor)
{
    if (EftCamSlot *slot = findTagSlot(actor))
        endTagSlot(slot);
    else if (gEftCam.actor == actor)
        EftCam_Stop();
}

static void updateTagSlot(EftCamSlot *slot, bool isSeen)
{
    const Real time = getTime(*slot), length = DemoCam_AnimLength(slot->anim);
    if (!BtlCharApi_IsInTechnique(slot->actor) || (time > length && !slot->hold)) {
        endTagSlot(slot);
        return;
    }
    if (!isSeen)
        return;
    if (!isShown(*slot))
        show(*slot, time);
    DemoCam_SetTime(std::min(time, length));
}

static void updateSingle()
{
    constexpr Real kStep = 2.0_r;

    const bool hasOwner = gEftCam.actor >= 0;
    if (!gEftCam.active || (hasOwner && !BtlCharApi_IsInTechnique(gEftCam.actor)))
        return;
    const Real time = hasOwner ? getTime(gEftCam) : DemoCam_GetTime() + kStep;
    const Real length = DemoCam_GetLength();
    DemoCam_SetTime(std::min(time, length));
    if (time > length && !gEftCam.hold)
        EftCam_Stop();
}

void EftCam_Update()
{
    if (Battle_GetWork()->flags & BattleWork::kPaused)
        return;
    for (i32 actor = 0; TagBattle_Active() && actor < TagBattle_Count(); actor++) {
        if (sTagEffectCams[actor].active)
            updateTagSlot(&sTagEffectCams[actor], actor == getSeenActor());
    }
    updateSingle();
}
