// What the kinds of stage effects draw with.
#pragma once

#include "cameras/view.h"
#include "effects/primitives.h"
#include "sys/math/matrix_stack.h"

// The stage is there, and its effects are on.
i32 EftStage_IsSeen();

// On the screen or not far beyond its edges.
bool EftStage_IsNearScreen(const EftScreenVtx &point);

// The view's matrix is the current one for what `draw` does.
template <class Draw>
void EftStage_DrawInView(Draw draw)
{
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    draw();
    Vu0Cur_Pop();
}

// Dark stages have dark effects. Alpha stays.
Vec4 EftStage_Tint(const Vec4 &colour);

// A square in one colour round the origin of `placing`, on the screen.
struct EftSquare {
    EftScreenVtx corners[4];
};
EftSquare EftSquare_Place(const Mtx &placing, Real halfSize, const Vec4 &colour);

// Four projected corners in the order of EftPrim_DrawStrip, for the whole texture.
EftSquare EftSquare_Make(const IVec4 corners[4], const Vec4 &colour);
