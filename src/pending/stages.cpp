// Until the stages' effects and the battle's display are built.
#include "effects/ground_dust.h"
#include "stages/cross_fade.h"
#include "stages/effects/scroll.h"
#include "stages/water/reactions.h"

#define PENDING __attribute__((weak))

PENDING void ScrXfade_RequestCapture() {}
PENDING void ScrXfade_Start(i32, Real) {}
PENDING void EftStageScroll_Draw() {}
PENDING void EftGndDust_SpawnDebris(const Vec4 *, Real, Real) {}

PENDING i32 EftWater_AddSplashAt(const Vec4 *, Real)
{
    return 0;
}
