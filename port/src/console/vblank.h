// The vertical blank: the port's hook once a frame.
#pragma once

#include "platform/types.h"

void Port_VBlank();

i32 sceGsSyncV(i32);
i32 ADXM_WaitVsync();

// Called at the end of every vertical blank with 0. Returns the callback before.
using VsyncHandler = i32 (*)(i32);
VsyncHandler sceGsSyncVCallback(VsyncHandler handler);
