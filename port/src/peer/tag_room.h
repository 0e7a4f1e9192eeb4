// The online tag-team room, as pacing and rendering see it.
#pragma once

#include "sys/types.h"

#include <atomic>

// Nonzero while the battle runs behind its room and must catch up.
i32 Port_TagCatchup();
i32 Port_TagBattleRenderActive();
i32 Port_TagNetwork(); // nonzero in a room with other machines
void Port_TagCapture();

// A test's request to the renderer for one picture of the battle.
extern std::atomic<i32> gPortTagCaptureRequest;
