// Stand-ins for what no code defines yet. A real function replaces its weak one; then take the line out here.
#include "ai/manager.h"
#include "ai/tag.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/tag/result.h"
#include "effects/camera.h"
#include "effects/clip.h"
#include "effects/columns.h"
#include "effects/detection.h"
#include "effects/fighter/aura.h"
#include "effects/fighter/body.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/fighter/tasks.h"
#include "effects/fighter/transform.h"
#include "effects/ground_dust.h"
#include "effects/hits.h"
#include "effects/impacts.h"
#include "effects/layers.h"
#include "effects/rays.h"
#include "effects/shots/slot.h"
#include "effects/shots/struggle.h"
#include "effects/sprite_animations.h"
#include "effects/textures.h"
#include "hud/hud.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/training.h"
#include "hud/notices.h"
#include "hud/prompts.h"
#include "hud/timer.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "peer/tag_room.h"
#include "stages/effects/burst.h"
#include "stages/effects/stage_effects.h"
#include "stages/effects/surfaces.h"
#include "stages/filters/blur.h"
#include "stages/filters/filters.h"
#include "stages/filters/tint.h"
#include "stages/water/reactions.h"
#include "ui/mods.h"
#include "ui/overlay.h"
#include "ui/panels.h"

#define PENDING __attribute__((weak))

PENDING void BtlAiMgr_Init() {}
PENDING void BtlAiMgr_ResetSide(i32) {}
PENDING void BtlAiMgr_SetLevel(i32, i32) {}
PENDING void BtlAiMgr_Term() {}
PENDING void BtlAiMgr_Update() {}

PENDING void BtlAi_TagAssistInput(i32, const Vec4 *) {}
PENDING i32 BtlAi_TagRescueInput(i32, const Vec4 *, i32, i32) { return {}; }

PENDING void TagDamage_TestHit(i32, i32) {}

PENDING void TagFusion_TestAfterFrame() {}
PENDING void TagFusion_TestInput() {}

PENDING void TagBattle_ResultBegin() {}
PENDING void TagBattle_ResultDraw() {}
PENDING i32 TagBattle_ResultUpdate() { return {}; }
PENDING u8 sTagResultActive{};

PENDING void EftCam_Clear() {}
PENDING void EftCam_Init() {}
PENDING i32 EftCam_IsActive() { return {}; }
PENDING void EftCam_Term() {}
PENDING void EftCam_Update() {}

PENDING void EftGfx_UpdateClipPlanes() {}

PENDING void EftShotFx_Start(i32, i32) {}

PENDING i32 EftDet_TagHitTarget(i32, i32) { return {}; }
PENDING void EftDet_TagImpactForget(BtlTask *) {}
PENDING void EftDet_Update() {}

PENDING void EftAura_Command(i32, i32) {}
PENDING void EftAura_SetLevel(i32, Real) {}
PENDING void EftGlow_Request(i32, i32) {}

PENDING void EftAbsorb_Start(i32, Real) {}
PENDING void EftAbsorb_StartHands(i32, Real) {}
PENDING void EftAbsorb_Stop(i32) {}
PENDING void EftBodyFx_Start(i32, i32, Real) {}
PENDING void EftBodyFx_Stop(i32) {}
PENDING void EftCharaFx_Start(i32, Real) {}
PENDING void EftCharaFx_Stop(i32) {}
PENDING void EftRushBurst_Stage2(i32) {}
PENDING void EftRushBurst_Start(const EftRushBurstReq *) {}
PENDING void EftRushBurst_Stop(i32) {}
PENDING void EftShock_Start(i32) {}
PENDING void EftSpdLine_SpawnBodyTrails(i32) {}
PENDING void EftSpdLine_SpawnPartStreaks(i32, const Vec4 *, i32) {}

PENDING void EftBlastCharge_Start(const EftHeldReq *) {}
PENDING void EftCharge_Burst(i32) {}
PENDING i32 EftCharge_IsActive(i32) { return {}; }
PENDING void EftCharge_Start(i32) {}
PENDING void EftCharge_Stop(i32) {}
PENDING void EftDisc_SpawnHeld(const EftHeldReq *, i32) {}

PENDING void EftDisc_SpawnFromNode(const EftKiReq *) {}
PENDING void EftDisc_Throw(const EftKiReq *) {}
PENDING void EftKiBlast_Fire(const EftKiReq *) {}
PENDING void EftKiBomb_Fire(const EftKiReq *) {}
PENDING void EftKiObj_Create(const EftKiReq *) {}

PENDING void EftChar_Create(i32) {}
PENDING void EftChar_Kill(i32) {}
PENDING void EftShot_CreateChar(i32) {}
PENDING void EftShot_DestroyChar(i32) {}

PENDING void EftTransform_End() {}
PENDING void EftTransform_Flash() {}
PENDING i32 EftTransform_OwnedBy(i32) { return {}; }
PENDING void EftTransform_Start(i32, i32) {}

PENDING void EftGndDust_SetDash(i32, i32, Real) {}
PENDING void EftGndDust_SetSlide(i32, i32, Real) {}
PENDING void EftGndDust_SpawnBurst(i32, Real, Real) {}
PENDING void EftGndDust_SpawnImpact(i32, const Vec4 *, Real) {}
PENDING void EftGndDust_SpawnLanding(i32, const Vec4 *, const Vec4 *, Real) {}

PENDING void EftHit_BeginFrame() {}
PENDING void EftHit_ClampToStage() {}
PENDING void EftHit_Clear() {}
PENDING i32 EftHit_GetHitCount(const EftHitRec *) { return {}; }
static EftHitList sNoHits;
PENDING EftHitList *EftHit_GetList() { return &sNoHits; }
PENDING u32 EftHit_GetTaskFlags(i32) { return {}; }
PENDING i32 EftHit_HasDefFlag200000(const EftHitRec *) { return {}; }
PENDING void EftHit_Init() {}
PENDING void EftHit_SpawnImpacts() {}
PENDING void EftHit_Term() {}
PENDING void EftHit_UpdateResults() {}

PENDING void EftImpact_SpawnHit(const EftImpactReq *) {}
PENDING void EftImpact_SpawnHitScaled(const EftImpactReq *, Real) {}

extern const BtlTaskClass gEftBurstLayerClass PENDING;
const BtlTaskClass gEftBurstLayerClass{};
extern const BtlTaskClass gEftCharRootClass PENDING;
const BtlTaskClass gEftCharRootClass{};
extern const BtlTaskClass gEftLayer3Class PENDING;
const BtlTaskClass gEftLayer3Class{};
extern const BtlTaskClass gEftShotMgrClass PENDING;
const BtlTaskClass gEftShotMgrClass{};
extern const BtlTaskClass gEftStageClass PENDING;
const BtlTaskClass gEftStageClass{};

PENDING BtlTask *EftRay_Create(const EftRayCreateRec *) { return {}; }
PENDING BtlTask *EftRay_StartHit(i32, const Vec4 *, i32, i32, Real) { return {}; }

PENDING void EftShot_Request(const EftShotReq *) {}

PENDING void EftStruggle_End(i32) {}
PENDING Real EftStruggle_GetCamDist(i32, i32) { return {}; }
PENDING Real EftStruggle_GetMidDist() { return {}; }
PENDING i32 EftStruggle_IsActive() { return {}; }

PENDING void EftSprAnim_InitPool() {}
PENDING void EftSprAnim_TermPool() {}

PENDING void EftVram_Init() {}
PENDING void EftVram_Reset() {}
PENDING void EftVram_Term() {}
PENDING void EftVram_UploadAll() {}

PENDING void Hud_Draw() {}
PENDING void Hud_Init() {}
PENDING void Hud_PreUpdate() {}
PENDING void Hud_Reset() {}
PENDING void Hud_SetReplayMode(i32) {}
PENDING void Hud_ShowAll(i32) {}
PENDING void Hud_ShowCombo(i32) {}
PENDING void Hud_ShowGauges(i32) {}
PENDING void Hud_ShowNotice(i32) {}
PENDING void Hud_ShowPrompt(i32) {}
PENDING void Hud_ShowTimer(i32) {}
PENDING void Hud_SlideIn(Real) {}
PENDING void Hud_SlideOut(Real) {}
PENDING void Hud_Term() {}

PENDING void BtlMenu_DrawAll() {}
PENDING i32 BtlMenu_IsActive() { return {}; }

PENDING i32 BtlPause_CheckOpen() { return {}; }
PENDING i32 BtlPause_CheckStart() { return {}; }
PENDING i32 BtlPause_GetMenuPad() { return {}; }
PENDING i32 BtlPause_GetPad() { return {}; }
PENDING i32 BtlPause_GetPadCount() { return {}; }
PENDING void BtlPause_Init(i32) {}
PENDING void BtlPause_Reset() {}
PENDING void BtlPause_SetPad(i32) {}
PENDING void BtlPause_Term() {}
PENDING void PauseMenu_Draw() {}
PENDING void PauseMenu_Init() {}
PENDING void PauseMenu_Reset() {}
PENDING void PauseMenu_Term() {}
PENDING i32 PauseMenu_Update(i32, i32) { return {}; }
PENDING i32 gPauseMenuWhich{};

PENDING i32 Training_ControlledActor() { return {}; }
PENDING void Training_FilterInput(i32, u32 *, u8 [2]) {}
PENDING void Training_Restart() {}
PENDING void Training_Tick() {}

PENDING void HudNotice_Show(i32) {}

PENDING void HudPrompt_HideCue() {}
PENDING void HudPrompt_SetCueDim(i32) {}
PENDING void HudPrompt_ShowCue() {}

PENDING void HudTimer_ShowMark() {}

PENDING i32 Port_NetLongBeamClash() { return {}; }

PENDING i32 PortSpectator_Camera(const Vec4 *, const Vec4 *, const SpectatorFighter *, i32, Real, Real, Vec4 *, Vec4 *, Real *) { return {}; }
PENDING void PortSpectator_EndBattle() {}
PENDING i32 PortSpectator_Mode() { return {}; }
PENDING void PortSpectator_ResolveEye(const Vec4 *) {}
PENDING void PortSpectator_SetInputActive(i32) {}

PENDING u32 Port_TagActorCombat(i32) { return {}; }
PENDING i32 Port_TagActorHealth(i32, i32 [5]) { return {}; }
PENDING i32 Port_TagAllArmed() { return {}; }
PENDING i32 Port_TagAllLoaded() { return {}; }
PENDING void Port_TagBattleRenderSet(i32) {}
PENDING u32 Port_TagBattleRules() { return {}; }
PENDING i32 Port_TagBgm() { return {}; }
PENDING i32 Port_TagCPU(i32) { return {}; }
PENDING i32 Port_TagCapacity() { return {}; }
PENDING void Port_TagClose() {}
PENDING void Port_TagCommand(i32, i32, i32) {}
PENDING i32 Port_TagConfirmed(i32) { return {}; }
PENDING i32 Port_TagDelay() { return {}; }
PENDING i32 Port_TagDifficulty(i32) { return {}; }
PENDING const char *Port_TagError() { return {}; }
PENDING i32 Port_TagFreeForAll() { return {}; }
PENDING void Port_TagHash(u32, u32) {}
PENDING void Port_TagHashActor(i32, i32, i32, i32, i32, i32, i32, i32, i32, i32, i32) {}
PENDING i32 Port_TagHost() { return {}; }
PENDING i32 Port_TagHumans() { return {}; }
PENDING u32 Port_TagMenuMillis() { return {}; }
PENDING i32 Port_TagOfflineBeans() { return {}; }
PENDING i32 Port_TagOfflineMode() { return {}; }
PENDING i32 Port_TagOfflineTraining() { return {}; }
PENDING i32 Port_TagOption(const char *, i32) { return {}; }
PENDING i32 Port_TagPhase() { return {}; }
PENDING i32 Port_TagPlayerChara(i32) { return {}; }
PENDING i32 Port_TagPlayerCostume(i32) { return {}; }
PENDING const ItemSet *Port_TagPlayerItems(i32) { return {}; }
PENDING void Port_TagPoll() {}
PENDING i32 Port_TagRulesV2() { return {}; }
PENDING i32 Port_TagSeat() { return {}; }
PENDING u32 Port_TagSeed() { return {}; }
PENDING i32 Port_TagSendInput(u32, const TagInputRecord *) { return {}; }
PENDING i32 Port_TagStage() { return {}; }
PENDING i32 Port_TagTakeFrame(TagInputRecord *) { return {}; }
PENDING i32 Port_TagTeam(i32) { return {}; }
PENDING i32 Port_TagTeamCount(i32) { return {}; }
PENDING i32 Port_TagTime() { return {}; }
PENDING void Port_TagWait(i32, i32, i32, i32) {}
PENDING void Port_TagWaitClear() {}
PENDING void Port_TagWaitResumed() {}

PENDING void EftBurst_End() {}
PENDING i32 EftBurst_IsBusy() { return {}; }
PENDING void EftBurst_Start() {}

PENDING void EftStage_Recreate() {}
PENDING void EftStage_ResetAll() {}

PENDING void EftSurf_BuildPalettes() {}

PENDING void StgBlur_SetCenter(i32, const Vec4 *, i32) {}
PENDING void StgBlur_SetColor(i32, i32, u32, u32, u32, u32) {}
PENDING void StgBlur_SetPasses(i32, i32) {}

PENDING void StgFx_DrawOverlay() {}
PENDING void StgFx_DrawPost() {}
PENDING void StgFx_DrawPre() {}
PENDING void StgFx_Init() {}
PENDING void StgFx_Reset() {}
PENDING void StgFx_SetDisabled(i32) {}
PENDING void StgFx_Term() {}

PENDING i32 StgTint_IsOn(i32) { return {}; }
PENDING void StgTint_Start(i32, i32, Real) {}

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

