#include "hud/gauges/gauges.h"
#include "hud/gauges/record.h"
#include "net/session.h"
#include "objects/object.h"

// Of his two pictures, the one that looks to the middle of the screen.
static i32 pictureOf(i32 side)
{
    return HudGauge_IsTag() ? sTagHudMirror : side ^ Port_HudSwap();
}

// All faces share one place in graphics memory.
void HudGauge_ClearFaceTexMark()
{
    for (i32 side = 0; side < 2; side++)
        HudRes_ClearMark(gHudGauge->sides[side].faceSet, pictureOf(side));
}

static void tint(HudSprite *sprite, const HudGaugeSide *side)
{
    constexpr u32 kDrained = 1 << 2; // a colour mode

    if (HudGauge_IsTag() && side->hp <= 0)
        HudSprite_SetColor(sprite, 53, 53, 53, 101);
    else if (side->fighter->colourModes & kDrained)
        HudSprite_SetColor(sprite, 128, 80, 112, 128);
}

void HudGauge_DrawFace(HudNode *)
{
    HudGaugeSide *side = HudGauge_GetSide();
    side->faceSet = side->fighter ? side->fighter->files.gaugeFace : Ref<TexSet>(nullptr);
    if (!side->faceSet)
        return;
    HudGauge_ClearFaceTexMark();
    const i32 picture = pictureOf(gHudGauge->side);
    HudSprite *face = HudGauge_GetSprite(kFace);
    HudSprite_InitTex(face, side->faceSet, picture, 0);
    tint(face, side);
    HudSprite_SetMirror(face, picture);
    HudSprite_DrawAt(face, side->faceSet, kHudPaint, kHudFaceImage, kHudFaceClut);
}
