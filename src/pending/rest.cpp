// Stand-ins for what no code defines yet. A real function replaces its weak one; then take the line out here.
#include "net/session.h"
#include "net/spectator_camera.h"
#include "objects/chains/swing.h"
#include "ui/mods.h"
#include "ui/overlay.h"

#define PENDING __attribute__((weak))

PENDING i32 Port_NetLongBeamClash() { return {}; }

PENDING i32 PortSpectator_Camera(const Vec4 *, const Vec4 *, const SpectatorFighter *, i32, Real, Real, Vec4 *, Vec4 *, Real *) { return {}; }
PENDING void PortSpectator_EndBattle() {}
PENDING i32 PortSpectator_Mode() { return {}; }
PENDING void PortSpectator_ResolveEye(const Vec4 *) {}
PENDING void PortSpectator_SetInputActive(i32) {}

PENDING i32 Mods_SplitScreen() { return {}; }
PENDING i32 Mods_WantCamera() { return {}; }
PENDING i32 Port_ModsCamCollide(i32) { return {}; }
PENDING i32 Port_ModsCamZoom(i32) { return 1000; }
PENDING void Port_ModsCamera(i32, i32, Vec4 *, Vec4 *, i32) {}
PENDING void Port_NaturalFightCamera(i32, Vec4 *, Vec4 *) {}
PENDING i32 Port_PresentationSplitActor(i32) { return {}; }
PENDING i32 Port_SpecialMoveCameras(i32) { return {}; }

PENDING void Port_TagMenuSet(i32, i32) {}

