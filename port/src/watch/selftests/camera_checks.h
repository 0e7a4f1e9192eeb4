// Checks of the cameras that only online play and spectators have.
#pragma once

#include "cameras/port_camera.h"

i32 OnlineCamera_RunRegression(); // the number of failures

// KLX_FREE_CAMERA_AUDIT: the spectator's camera leaves the game's own one alone. Ends the process if it doesn't.
void FreeCamera_Audit(const CameraPose &before, const CameraPose &after, const Vec4 &freeEye);
