/*
 * Runs the stage's effects as child tasks of one stage task, with a manager for each kind that the
 * stage has data for. For an exchange of the stage, EftStage_ResetAll destroys the children but
 * leaves the record, and EftStage_Recreate then frees and builds the stage layer again. The record
 * gEftStage also holds the switch for drawing and the stage's sprite, and the functions for these
 * cope with its absence.
 */
#include "stages/effects/stage_effects.h"

#include "battle/scene.h"
#include "effects/ground_dust.h"
#include "effects/kind.h"
#include "effects/layers.h"
#include "effects/textures.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/file/binding.h"
#include "stages/filters/tint.h"
#include "stages/stage.h"

#include <algorithm>
#include <iterator>

struct EftStage {
    Ref<BtlTask> task;
    Ref<BtlTaskList> kinds; // null while there are none
    i32 isShown;
    EftTexSet<4> sprite;
};

Ref<EftStage> gEftStage;

namespace {

constexpr i32 kPool = 2;

// True only when the stage's file has all the members listed; the test ends at the first that is
// missing.
template <i32... kMembers>
bool hasMembers()
{
    return (StgFile_GetMember(kMembers) && ...);
}

struct Kind {
    const BtlTaskClass *manager;
    bool (*isNeeded)();
};
// The managers are added in this order. Smoke passes on the memory that steam and geysers want,
// and steam that of the geysers, so the sums in their initManager functions follow the order of
// these three.
constexpr Kind kKinds[] = {
    {&gEftStageScrollClass, hasMembers<7>},
    {&gEftSurfClass, hasMembers<13>},
    {&gEftWeatherMgrClass, hasMembers<11>},
    {&gEftStormClass, hasMembers<14>},
    {&gEftSmokeMgrClass, [] { return BtlStage_GetSmokePlaces() != nullptr; }},
    {&gEftSteamMgrClass, [] { return BtlStage_GetSteamPlaces() != nullptr; }},
    {&gEftGeyserMgrClass, [] { return BtlStage_GetGeyserPlaces() != nullptr; }},
    {&gEftWaterClass, [] { return BtlStage_HasFeature(kStageWaterColour) && hasMembers<18>(); }},
    {&gEftBubbleClass, [] { return true; }},
    {&gEftBoundMgrClass, hasMembers<21, 22, 23>},
};

void loadSprite()
{
    constexpr i32 kSpriteMember = 20;
    if (u8 *pack = BtlStage_IsReady() ? StgFile_GetMember(kSpriteMember) : nullptr)
        EftTexSet_Load(&gEftStage->sprite, pack);
}

void init(BtlTask *task, void *)
{
    // Chosen before the allocations below, because term resets this pool as a whole.
    BtlPool_SetCurrent(kPool);
    gEftStage = EftKind_New<EftStage>();
    gEftStage->task = task;
    gEftStage->kinds = BtlTask_CreateChildList(task, std::size(kKinds), 0);
    for (const Kind &kind : kKinds) {
        if (kind.isNeeded())
            BtlTaskList_AddTail(gEftStage->kinds, kind.manager, nullptr);
    }
    loadSprite();
    gEftStage->isShown = 1;
}

// Before the kinds' own: they find their records unchanged.
void term(BtlTask *)
{
    BtlPool_SetCurrent(kPool);
    // Cleared before the reset, so that the global does not point into memory given back.
    gEftStage = nullptr;
    BtlPool_Reset(kPool);
}

} // namespace

const BtlTaskClass gEftStageClass = {nullptr, init, term, nullptr, nullptr, nullptr};

void EftStage_ResetAll()
{
    BtlScene_Reset(kResetAll);
    if (!gEftStage || !gEftStage->kinds)
        return;
    BtlPool_SetCurrent(kPool);
    BtlTask_DestroyChildList(gEftStage->task);
    // Marks the children as gone, so a second call resets the scene but does not destroy the list
    // again.
    gEftStage->kinds = nullptr;
}

void EftStage_Recreate()
{
    BtlScene_FreeStageLayer();
    BtlScene_CreateStageLayer();
    EftGndDust_InitTemplate();
}

void EftStage_SetDrawOn(i32 on)
{
    if (gEftStage)
        gEftStage->isShown = on != 0;
}

i32 EftStage_IsDrawOn()
{
    return gEftStage && gEftStage->isShown;
}

Real EftStage_GetTintScale()
{
    IVec4 tint;
    StgTint_GetDarkColor(&tint);
    // tint.w counts in percent: 30 gives 0.7, and anything from 50 upwards stays at 0.5.
    return std::clamp(1.0_r - Real(tint.w) / 100.0_r, 0.5_r, 1.0_r);
}

void EftStage_UpdateSprite()
{
    if (gEftStage && BtlStage_IsReady())
        EftTexSet_Keep(&gEftStage->sprite, 1, 0);
}

void EftStage_DrawSprite(const Vec4 *position)
{
    constexpr Real kHalfSize = 16.0_r;
    constexpr Vec4 kPlain = {128.0_r, 128.0_r, 128.0_r, 128.0_r};

    // The count is tested because loadSprite leaves the set alone when the stage has no such
    // member; entries[0] is read only after that.
    if (!gEftStage || !BtlStage_IsReady() || !gEftStage->sprite.count)
        return;
    EftStage_DrawInView([=] {
        EftPrim_DrawQuadDepth(position, &kPlain, 0, 0, gEftStage->sprite.entries[0].tex0, kHalfSize, kHalfSize,
                              kEftWholeTexture, 0.0_r);
    });
}
