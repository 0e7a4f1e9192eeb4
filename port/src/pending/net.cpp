// Until ranked play is built: no match is one.
#include "net/session.h"


#define PENDING __attribute__((weak))

PENDING u32 Port_RankedRockSeed()
{
    return 0;
}

PENDING i32 Port_RankedActive()
{
    return 0;
}
