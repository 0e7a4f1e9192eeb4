// The console's pad and vibration library, fed by keyboards, gamepads, recordings and the online session.
#pragma once

#include "core/input/pad_record.h"

i32 sceDbcInit();
i32 scePad2Init(i32);
i32 scePad2CreateSocket(const void *, void *);
i32 scePad2GetState(i32);
i32 scePad2GetButtonProfile(i32, void *profile);
i32 scePad2Read(i32 port, PadRecord *out);
i32 sceVibGetProfile(i32, void *);
i32 sceVibSetActParam(i32 port, i32, const void *, i32 count, const void *parameters);

// The last records of both ports, wherever they came from.
extern PadRecord sPadLast[2];

// Whether somebody can press anything there: not where a player at this machine has no controller.
bool Port_CanPress(i32 port);

// Reads the player's own devices. 18, or 0 without filling the record.
i32 Port_PadRead(i32 port, PadRecord *out);

// The place in the recording that is played back, for the rollback. -1 without one.
i32 Port_PadPlayPos();
i32 Port_PadPlaySeek(i32 offset);

// small: 0 or 1; large: 0 to 127.
void Port_PadVibrate(i32 port, i32 small, i32 large);
i32 Port_RumbleTest();
void PortInput_VibrationTest(i32 port);
