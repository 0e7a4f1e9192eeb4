// Menu voices and the lip movements that go with them.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

// Of the title and the main menu. Each mode has its own.
constexpr i32 kFrontEndVoices = 34553;

struct LipSync {
    i32 active;
    Ref<const u8> keys;
    u16 key;
    u16 keyCount;
    Real time;
    Real end;
};

extern LipSync gLipSync;
extern i32 gLipSyncOpen;
extern i32 gLipSyncWaiting; // for the voice to begin

// The lip table may be missing.
void Voice_PlayWithSubtitle(const void *lipTable, i32 base, i32 line);
void Voice_StopWithLip();

void LipSync_Clear();
void LipSync_Update();
i32 LipSync_IsOpen();
