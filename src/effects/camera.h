// The effect camera: shots and techniques that film themselves. It plays on the demo camera, in step with the motion of
// the fighter.
#pragma once

#include "platform/types.h"

struct CamAnim;

void EftCam_Init();
void EftCam_Term();
void EftCam_Clear();
void EftCam_Update();

// Without an actor (-1) it runs by itself.
void EftCam_Start(CamAnim *animation, i32 actor);
void EftCam_Stop();
void EftCam_StopFor(i32 actor);
void EftCam_SetHold(i32 holds); // its last picture, instead of ending there
i32 EftCam_IsActive();
