// The record behind a fighter's gauges, for the sources in this folder.
#pragma once

#include "core/ref.h"
#include "hud/node.h"
#include "hud/sprites.h"
#include "sys/ramp.h"

struct BtlObj;
struct TexSet;

enum HudGaugeSprite : i32 {
    kPanel,
    kLowerTrail, // the trail's colour where it fills the bar below, too
    kLowerCover,
    kLowerBar,
    kBarShade,
    kTrailCover,
    kTrail,
    kHealthCover,
    kHealth,
    kBarLamps, // six: the full bars below the current one
    kReserveCells = 15,
    kKiTrailCells = 20,
    kKiCells = 25,
    kMaxPowerCells = 30,
    kBlastDigit = 35,
    kBlastFrame,
    kBlastCover,
    kBlastFill,
    kIconFrames, // four
    kIcons = 43,
    kPanelShape = 47,
    kBlastShape,
    kIconShapes,
    kFlames = 53, // nine, then the wash
    kBlueWash = 62,
    kRedWash,
    kFace,
    kKiLamps,
    kMaxPowerLamps = 70,
    kBlastGlow = 75,
    kHudGaugeSprites,
};

enum HudGaugeNode : i32 {
    kRootNode,
    kPanelNode,
    kBarLampNode,
    kHealthNode,
    kKiNode,
    kKiLampNode,
    kMaxPowerNode,
    kMaxPowerLampNode,
    kBlastNode,
    kIconNode,
    kAuraNode,
    kFaceNode,
    kHudGaugeNodes,
};

struct HudShake {
    i32 frames;
    i32 amplitude;
};

struct HudStatIconsState {
    static constexpr i32 kIdle = -1, kChanged = 0; // others: see stat_icons.cpp

    i32 state;
    u32 shown, previous, positive; // a bit for each icon
    i32 x[4], previousX[4];
    Ramp ramp;
};

struct HudGaugeSide {
    HudShake panelShake, hpShake, kiShake;
    i32 hp, hpShown, hpTrailSpeed;
    Ramp barLampRamp; // of a bar that has just been emptied
    Ramp lowHpRamp;
    i32 ki, kiShown, kiTrailSpeed;
    i32 kiReserve;
    Ramp kiLevelRamp, kiFullRamp, reserveRamp;
    i32 maxPower;
    i32 blast;
    Ramp blastRamp;
    i32 auraLevel; // up to 128
    HudStatIconsState icons;
    Ref<TexSet> faceSet;
    Ref<BtlObj> fighter;
    i32 switching;
    Ramp switchRamp;
};

struct HudGaugeWork {
    Ref<TexSet> texSet;
    HudSprite sprites[kHudGaugeSprites];
    HudNode nodes[kHudGaugeNodes];
    i32 side; // being brought up to date and drawn
    HudGaugeSide sides[2];
    Ramp slideRamp;
};

// All functions work on this one: the two sides' gauges, or for a moment those of a fighter in a tag battle.
extern Ref<HudGaugeWork> gHudGauge;
extern i32 sTagHudActor; // -1 for the two sides' gauges
extern i32 sTagHudMirror;

bool HudGauge_IsTag();
HudGaugeSide *HudGauge_GetSide();
i32 HudGauge_GetActor(); // to ask the battle about
HudSprite *HudGauge_GetSprite(i32 sprite);
void HudGauge_DrawSprite(i32 sprite, i32 context);
void HudGauge_PutMarker(u32 left, u32 right);

// The flames of the aura, then the digits of the blast stocks.
constexpr i32 kFlameCells = 10, kMaxBlastDigit = 7;
extern const HudBox kHudGaugeCells[kFlameCells + kMaxBlastDigit + 1];

// By how much a wide picture lengthens the health bar and the panel around it.
i32 HudGauge_GetStretch();
void HudGauge_DrawPiece(const HudSprite *sprite, const HudBox &box, const HudBox &uv, i32 context, i32 clear);
void HudGauge_DrawWideFrame(const HudSprite *sprite, i32 clear);

void HudGauge_TagTrace();

HudNodeCall HudGauge_UpdateRoot, HudGauge_UpdatePanel, HudGauge_UpdateHpTrail, HudGauge_UpdateKi,
    HudGauge_UpdateKiLamps, HudGauge_UpdateMaxPower, HudGauge_UpdateMaxPowerLamps, HudGauge_UpdateBlast,
    HudGauge_UpdateStatIcons, HudGauge_UpdateAura;
HudNodeCall HudGauge_DrawSprites, HudGauge_DrawHpBarCount, HudGauge_DrawHp, HudGauge_DrawBlast, HudGauge_DrawAura,
    HudGauge_DrawFace;
