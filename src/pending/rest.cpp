// Stand-ins for what online play will define. A real function replaces its weak one; then take the line out here.
#include "menus/port_screen.h"
#include "net/session.h"
#include "net/spectator_camera.h"

#define PENDING __attribute__((weak))

PENDING void PortQvo_SparSign() {}

PENDING i32 PortSpectator_Camera(const Vec4 *, const Vec4 *, const SpectatorFighter *, i32, Real, Real, Vec4 *, Vec4 *,
                                 Real *)
{
    return {};
}
PENDING void PortSpectator_EndBattle() {}
PENDING void PortSpectator_ResolveEye(const Vec4 *) {}
PENDING void PortSpectator_SetInputActive(i32) {}
