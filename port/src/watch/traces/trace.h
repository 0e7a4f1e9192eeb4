// The per-frame traces, audits and self-test scenarios, and the fighters' positions for voice chat and sound.
#pragma once

#include "platform/types.h"

void Port_Trace(u32 vblank);

// When an online session's game reached its menus; 0 before.
extern u32 sNetArrivedAt;
