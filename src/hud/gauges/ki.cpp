// Ki and max power: five cells that fill from below, and lamps around the full ones.
#include "battle/member.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"

#include <algorithm>

namespace {

constexpr i32 kCells = 5;
constexpr i32 kKiCell = BtlGauge::kKiBar, kFullKi = BtlGauge::kMaxKi;
constexpr i32 kMaxPowerCell = BtlGauge::kMaxPower / kCells;

// Each cell takes its share of the value and is cropped from the top. At two and a half cells,
// cells 0 and 1 are full, cell 2 shows its lower 8 of 17 rows, and cells 3 and 4 are hidden.
void fillCells(i32 first, i32 value, i32 size)
{
    constexpr i32 kWidth = 14, kHeight = 17, kStep = 8, kTexel = 16;
    for (i32 i = 0; i < kCells; i++) {
        HudSprite *cell = HudGauge_GetSprite(first + i);
        const i32 inside = std::clamp(value - i * size, 0, size);
        const i32 empty = kHeight - inside * kHeight / size;
        HudSprite_Show(cell, inside);
        HudSprite_SetRect(cell, i * kStep, i * kStep + kWidth, empty, kHeight);
        // The texels are cropped by the same rows as the rectangle, so the picture is cut and not
        // squeezed.
        HudSprite_SetUv(cell, kTexel, kTexel + kWidth, kTexel + empty, kTexel + kHeight);
    }
}

void light(i32 lamp, bool isLit, i32 alpha)
{
    HudSprite_Show(HudGauge_GetSprite(lamp), isLit);
    if (isLit)
        HudSprite_SetColor(HudGauge_GetSprite(lamp), 128, 128, 128, alpha);
}

void updateKiTrail(HudGaugeSide *side)
{
    constexpr i32 kSlowest = 400;
    const i32 lost = side->kiShown - side->ki;
    // Chosen anew in each frame, but the maximum below keeps the fastest speed until the trail has
    // arrived.
    const i32 speed = lost > 2 * kKiCell ? 800 : lost > kKiCell ? 606 : kSlowest;
    side->kiTrailSpeed = std::max(side->kiTrailSpeed, speed);
    if (!Hud_IsPaused() && lost > 0)
        side->kiShown -= side->kiTrailSpeed;
    // Catches a step that went past the ki, and lets a gain show at once. This also happens during
    // a pause.
    if (side->ki >= side->kiShown) {
        side->kiShown = side->ki;
        side->kiTrailSpeed = kSlowest;
    }
}

} // namespace

void HudGauge_SetKi(i32 number, i32 ki)
{
    HudGaugeSide *side = &gHudGauge->sides[number];
    // Compared before the new value is stored, or a rise could not be seen. Going from 1.9 to 2.1
    // cells starts the flash; a rise within a cell or a loss does not.
    if (side->ki / kKiCell < ki / kKiCell) {
        Ramp_Start(&side->kiLevelRamp, 1.0_r, 1.0_r, 0.0_r);
        if (ki >= kFullKi)
            Ramp_Start(&side->kiFullRamp, 1.0_r, 0.0_r, 1.0_r);
    }
    side->ki = ki;
}

void HudGauge_UpdateKi(HudNode *)
{
    HudGaugeSide *side = HudGauge_GetSide();
    updateKiTrail(side);
    fillCells(kKiTrailCells, side->kiShown, kKiCell);
    fillCells(kKiCells, side->ki, kKiCell);

    // The reserve pulses between dark and red, 0.3 seconds each way, as long as there is one.
    // Unlike the lamps' ramps, this one isn't held by a pause.
    if (Ramp_Step(&side->reserveRamp) && side->kiReserve)
        HudRamp_SwingBack(&side->reserveRamp, 0.3_r);
    fillCells(kReserveCells, side->kiReserve, kKiCell);
    for (i32 i = 0; i < kCells; i++)
        HudSprite_SetColor(HudGauge_GetSprite(kReserveCells + i), i32(side->reserveRamp.value * 192.0_r), 0, 0, 64);
}

// A new level flashes its lamp. Once that is over, the lamps of a full gauge pulse.
void HudGauge_UpdateKiLamps(HudNode *)
{
    HudGaugeSide *side = HudGauge_GetSide();
    Ramp *level = &side->kiLevelRamp, *full = &side->kiFullRamp;
    // The ramp may not be stepped in a pause, so there its value tells whether the flash has
    // ended.
    const bool isFlashOver = Hud_IsPaused() ? level->value == level->target : Ramp_Step(level);
    if (isFlashOver && !Hud_IsPaused() && Ramp_Step(full))
        HudRamp_SwingBack(full, 1.0_r);
    const bool isFull = isFlashOver && side->ki >= kFullKi;
    // Below a full gauge only the lamp of the level reached is lit: with ki in the third cell,
    // level 2 lights lamp 1. Its alpha comes from the level's ramp, which falls to 0.
    for (i32 i = 0; i < kCells; i++)
        light(kKiLamps + i, isFull || side->ki / kKiCell == i + 1, HudRamp_GetAlpha(isFull ? full : level));
}

void HudGauge_UpdateMaxPower(HudNode *)
{
    fillCells(kMaxPowerCells, HudGauge_GetSide()->maxPower, kMaxPowerCell);
}

void HudGauge_UpdateMaxPowerLamps(HudNode *)
{
    const HudGaugeSide *side = HudGauge_GetSide();
    // Borrows the pulse that HudGauge_UpdateKiLamps steps, at 0.7 of its strength, so the alpha is
    // at most 89.
    const i32 alpha = i32(side->kiFullRamp.value * 0.7_r * 128.0_r);
    for (i32 i = 0; i < kCells; i++) {
        const bool isLit = side->maxPower >= kMaxPowerCell * (i + 1);
        light(kMaxPowerLamps + i, isLit, alpha);
        // A max power lamp replaces the ki lamp of the same cell. This must come after
        // HudGauge_UpdateKiLamps in a frame, which would show that lamp again.
        if (isLit)
            HudSprite_Show(HudGauge_GetSprite(kKiLamps + i), 0);
    }
}
