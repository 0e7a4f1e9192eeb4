// Blast stocks: a digit, and a small bar that fills towards the next one.
#include "battle/member.h"
#include "battle/side.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/passes.h"

#include <algorithm>

void HudGauge_SetBlast(i32 number, i32 blast)
{
    HudGaugeSide *side = &gHudGauge->sides[number];
    // Compares whole stocks, so it must come before the new value is stored. Gaining several at
    // once gives one flash, and spending them gives none.
    if (side->blast / BtlGauge::kBlastStock < blast / BtlGauge::kBlastStock)
        Ramp_Start(&side->blastRamp, 1.0_r, 1.0_r, 0.0_r);
    side->blast = blast;
}

// A new stock flashes; a full gauge goes on pulsing.
static void updateGlow(HudGaugeSide *side, bool isFull)
{
    Ramp *ramp = &side->blastRamp;
    // While the gauge is full, each end of the ramp starts another swing. Once it isn't, a ramp at
    // 1 gets a last swing down, and the glow is hidden at 0.
    if (!Hud_IsPaused() && Ramp_Step(ramp) && (isFull || ramp->value == 1.0_r))
        HudRamp_SwingBack(ramp, 1.0_r);
    HudSprite *glow = HudGauge_GetSprite(kBlastGlow);
    HudSprite_Show(glow, ramp->value > 0.0_r);
    HudSprite_SetColor(glow, 128, 128, 128, HudRamp_GetAlpha(ramp));
}

void HudGauge_UpdateBlast(HudNode *)
{
    constexpr i32 kBarWidth = 25;

    HudGaugeSide *side = HudGauge_GetSide();
    const bool isFull = side->blast >= BtlSide_GetBlastMax(HudGauge_GetActor());
    // Digits follow the flames in the cell table, and the limit keeps a larger stock from reading
    // past its end. The glow takes the same cell, so its flash fits the digit.
    const HudBox &digit = kHudGaugeCells[kFlameCells + std::min(side->blast / BtlGauge::kBlastStock, kMaxBlastDigit)];
    HudGauge_GetSprite(kBlastDigit)->uv = HudGauge_GetSprite(kBlastGlow)->uv = digit;
    updateGlow(side, isFull);

    // The remainder is multiplied before the division, or it would always come to 0. Half a stock
    // gives 12 of 25, and the cover moves right by that much to bare the fill.
    const i32 filled = side->blast % BtlGauge::kBlastStock * kBarWidth / BtlGauge::kBlastStock;
    HudSprite_SetRect(HudGauge_GetSprite(kBlastCover), 111 + filled, 137 + filled, -18, -12);
    for (const i32 part : {kBlastFrame, kBlastCover, kBlastFill, kBlastShape})
        HudSprite_Show(HudGauge_GetSprite(part), !isFull);
}

void HudGauge_DrawBlast(HudNode *)
{
    HudGfx_DrawCovered(HudGauge_GetSprite(kBlastFill), HudGauge_GetSprite(kBlastCover), gHudGauge->texSet);
    HudGauge_DrawSprite(kBlastDigit, kHudPaint);
    HudGauge_DrawSprite(kBlastGlow, kHudPaint);
}
