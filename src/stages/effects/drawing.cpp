/*
 * Decides whether stage effects are drawn at all, dims their colours, and builds textured squares
 * on the screen. EftSquare_Place projects with the current matrix, so it belongs inside
 * EftStage_DrawInView.
 */
#include "stages/effects/drawing.h"

#include "stages/effects/stage_effects.h"
#include "stages/stage.h"
#include "sys/math/matrix.h"

i32 EftStage_IsSeen()
{
    return BtlStage_IsReady() && EftStage_IsDrawOn();
}

bool EftStage_IsNearScreen(const EftScreenVtx &point)
{
    // Centred on 32768 both ways, reaching 6143 to the sides and 5375 up and down. A depth of 0 or
    // less fails whatever the place.
    constexpr i32 kLeft = 26625, kRight = 38911, kTop = 27393, kBottom = 38143;

    const IVec4 &at = point.xyz;
    return at.z > 0 && at.x >= kLeft && at.x <= kRight && at.y >= kTop && at.y <= kBottom;
}

Vec4 EftStage_Tint(const Vec4 &colour)
{
    const Real scale = EftStage_GetTintScale();
    return {colour.x * scale, colour.y * scale, colour.z * scale, colour.w};
}

EftSquare EftSquare_Make(const IVec4 corners[4], const Vec4 &colour)
{
    EftSquare square;
    // Corners run (0,0), (1,0), (0,1), (1,1), the same order in which EftSquare_Place makes them.
    for (i32 i = 0; i < 4; i++)
        square.corners[i] = {corners[i], {Real(i % 2), Real(i / 2), 1.0_r, 0.0_r}, colour};
    return square;
}

EftSquare EftSquare_Place(const Mtx &placing, Real halfSize, const Vec4 &colour)
{
    IVec4 corners[4];
    for (i32 i = 0; i < 4; i++) {
        const Vec4 corner = {i % 2 ? halfSize : -halfSize, i / 2 ? halfSize : -halfSize, 0.0_r, 1.0_r};
        Vec4 place;
        Mtx_MulVec4(&place, &placing, &corner);
        Vu0Cur_ProjectPoint(&corners[i], &place);
    }
    return EftSquare_Make(corners, colour);
}
