// The card below a side's gauges: whom the side can switch to next.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct TexSet;

void HudTeam_Init(Ref<HudNode> *root, TexSet *set);
void HudTeam_Term();
void HudTeam_Reset();
void HudTeam_SelectSide(i32 side); // before its update and drawing

void HudTeam_SetTargetHp(i32 side, i32 hp);
void HudTeam_SetTargetHpMax(i32 side, i32 hp);
void HudTeam_SetTarget(i32 side, i32 member); // -1 for none
void HudTeam_SetReserveCount(i32 side, i32 count);
void HudTeam_SetSwitchGauge(i32 side, i32 value);
void HudTeam_SetSwitching(i32 side, i32 isSwitching);

// The card of another target comes in. Call them before the new target is set.
void HudTeam_StartFlipNext(i32 side);
void HudTeam_StartFlipPrev(i32 side);

void HudTeam_SlideOut(Real seconds);
void HudTeam_SlideIn(Real seconds);
void HudTeam_ClearFaceTexMark(i32 side);
