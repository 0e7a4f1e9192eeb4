/*
 * Creates the managers of the effect kinds for a battle and gives up their memory when it ends.
 * init chooses the pool and then adds the managers in the order of kManagers, and term resets that
 * pool as a whole.
 */
#include "effects/layers.h"

#include "effects/managers.h"
#include "objects/pool.h"
#include "sys/disc_table.h"

#include <iterator>

struct EftLayer3Entry {
    u32 unused0;
    u32 isCreated;
};

// Runs parallel to kManagers: bit 0 of isCreated at an index decides about the manager there.
// Reordering one table alone would switch the wrong kinds.
DISC_TABLE EftLayer3Entry gEftLayer3Classes[31];

static constexpr const BtlTaskClass *kManagers[] = {
    &gEftGndDustMgrClass,  &gEftAuraMgrClass,       &gEftBoltMgrClass,      &gEftGlowMgrClass,     &gEftSpdLineMgrClass,
    &gEftShotFxClass,      &gEftBladeMgrClass,      &gEftStruggleMgrClass,  &gEftDiscMgrClass,     &gEftOrbTailMgrClass,
    &gEftStreakMgrClass,   &gEftCharSlotMgrClass,   &gEftTransformMgrClass, &gEftImpactMgrClass,   &gEftBodyFxMgrClass,
    &gEftBlastObjMgrClass, &gEftClashSparkMgrClass, &gEftRaysMgrClass,      &gEftAnimPartMgrClass, &gEftRibbonMgrClass,
    &gEftPtclMgrClass,     &gEftChainMgrClass,      &gEftQuadMgrClass,      &gEftRingMgrClass,     &gEftLinkMgrClass,
    &gEftBillMgrClass,     &gEftZapMgrClass,        &gEftRayMgrClass,       &gEftBlindClass,       &gEftFlashMgrClass,
    &gEftDelaySeMgrClass,
};
static_assert(std::size(kManagers) == std::size(gEftLayer3Classes));

static constexpr i32 kPool = 1;

static void init(BtlTask *task, void *)
{
    // Must come before the managers are added, because they take their records from whichever pool
    // is current.
    BtlPool_SetCurrent(kPool);
    BtlTaskList *managers = BtlTask_CreateChildList(task, std::size(gEftLayer3Classes), 0);
    for (u32 i = 0; i < std::size(gEftLayer3Classes); i++)
        if (gEftLayer3Classes[i].isCreated & 1)
            BtlTaskList_AddTail(managers, kManagers[i], nullptr);
}

// Before the managers' own: they find their records unchanged.
static void term(BtlTask *)
{
    BtlPool_SetCurrent(kPool);
    BtlPool_Reset(kPool);
}

const BtlTaskClass gEftLayer3Class = {nullptr, init, term, nullptr, nullptr, nullptr};
