// Stand-ins for what no code defines yet. A real function replaces its weak one; then take the line out here.
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "effects/columns.h"
#include "effects/fighter/aura.h"
#include "effects/fighter/body.h"
#include "effects/fighter/tasks.h"
#include "effects/fighter/transform.h"
#include "effects/layers.h"
#include "effects/managers.h"
#include "effects/particles/emitters.h"
#include "effects/particles/orbs.h"
#include "effects/particles/streaks.h"
#include "effects/rays.h"
#include "effects/shots/events.h"
#include "effects/sprite_animations.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "objects/chains/swing.h"
#include "stages/effects/burst.h"
#include "stages/effects/kinds.h"
#include "stages/effects/surfaces.h"
#include "stages/water/reactions.h"
#include "ui/mods.h"
#include "ui/overlay.h"
#include "ui/panels.h"

#define PENDING __attribute__((weak))

PENDING void TagDamage_TestHit(i32, i32) {}

PENDING void TagFusion_TestAfterFrame() {}
PENDING void TagFusion_TestInput() {}

PENDING void EftShotFx_Start(i32, i32) {}

PENDING void EftAura_Command(i32, i32) {}
PENDING void EftAura_SetLevel(i32, Real) {}
PENDING void EftGlow_Request(i32, i32) {}

PENDING void EftBodyFx_Start(i32, i32, Real) {}
PENDING void EftBodyFx_Stop(i32) {}
PENDING void EftSpdLine_SpawnBodyTrails(i32) {}
PENDING void EftSpdLine_SpawnPartStreaks(i32, const Vec4 *, i32) {}

PENDING void EftTransform_End() {}
PENDING void EftTransform_Flash() {}
PENDING i32 EftTransform_OwnedBy(i32) { return {}; }
PENDING void EftTransform_Start(i32, i32) {}

extern const BtlTaskClass gEftBurstLayerClass PENDING;
const BtlTaskClass gEftBurstLayerClass{};

// Managers of effects: a task without callbacks does nothing.
extern const BtlTaskClass gEftAuraMgrClass PENDING;
const BtlTaskClass gEftAuraMgrClass{};
extern const BtlTaskClass gEftBoltMgrClass PENDING;
const BtlTaskClass gEftBoltMgrClass{};
extern const BtlTaskClass gEftGlowMgrClass PENDING;
const BtlTaskClass gEftGlowMgrClass{};
extern const BtlTaskClass gEftSpdLineMgrClass PENDING;
const BtlTaskClass gEftSpdLineMgrClass{};
extern const BtlTaskClass gEftShotFxClass PENDING;
const BtlTaskClass gEftShotFxClass{};
extern const BtlTaskClass gEftBladeMgrClass PENDING;
const BtlTaskClass gEftBladeMgrClass{};
extern const BtlTaskClass gEftOrbTailMgrClass PENDING;
const BtlTaskClass gEftOrbTailMgrClass{};
extern const BtlTaskClass gEftStreakMgrClass PENDING;
const BtlTaskClass gEftStreakMgrClass{};
extern const BtlTaskClass gEftTransformMgrClass PENDING;
const BtlTaskClass gEftTransformMgrClass{};
extern const BtlTaskClass gEftBodyFxMgrClass PENDING;
const BtlTaskClass gEftBodyFxMgrClass{};
extern const BtlTaskClass gEftRaysMgrClass PENDING;
const BtlTaskClass gEftRaysMgrClass{};
extern const BtlTaskClass gEftAnimPartMgrClass PENDING;
const BtlTaskClass gEftAnimPartMgrClass{};
extern const BtlTaskClass gEftChainMgrClass PENDING;
const BtlTaskClass gEftChainMgrClass{};
extern const BtlTaskClass gEftPart10MgrClass PENDING;
const BtlTaskClass gEftPart10MgrClass{};
extern const BtlTaskClass gEftLinkMgrClass PENDING;
const BtlTaskClass gEftLinkMgrClass{};
extern const BtlTaskClass gEftZapMgrClass PENDING;
const BtlTaskClass gEftZapMgrClass{};
extern const BtlTaskClass gEftRayMgrClass PENDING;
const BtlTaskClass gEftRayMgrClass{};
extern const BtlTaskClass gEftBlindClass PENDING;
const BtlTaskClass gEftBlindClass{};

PENDING BtlTask *EftRay_Create(const EftRayCreateRec *) { return {}; }
PENDING BtlTask *EftRay_StartHit(i32, const Vec4 *, i32, i32, Real) { return {}; }

PENDING void EftSprAnim_InitPool() {}
PENDING void EftSprAnim_TermPool() {}

PENDING i32 Port_NetLongBeamClash() { return {}; }

PENDING i32 PortSpectator_Camera(const Vec4 *, const Vec4 *, const SpectatorFighter *, i32, Real, Real, Vec4 *, Vec4 *, Real *) { return {}; }
PENDING void PortSpectator_EndBattle() {}
PENDING i32 PortSpectator_Mode() { return {}; }
PENDING void PortSpectator_ResolveEye(const Vec4 *) {}
PENDING void PortSpectator_SetInputActive(i32) {}

PENDING void EftBurst_End() {}
PENDING i32 EftBurst_IsBusy() { return {}; }
PENDING void EftBurst_Start() {}

PENDING void EftSurf_BuildPalettes() {}

PENDING void EftBubble_StartBurst(i32) {}
PENDING void EftWater_AddSplashFor(i32, const Vec4 *, i32, Real) {}
PENDING void EftWater_SetWake(i32, i32) {}
PENDING void EftWater_UpdateBlast(const EftHitRec *) {}

PENDING i32 Mods_SplitScreen() { return {}; }
PENDING i32 Mods_WantCamera() { return {}; }
PENDING i32 Port_ModsCamCollide(i32) { return {}; }
PENDING i32 Port_ModsCamZoom(i32) { return {}; }
PENDING void Port_ModsCamera(i32, i32, Vec4 *, Vec4 *, i32) {}
PENDING void Port_NaturalFightCamera(i32, Vec4 *, Vec4 *) {}
PENDING i32 Port_PresentationSplitActor(i32) { return {}; }
PENDING i32 Port_SpecialMoveCameras(i32) { return {}; }

PENDING void Port_TagMenuSet(i32, i32) {}

PENDING void PortPanels_SetBattleActive(i32) {}

PENDING BtlTask *EftPart10_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftPart10_IsAlive(const BtlTask *) { return {}; }
PENDING void EftPart10_Stop(BtlTask *) {}
PENDING void EftPart10_Kill(BtlTask *) {}
PENDING void EftPart10_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftPart10_Warp(BtlTask *, const Vec4 *) {}
PENDING void EftPart10_SetSize(BtlTask *, Real) {}
PENDING void EftPart10_SetDir(BtlTask *, const Vec4 *) {}
PENDING void EftPart10_SetHold(BtlTask *, i32) {}
PENDING BtlTask *EftZap_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftZap_IsAlive(const BtlTask *) { return {}; }
PENDING void EftZap_Stop(BtlTask *) {}
PENDING void EftZap_Kill(BtlTask *) {}
PENDING void EftZap_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftZap_SetSize(BtlTask *, Real) {}
PENDING void EftZap_SetDir(BtlTask *, const Vec4 *) {}
PENDING void EftZap_SetFadeDelay(BtlTask *, i32) {}
PENDING BtlTask *EftAnimPart_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftAnimPart_IsAlive(const BtlTask *) { return {}; }
PENDING void EftAnimPart_Stop(BtlTask *) {}
PENDING void EftAnimPart_Kill(BtlTask *) {}
PENDING void EftAnimPart_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftAnimPart_SetSize(BtlTask *, Real) {}
PENDING void EftAnimPart_SetDir(BtlTask *, const Vec4 *) {}
PENDING void EftAnimPart_SetHold(BtlTask *, i32) {}
PENDING BtlTask *EftLink_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftLink_IsAlive(const BtlTask *) { return {}; }
PENDING void EftLink_Stop(BtlTask *) {}
PENDING void EftLink_Kill(BtlTask *) {}
PENDING void EftLink_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftLink_SetPos2(BtlTask *, const Vec4 *) {}
PENDING void EftLink_SetSize(BtlTask *, Real) {}
PENDING void EftLink_SetStopDelay(BtlTask *, i32) {}
PENDING BtlTask *EftChain_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftChain_IsAlive(const BtlTask *) { return {}; }
PENDING void EftChain_Stop(BtlTask *) {}
PENDING void EftChain_Kill(BtlTask *) {}
PENDING void EftChain_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftChain_Warp(BtlTask *, const Vec4 *) {}
PENDING void EftChain_SetSize(BtlTask *, Real) {}
PENDING void EftChain_SetDir(BtlTask *, const Vec4 *) {}
PENDING void EftChain_SetParam6(BtlTask *, i32) {}
PENDING BtlTask *EftRays_Create(const EftEmitterReq *) { return {}; }
PENDING i32 EftRays_IsAlive(const BtlTask *) { return {}; }
PENDING void EftRays_Stop(BtlTask *) {}
PENDING void EftRays_Kill(BtlTask *) {}
PENDING void EftRays_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftRays_SetSize(BtlTask *, Real) {}

PENDING BtlTask *EftOrbTail_Create(i32, i32) { return {}; }
PENDING void EftOrbTail_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftOrbTail_Burst(BtlTask *) {}
PENDING void EftOrbTail_Kill(BtlTask *) {}

PENDING BtlTask *EftStreak_Start(i32, i32, i32, Real) { return {}; }
PENDING void EftStreak_Stop(BtlTask *) {}

PENDING i32 EftRay_IsAlive(BtlTask *) { return {}; }
PENDING void EftRay_SetPos(BtlTask *, const Vec4 *) {}
PENDING void EftRay_Kill(BtlTask *) {}
PENDING void EftRay_SetType(BtlTask *, i32) {}

extern const BtlTaskClass gEftStageScrollClass PENDING;
const BtlTaskClass gEftStageScrollClass{};
extern const BtlTaskClass gEftSurfClass PENDING;
const BtlTaskClass gEftSurfClass{};
extern const BtlTaskClass gEftWeatherMgrClass PENDING;
const BtlTaskClass gEftWeatherMgrClass{};
extern const BtlTaskClass gEftStormClass PENDING;
const BtlTaskClass gEftStormClass{};
extern const BtlTaskClass gEftSmokeMgrClass PENDING;
const BtlTaskClass gEftSmokeMgrClass{};
extern const BtlTaskClass gEftSteamMgrClass PENDING;
const BtlTaskClass gEftSteamMgrClass{};
extern const BtlTaskClass gEftGeyserMgrClass PENDING;
const BtlTaskClass gEftGeyserMgrClass{};
extern const BtlTaskClass gEftWaterClass PENDING;
const BtlTaskClass gEftWaterClass{};
extern const BtlTaskClass gEftBubbleClass PENDING;
const BtlTaskClass gEftBubbleClass{};
