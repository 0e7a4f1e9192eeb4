/*
 * Builds a stage record on the game's heap with an identity and lights, whose values tests then
 * change in place.
 */
#include "tests/stages/bare_stage.h"

#include "sys/heap.h"

BareStage::BareStage()
{
    gBtlStage = Heap_New<BtlStageRecord>();
    gBtlStage->info = Heap_New<StgInfo>();
    set(kInfoIdentity, Heap_New<StgIdentity>());
    set(kInfoLights, Heap_New<StgLights>());
}

void BareStage::setWater(Real level)
{
    auto *identity = StgInfo_Get<StgIdentity>(kInfoIdentity);
    // This replaces all flags, not just the one for water.
    identity->flags = StgIdentity::kHasWater;
    identity->waterLevel = level;
}

void BareStage::setLight(const Vec4 &position)
{
    StgInfo_Get<StgLights>(kInfoLights)->position = position;
}
