// Light behind the gauges, cut to the panel's shape: flames of a fighter at his best, and a red pulse near the end.
#include "battle/control.h"
#include "battle/side.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/passes.h"
#include "sys/random.h"

#include <algorithm>

namespace {

// Alpha of a wash at strength 1; half strength gives 22.
constexpr i32 kWashStrength = 44;

void updateLevel(HudGaugeSide *side, bool isDead)
{
    // One update moves the level by 16, so the flames take eight updates to appear or vanish. The
    // clamp holds it at either end, and a pause doesn't stop it.
    constexpr i32 kStep = 16, kFull = 128;
    const bool rises = BtlSide_IsPoweredUp(HudGauge_GetActor()) && !isDead;
    side->auraLevel = std::clamp(side->auraLevel + (rises ? kStep : -kStep), 0, kFull);
}

// Draws again until the cell differs, so a flame changes its picture at each unpaused update. The
// number of random draws therefore varies. Only flame cells may come up; the blast digits follow
// them in the same table.
const HudBox &pickOtherCell(const HudBox &cell)
{
    i32 next;
    do
        next = Rand_IntRange(0, kFlameCells - 1);
    while (kHudGaugeCells[next] == cell);
    return kHudGaugeCells[next];
}

void updateFlame(i32 number, i32 level)
{
    constexpr i32 kRise = -8, kSpread = 5;
    HudSprite *flame = HudGauge_GetSprite(kFlames + number);
    // Flames stand in rows of five, 46 apart, with 20 between rows: number 7 is at x = 2 * 46 = 92
    // and y = 20 - 8 = 12, before the random shift. A pause puts each at this place with its own
    // cell and takes no random numbers.
    i32 x = number % 5 * 46, y = number / 5 * 20 + kRise;
    if (Hud_IsPaused()) {
        flame->uv = kHudGaugeCells[number];
    } else {
        flame->uv = pickOtherCell(flame->uv);
        x += Rand_IntRange(-kSpread, kSpread);
        y += Rand_IntRange(-kSpread, kSpread);
    }
    HudSprite_SetRect(flame, x, x + 64, y, y + 64);
    HudSprite_SetColor(flame, 128, 128, 128, level);
}

void setWash(i32 sprite, i32 r, i32 b, Real strength)
{
    HudSprite *wash = HudGauge_GetSprite(sprite);
    HudSprite_InitPlain(wash, r, 0, b, i32(strength * Real(kWashStrength)));
    HudSprite_SetRect(wash, 0, 384, 0, 108);
}

void updateLowHealth(HudGaugeSide *side, bool isDead)
{
    Ramp *ramp = &side->lowHpRamp;
    const bool isLow = side->hp <= BtlGauge::kHealthBar && !isDead;
    // Ramp_Step must run first, as it moves the ramp and tells when it has ended. A ramp that ends
    // at 1 swings back even after health has recovered, so the red fades out instead of staying
    // lit.
    if (!Hud_IsPaused() && Ramp_Step(ramp) && (isLow || ramp->value == 1.0_r))
        HudRamp_SwingBack(ramp, 0.5_r);
}

} // namespace

void HudGauge_UpdateAura(HudNode *)
{
    HudGaugeSide *side = HudGauge_GetSide();
    const bool isDead = BtlCtrl_IsActiveDead(HudGauge_GetActor());
    updateLevel(side, isDead);
    // The tenth flame gives way to the wash, but takes its random numbers: all machines draw the same ones.
    for (i32 i = 0; i < kFlameCells; i++)
        updateFlame(i, side->auraLevel);
    // The factor is 1 / 128, so level 64 gives half strength. This must follow the loop, which
    // would otherwise overwrite the wash.
    setWash(kBlueWash, 0, 255, Real(side->auraLevel) * 0.0078125_r);
    updateLowHealth(side, isDead);
    setWash(kRedWash, 255, 0, side->lowHpRamp.value);
}

void HudGauge_DrawAura(HudNode *node)
{
    const HudSprite *shape = HudGauge_GetSprite(kPanelShape);
    HudGauge_DrawWideFrame(shape, 1);
    HudGfx_CallBegin(HudGauge_GsBeginGlow);
    HudGauge_DrawWideFrame(shape, 0);
    for (i32 i = 0; i < 5; i++)
        HudGauge_DrawSprite(kBlastShape + i, 0);
    HudGauge_DrawSprite(kRedWash, 1);
    for (i32 i = 0; i < node->spriteCount; i++)
        HudSprite_Draw(node->spriteList[i], gHudGauge->texSet, 1);
    HudGfx_CallEnd(HudGauge_GsEndGlow);
    HudGauge_DrawWideFrame(shape, 1);
}
