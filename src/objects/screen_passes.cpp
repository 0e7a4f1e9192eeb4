#include "objects/screen_passes.h"

#include "sys/dma.h"
#include "sys/post/alpha_key.h"
#include "sys/post/kit.h"
#include "sys/post/object_glow.h"
#include "sys/post/outline.h"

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
    Dma_AddScissor(0, kGfxWidth - 1, 0, kGfxHeight - 1);
    GfxPost_CopyAlphaToDepth();
    GfxAlphaKey_Draw();
    ObjOutline_Draw();
    ObjGlow_Draw();
}
