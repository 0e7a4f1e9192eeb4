// Until online play is built: nobody is connected, and nothing is rolled back.
#include "net/rollback.h"
#include "net/session.h"
#include "net/spectator_camera.h"

#include "core/input/pad_record.h"
#include "core/settings.h"

#define PENDING __attribute__((weak))

PENDING u32 Port_RankedRockSeed()
{
    return 0;
}

PENDING i32 Port_RankedActive()
{
    return 0;
}

PENDING i32 PortSpectator_Count()
{
    return 0;
}

PENDING i32 PortSpectator_ConsumesInput()
{
    return 0;
}

PENDING u32 PortSpectator_FilterButtons(u32 buttons)
{
    return buttons;
}
