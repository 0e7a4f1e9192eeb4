// The spectator's own camera: flown freely, after a fighter, or over the whole fight.
#pragma once

#include "core/math/types.h"

struct SpectatorFighter {
    Vec4 position;
    Real radius;
};

i32 PortSpectator_Mode(); // 0 the game's camera, 1 free, 2 behind a fighter, 3 the whole fight
void PortSpectator_SetMode(i32 mode);
i32 PortSpectator_Target(); // the fighter that is followed
void PortSpectator_SetTarget(i32 target);
i32 PortSpectator_Count(); // of fighters
i32 PortSpectator_Speed(); // percent, as the zoom
void PortSpectator_SetSpeed(i32 percent);
i32 PortSpectator_Zoom();
void PortSpectator_SetZoom(i32 percent);
void PortSpectator_ResetCamera();
void PortSpectator_EndBattle();
void PortSpectator_SetInputActive(i32 active);

// 0 when there is no place for it. The tangent is that of half the picture's height.
i32 PortSpectator_Camera(const Vec4 *viewEye, const Vec4 *viewRotation, const SpectatorFighter *fighters, i32 count,
                         Real tangent, Real aspect, Vec4 *eye, Vec4 *rotation, Real *zoom);
void PortSpectator_ResolveEye(const Vec4 *eye); // from where it goes on
