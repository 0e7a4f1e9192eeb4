// Until stages are built: there is none.
#include "stages/cross_fade.h"
#include "stages/shadow.h"
#include "stages/stage.h"

#define PENDING __attribute__((weak))

PENDING i32 BtlStage_IsReady()
{
    return 0;
}

PENDING i32 BtlStage_FindZoneNear(i32, const Vec4 *)
{
    return -1;
}

PENDING Real BtlStage_GetInnerRadius()
{
    return 0.0_r;
}

PENDING void BtlStage_GetLightVecA(Vec4 *out)
{
    *out = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
}

PENDING i32 BtlStage_GetWaterLevel(Real *)
{
    return 0;
}

PENDING const StgTintBlock *BtlStage_GetList40(i32)
{
    return nullptr;
}

PENDING const StgGlareBlock *BtlStage_GetList48()
{
    return nullptr;
}

PENDING const StgWaterBlock *BtlStage_GetList90()
{
    return nullptr;
}

PENDING i32 StgShadow_Collect(i32, const ColBox *, i32, ColTri *)
{
    return 0;
}

PENDING const StgShadow *StgShadow_GetOut()
{
    static StgShadow shadow;
    return &shadow;
}

PENDING void ScrXfade_RequestCapture() {}
PENDING void ScrXfade_Start(i32, Real) {}
