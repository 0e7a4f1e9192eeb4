/*
 * Counts vertical blanks in a callback and paces frames by that count, which each wait sets back
 * to 0.
 */
#include "sys/vsync.h"

#include "console/vblank.h"
#include "core/files/host_files.h"

u32 gVsyncCount;

i32 Vsync_Handler(i32)
{
    gVsyncCount++;
    ADXPS2_ExecVint(0);
    return 0;
}

i32 (*Vsync_InstallHandler())(i32)
{
    return sceGsSyncVCallback(Vsync_Handler);
}

void Vsync_Wait(i32 n)
{
    // Signed, so that n = 0 compares with -1 and waits just once.
    const auto count = [] { return static_cast<i32>(gVsyncCount); };
    const bool isEarly = count() < n - 1;
    while (count() < n - 1)
        ADXM_WaitVsync();
    if (!isEarly || count() < n)
        ADXM_WaitVsync();
    gVsyncCount = 0;
}
