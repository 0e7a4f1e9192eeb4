// A view that a pad flies through the stage, for whoever builds stages and fighters. Battles don't show it themselves.
#pragma once

#include "cameras/view.h"

struct PadState;

extern View gDbgCamView;
extern i32 gDbgCamLocked; // it stands still

void DbgCam_Init();
void DbgCam_SetLocked(i32 locked);

// Steers a view and makes it current; null for the debug camera's own.
void DbgCam_Update(View *view, Vec4 *eye, Vec4 *rotation, const PadState *pad, Real speed);
