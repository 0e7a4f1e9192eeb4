/*
 * Starts, ends and draws the outline, glow and alpha key passes as one group.
 */
#include "objects/screen_passes.h"

#include "post/alpha_key.h"
#include "post/kit.h"
#include "post/object_glow.h"
#include "post/outline.h"
#include "sys/dma.h"
#include "sys/gif.h"

void BtlObj_InitDraw()
{
    ObjOutline_Init();
    ObjGlow_Init();
    GfxAlphaKey_Init();
}

void BtlObj_TermDraw()
{
    ObjOutline_Term();
    ObjGlow_Term();
    GfxAlphaKey_Term();
}

void BtlObj_BeginDraw()
{
    // The bounds include the last pixel, hence the - 1.
    Dma_AddScissor(0, kScreenWidth - 1, 0, kScreenHeight - 1);
    GfxPost_CopyAlphaToDepth();
    GfxAlphaKey_Draw();
    ObjOutline_Draw();
    ObjGlow_Draw();
}
