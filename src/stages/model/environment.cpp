#include "stages/model/environment.h"

#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"

// TEST: which alpha and depth let a pixel pass.
constexpr u64 kVisible = 0x5001B;
constexpr u64 kOpaque = 0x507FB;
constexpr u64 kOpaqueElseColour = 0x51809; // what is less than opaque leaves the depth alone
constexpr u64 kUntouched = 0x54000;        // only where the frame's alpha bit isn't set

static void setDrawEnv(u64 test)
{
    Dma_AddRegisters({
        {kGsFrame_1, Gfx_FrameRegister()},
        {kGsZbuf_1, kGfxWriteDepth},
        {kGsAlpha_1, kGfxBlend},
        {kGsTest_1, test},
        {kGsTex1_1, kGfxBilinear},
        {kGsFba_1, 0},
        {kGsClamp_1, 0},
        {kGsColclamp, 1},
    });
}

void StgModel_SetDrawEnv()
{
    setDrawEnv(kVisible);
}

void StgModel_SetAnimDrawEnv()
{
    setDrawEnv(kOpaque);
}

void StgModel_SetTestOpaque()
{
    Dma_AddRegisters({{kGsTest_1, kOpaque}});
}

void StgModel_SetTestDefault()
{
    Dma_AddRegisters({{kGsTest_1, kVisible}});
}

void StgModel_SetTestDebris()
{
    Dma_AddRegisters({{kGsTest_1, kOpaqueElseColour}});
}

void StgModel_SetBlendEnv()
{
    Dma_AddRegisters({{kGsZbuf_1, kGfxKeepDepth}, {kGsTest_1, kUntouched}, {kGsFba_1, 1}});
}

void StgModel_WriteDepth(bool on)
{
    Dma_AddZbuf(kGfxDepthPage, !on);
}
