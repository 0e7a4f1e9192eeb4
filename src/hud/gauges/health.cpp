// The health bar. One bar lies over the next; the lost part falls after it as a trail.
#include "gs/placement/placement.h"
#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "hud/hud.h"
#include "hud/passes.h"
#include "hud/pictures.h"
#include "sys/random.h"

#include <algorithm>

namespace {

// Six lamps are enough for kHudMostHealth: seven full bars give number 6 in barOf, which leaves
// six bars below.
constexpr i32 kBarWidth = 160, kLamps = 6;
constexpr i32 kSliver = 3; // what is left of the last bar stays visible

struct Bar {
    i32 number; // from the lowest, 0
    // Health within this bar, 1 to kHealthBar; 0 stands only for no health at all.
    i32 part;
    i32 width;
};

// A whole multiple of kHealthBar counts as the full bar under the border, not as an empty one
// above it. Health of two bars gives number 1 and width 160, while zero health gives number 0 and
// width 0.
Bar barOf(i32 health)
{
    const bool isFull = health && health % BtlGauge::kHealthBar == 0;
    const i32 part = isFull ? BtlGauge::kHealthBar : health % BtlGauge::kHealthBar;
    return {health / BtlGauge::kHealthBar - isFull, part, part * kBarWidth / BtlGauge::kHealthBar};
}

void setColour(i32 sprite, i32 bar)
{
    // Bars above the fifth keep its colour. The clamp also takes the -1 that updateBarBelow passes
    // when nothing lies below the last bar; the sprite is hidden right after.
    constexpr HudBarColour kColours[] = {kBarFirst, kBarSecond, kBarThird, kBarThird, kBarFifth};
    HudSprite_SetTex(HudGauge_GetSprite(sprite), kHudBars, kColours[std::clamp(bar, 0, 4)]);
}

void setShown(std::initializer_list<i32> sprites, bool show)
{
    for (const i32 sprite : sprites)
        HudSprite_Show(HudGauge_GetSprite(sprite), show);
}

// The cover starts where the bar ends and is itself a full bar long, so it reaches past the end at
// any width: width 40 covers 40 to 200.
void coverFrom(i32 cover, i32 width)
{
    HudSprite_SetRect(HudGauge_GetSprite(cover), width, width + kBarWidth, 0, 16);
}

void updateTrail(const HudGaugeSide *side, const Bar &shown)
{
    setShown({kTrail, kTrailCover}, side->hpShown != side->hp);
    // While some health is left, the trail in the last bar keeps the sliver too. At zero health it
    // may run out completely.
    const bool isSliver = shown.number == 0 && shown.part > 0 && shown.part < 188 && side->hp;
    coverFrom(kTrailCover, isSliver ? kSliver : shown.width);
}

void updateHealth(const Bar &shown, const Bar &now)
{
    // The bar drawn here is the one hpShown lies in. Once the health has dropped to a lower bar,
    // nothing of this one is left, so it is covered from 0 and only its trail remains.
    const i32 width = now.number >= shown.number ? now.width : 0;
    const bool isSliver = shown.number == 0 && width < kSliver && now.part;
    coverFrom(kHealthCover, isSliver ? kSliver : width);
    setColour(kHealth, shown.number);
}

void updateBarBelow(const Bar &shown, const Bar &now)
{
    const bool isSame = shown.number == now.number;
    setShown({kLowerTrail, kLowerCover}, !isSame);
    // If the health lies just one bar lower, that bar is uncovered up to now.width. With shown in
    // bar 3 and health in bar 1, all of bar 2 is lost and covered from 0.
    coverFrom(kLowerCover, shown.number == now.number + 1 ? now.width : 0);
    // At a full bar without a trail, the picture below takes the colour of the bar itself instead
    // of the next lower one.
    const bool areFull = isSame && shown.part == BtlGauge::kHealthBar && now.part == BtlGauge::kHealthBar;
    const i32 below = areFull ? shown.number : shown.number - 1;
    setColour(kLowerBar, below);
    setShown({kLowerBar, kBarShade}, below >= 0);
}

void shake(HudNode *node, HudShake *shake)
{
    if (shake->frames == 0) {
        HudNode_SetOfs(node, 0, 0);
        return;
    }
    // A pause keeps the last offset, and neither frames nor random numbers are used up.
    if (Hud_IsPaused())
        return;
    shake->frames--;
    // x is drawn in a statement of its own, since C++ doesn't fix the order in which arguments are
    // evaluated and the order of the random numbers would be open.
    const i32 x = Rand_IntRange(-shake->amplitude, shake->amplitude);
    HudNode_SetOfs(node, x, Rand_IntRange(-shake->amplitude, shake->amplitude));
}

void HudGauge_DrawHpSprite(i32 index, i32 context, i32 clear)
{
    const HudSprite *sprite = HudGauge_GetSprite(index);
    const i32 more = HudGauge_GetStretch();
    if (!more) {
        HudGauge_DrawPiece(sprite, sprite->box, sprite->uv, context, clear);
        return;
    }
    // A cover's left edge moves in proportion to the longer bar: with 40 more, 80 becomes 80 * 200
    // / 160 = 100. Only the middle 80 texels are stretched; the first 64 and the last 16 keep
    // their size.
    const i32 left = sprite->box.left * (kBarWidth + more) / kBarWidth;
    const auto draw = [&](i32 from, i32 to, i32 uFrom, i32 uTo) {
        const HudBox box = {static_cast<i16>(left + from), static_cast<i16>(left + to), sprite->box.top,
                            sprite->box.bottom};
        const HudBox uv = {static_cast<i16>(uFrom), static_cast<i16>(uTo), sprite->uv.top, sprite->uv.bottom};
        HudGauge_DrawPiece(sprite, box, uv, context, clear);
    };
    draw(0, 64, 0, 64);
    draw(64, 144 + more, 64, 144);
    draw(144 + more, kBarWidth + more, 144, kBarWidth);
}

void HudGauge_UpdateHp()
{
    const HudGaugeSide *side = HudGauge_GetSide();
    const Bar shown = barOf(side->hpShown), now = barOf(side->hp);
    updateTrail(side, shown);
    updateHealth(shown, now);
    updateBarBelow(shown, now);
}

} // namespace

void HudGauge_UpdateHpTrail(HudNode *)
{
    HudGaugeSide *side = HudGauge_GetSide();
    shake(&gHudGauge->nodes[kPanelNode], &side->panelShake);
    shake(&gHudGauge->nodes[kHealthNode], &side->hpShake);
    shake(&gHudGauge->nodes[kKiNode], &side->kiShake);
    if (Hud_IsPaused())
        return;

    Ramp_Step(&side->barLampRamp);
    const i32 lost = side->hpShown - side->hp;
    if (lost <= 0) {
        side->hpShown = side->hp;
        side->hpTrailSpeed = 100;
        return;
    }
    // The speed only rises during one fall, so the trail doesn't slow down as it closes in. After
    // a loss of 12000 it stays at 150 until it arrives, which sets it back to 100. Health gained
    // is shown at once.
    const i32 speed = lost > 20000 ? 200 : lost > 10000 ? 150 : lost > 5000 ? 120 : 0;
    side->hpTrailSpeed = std::max(side->hpTrailSpeed, speed);
    // What is left of the shown bar. Zero means a full bar, as in barOf, so a trail that stops
    // right on a border doesn't start the lamp's fade a second time.
    const i32 rest = side->hpShown % BtlGauge::kHealthBar;
    if (side->hpShown > BtlGauge::kHealthBar && rest && rest <= side->hpTrailSpeed)
        Ramp_Start(&side->barLampRamp, 0.2_r, 1.0_r, 0.0_r);
    side->hpShown = std::max(side->hpShown - side->hpTrailSpeed, side->hp);
}

// Each picture shows only left of its cover. The bars' own alpha stays below 128, or they would cover one another.
void HudGauge_DrawHp(HudNode *)
{
    HudGauge_PutMarker(kMarkerHudHealthLeft, kMarkerHudHealthRight);
    HudGauge_DrawHpSprite(kHealth, 0, 1);
    HudGauge_UpdateHp();
    HudGauge_TagTrace();

    // From the lowest layer up: the bar below, the trail, the health. The ground is painted before
    // the cover is stamped and so stays visible beyond it; the bar is painted after and is cut off
    // there.
    constexpr i32 kLayers[][3] = {
        {kLowerTrail, kLowerCover, kLowerBar}, {kBarShade, kTrailCover, kTrail}, {-1, kHealthCover, kHealth}};
    for (const auto &[ground, cover, bar] : kLayers) {
        HudGfx_CallBegin(HudGauge_GsBeginMask);
        if (ground >= 0)
            HudGauge_DrawHpSprite(ground, kHudPaint, 0);
        HudGauge_DrawHpSprite(cover, kHudStamp, 0);
        HudGauge_DrawHpSprite(bar, kHudPaint, 0);
        HudGfx_CallEnd(HudGauge_GsEndMask);
        // Clears the stamp of this layer's cover, which would otherwise cut the next bar as well.
        // After the last layer nothing follows that needs it.
        if (bar != kHealth)
            HudGauge_DrawHpSprite(kHealth, 0, 1);
    }
    HudGauge_PutMarker(kMarkerHudLeft, kMarkerHudRight);
}

// A lamp for each full bar below the current one.
void HudGauge_DrawHpBarCount(HudNode *)
{
    const HudGaugeSide *side = HudGauge_GetSide();
    const i32 below = barOf(side->hpShown).number;
    for (i32 i = 0; i < kLamps; i++) {
        HudSprite *lamp = HudGauge_GetSprite(kBarLamps + i);
        // When hpShown falls from bar 3 to bar 2, lamps 0 and 1 stay lit, and lamp 2 fades with
        // the ramp that HudGauge_UpdateHpTrail started.
        const i32 alpha = i < below ? 128 : i == below ? HudRamp_GetAlpha(&side->barLampRamp) : 0;
        HudSprite_SetColor(lamp, 128, 128, 128, alpha);
        HudSprite_Show(lamp, alpha);
        HudGauge_DrawSprite(kBarLamps + i, kHudPaint);
    }
}
