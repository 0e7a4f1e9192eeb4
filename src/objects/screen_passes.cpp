#include "objects/screen_passes.h"

#include "sys/dma.h"
#include "sys/gif.h"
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
    Dma_AddScissor(0, kScreenWidth - 1, 0, kScreenHeight - 1);
    GfxPost_CopyAlphaToDepth();
    GfxAlphaKey_Draw();
    ObjOutline_Draw();
    ObjGlow_Draw();
}
