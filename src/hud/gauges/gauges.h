// The gauges of a fighter: health, ki, blast stocks, changed stats and his face.
#pragma once

#include "battle/member.h"
#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct BtlObj;
struct HudNode;
struct TexSet;

// One bar over the next; more than this isn't counted by lamps.
constexpr i32 kHudMostHealth = 7 * BtlGauge::kHealthBar;

void HudGauge_Init(Ref<HudNode> *root, TexSet *set);
void HudGauge_Term();
void HudGauge_Reset();
void HudGauge_SelectSide(i32 side); // before its update and drawing

void HudGauge_SetHp(i32 side, i32 hp);
void HudGauge_SetKi(i32 side, i32 ki);
void HudGauge_SetKiReserve(i32 side, i32 ki); // to where the ki of an exhausted fighter recovers
void HudGauge_SetMaxPower(i32 side, i32 power);
void HudGauge_SetBlast(i32 side, i32 blast);
void HudGauge_SetStatIcons(i32 side, u32 shown, u32 positive); // a bit for each icon
void HudGauge_SetFighter(i32 side, BtlObj *fighter);
void HudGauge_SetSwitching(i32 side, i32 isSwitching);

void HudGauge_ShakeHp(i32 side, i32 frames, i32 amplitude);
void HudGauge_ShakeKi(i32 side, i32 frames, i32 amplitude);
void HudGauge_SlideOut(Real seconds);
void HudGauge_SlideIn(Real seconds);
void HudGauge_ClearFaceTexMark();

// A tag battle has gauges for each of its fighters, anywhere and at any size. The compact form leaves out blast stocks
// and stats.
void HudGauge_TagDraw(u32 actor, Real x, Real y, Real scaleX, Real scaleY, i32 compact, i32 mirror);
void HudGauge_TagTerm();
