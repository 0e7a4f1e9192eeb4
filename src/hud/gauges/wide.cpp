// In a wide picture the health bar is longer: its middle is stretched, its ends and all that lies below keep their
// form.
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "hud/gauges/record.h"

namespace {

constexpr i16 kWideRows = 27; // of the panel's picture

HudBox withSides(const HudBox &box, i32 left, i32 right)
{
    return {static_cast<i16>(left), static_cast<i16>(right), box.top, box.bottom};
}

HudBox withRows(const HudBox &box, i16 top, i16 bottom)
{
    return {box.left, box.right, top, bottom};
}

} // namespace

// Extra pixels for the bar; 0 means that callers draw their sprites unchanged, which holds for tag
// gauges too. An aspect of 1341 gives 1, and 1778 gives (1778 * 768 - 1022016) / 4000 = 85.
i32 HudGauge_GetStretch()
{
    constexpr i32 kWideLayout = 1, kNearlyConsole = 1341;
    if (HudGauge_IsTag() || Port_HudLayout() != kWideLayout || Port_AspectMilli() < kNearlyConsole)
        return 0;
    return (Port_AspectMilli() * 768 - 1022016) / 4000;
}

void HudGauge_DrawPiece(const HudSprite *sprite, const HudBox &box, const HudBox &uv, i32 context, i32 clear)
{
    // A copy, so that the sprite in the record keeps its own box and texels. The context has no
    // effect when clearing.
    HudSprite piece = *sprite;
    piece.box = box;
    piece.uv = uv;
    if (clear)
        HudSprite_DrawAlphaClear(&piece);
    else
        HudSprite_Draw(&piece, gHudGauge->texSet, context);
}

// The upper rows are drawn in three pieces. With 85 more, the texels 210 to 220 fill 210 to 305,
// and the right end moves on to start at 305. The same numbers serve as pixels and texels.
void HudGauge_DrawWideFrame(const HudSprite *sprite, i32 clear)
{
    constexpr i32 kPlainLeft = 210, kPlainRight = 220; // texels that may be stretched

    const i32 more = HudGauge_GetStretch();
    const auto draw = [&](const HudBox &box, const HudBox &uv) {
        HudGauge_DrawPiece(sprite, box, uv, kHudPaint, clear);
    };
    if (!more) {
        draw(sprite->box, sprite->uv);
        return;
    }
    const HudBox box = withRows(sprite->box, sprite->box.top, kWideRows);
    const HudBox uv = withRows(sprite->uv, sprite->uv.top, kWideRows);
    HudGauge_PutMarker(kMarkerHudHealthLeft, kMarkerHudHealthRight);
    draw(withSides(box, box.left, kPlainLeft), withSides(uv, uv.left, kPlainLeft));
    draw(withSides(box, kPlainLeft, kPlainRight + more), withSides(uv, kPlainLeft, kPlainRight));
    draw(withSides(box, kPlainRight + more, box.right + more), withSides(uv, kPlainRight, uv.right));
    // The lower rows keep their width but are still drawn between the health markers; the usual
    // ones return afterwards.
    draw(withRows(sprite->box, kWideRows, sprite->box.bottom), withRows(sprite->uv, kWideRows, sprite->uv.bottom));
    HudGauge_PutMarker(kMarkerHudLeft, kMarkerHudRight);
}
