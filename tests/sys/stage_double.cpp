/*
 * Answers the BtlStage getters from the fields of one global, gTestStage; underWater picks one of
 * two tint blocks, so it is 0 or 1.
 */
#include "tests/sys/stage_double.h"

TestStage gTestStage;

void BtlStage_GetLightVecA(Vec4 *out)
{
    *out = gTestStage.light;
}

i32 BtlStage_GetWaterLevel(Real *level)
{
    *level = gTestStage.waterLevel;
    return gTestStage.hasWater;
}

const StgTintBlock *BtlStage_GetList40(i32 underWater)
{
    return gTestStage.tint[underWater];
}

const StgGlareBlock *BtlStage_GetList48()
{
    return gTestStage.glare;
}

const StgWaterBlock *BtlStage_GetList90()
{
    return gTestStage.water;
}
