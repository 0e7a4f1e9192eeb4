// Until the stages' effects and the battle's display are built.
#include "stages/effects/scroll.h"
#include "stages/water/reactions.h"

#define PENDING __attribute__((weak))

PENDING void EftStageScroll_Draw() {}

PENDING i32 EftWater_AddSplashAt(const Vec4 *, Real)
{
    return 0;
}
