// What the first fighter's camera sees, and what of the stage is in its way.
#pragma once

#include "platform/types.h"

void CameraTrace_Log();                  // KLW_TRACE_CAM
void CameraTrace_CheckSight(u32 vblank); // KLW_CAMCHECK, at one vertical blank
