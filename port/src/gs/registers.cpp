/*
 * Applies register writes to gGs, which the renderers read, and sets off the work that some of
 * them trigger. Most writes only store their value; writing a position passes on a vertex, the
 * transfer direction starts an image transfer, and a marker goes to the GPU renderer. Order
 * therefore matters: colour, texture coordinates and transfer settings have to be written before
 * the register that uses them. With a render thread running, writes from other threads are passed
 * to it instead of touching gGs here.
 */
#include "gs/registers.h"

#include "gs/chain.h"
#include "gs/draw/effects.h"
#include "gs/gif.h"
#include "gs/interpolation/pacing.h"
#include "gs/raster/probes.h"
#include "gs/thread/render_thread.h"
#include "gs/vertex.h"

#include <bit>
#include <cstdio>

GsRegs gGs;

namespace {

// TEX2 replaces TEX0's format and palette and keeps the rest.
constexpr u64 kTex2Fields = 0x1FFF'FFE0'03F0'0000;

constexpr u64 kPrimType = 7;
// Bits 3 to 10, from gouraud to fixedFragment.
constexpr u64 kPrimAttributes = 0x7F8;

// Has to run after a write to any of the three registers it combines. With bit 0 of PRMODECONT
// clear, a PRIM of 0x006 and a PRMODE of 0x050 give 0x056: a sprite, textured and blended. primReg
// stays untouched so that switching back finds its attributes again.
void updatePrim()
{
    const bool fromPrim = gGs.prmodecont & 1;
    gGs.prim = fromPrim ? gGs.primReg : (gGs.primReg & (kGsPrimMarks | kPrimType)) | (gGs.prmode & kPrimAttributes);
}

void startTransfer()
{
    const auto to = std::bit_cast<GsBitbltbuf>(gGs.bitbltbuf);
    const auto position = std::bit_cast<GsTrxpos>(gGs.trxpos);
    const auto size = std::bit_cast<GsTrxreg>(gGs.trxreg);
    const u32 direction = gGs.trxdir & 3;
    if (GsProbe_Dumps() && direction)
        std::fprintf(stderr,
                     "  transfer dir %u: sbp %04x sbw %u spsm %02x -> dbp %04x dbw %u dpsm %02x, from %u,%u to %u,%u "
                     "size %ux%u\n",
                     direction, to.sourceBase, to.sourceWidth, to.sourcePsm, to.base, to.width, to.psm,
                     position.sourceX, position.sourceY, position.x, position.y, size.width, size.height);

    // Only direction 0 sends an image into local memory.
    gGs.upload = direction == 0;
    gGs.done = 0;
    // Bytes of a cut pixel left over from an earlier transfer must not be joined to this one's
    // data.
    gGs.cutBytes = 0;
    // Position and size are copied, so writing TRXPOS or TRXREG later does not disturb the
    // transfer under way.
    gGs.dsax = position.x;
    gGs.dsay = position.y;
    gGs.rrw = size.width;
    gGs.rrh = size.height;
    if (GsProbe_Dumps())
        std::fprintf(stderr, "  upload dbp %04x dbw %u psm %02x at %u,%u size %ux%u\n", to.base, to.width, to.psm,
                     position.x, position.y, size.width, size.height);
}

bool isDumped(u32 reg)
{
    switch (reg) {
    case kGsXyoffset_1:
    case kGsXyoffset_2:
    case kGsPrmodecont:
    case kGsPrmode:
    case kGsScissor_1:
    case kGsScissor_2:
    case kGsFrame_1:
    case kGsFrame_2:
    case kGsZbuf_1:
    case kGsZbuf_2:
        return true;
    default:
        return false;
    }
}

// x and y take the low 16 bits each and z the upper half. With fog the top byte is not depth and
// is masked off: 0x80001234 gives a z of 0x1234. `kick` is 0 for the registers that queue a vertex
// without drawing.
void writeVertex(u64 value, bool hasFog, i32 kick)
{
    const u32 z = static_cast<u32>(value >> 32);
    vertex(value & 0xFFFF, value >> 16 & 0xFFFF, hasFog ? z & 0xFFFFFF : z, kick);
}

} // namespace

void reg_write(u32 reg, u64 value)
{
    sStat.registerWrites++;
    if (GsProbe_Dumps() && isDumped(reg))
        std::fprintf(stderr, "  reg %02x = %llx\n", reg, static_cast<unsigned long long>(value));

    switch (reg) {
    case kGsPrim:
        gGs.primReg = value;
        updatePrim();
        // Vertices of an unfinished primitive must not become part of the next one. PRMODE and
        // PRMODECONT leave the queue alone.
        gGs.count = 0;
        break;
    case kGsRgbaq:
        gGs.rgbaq = value;
        // The upper half of RGBAQ is q as a float, the lower half the colour.
        gGs.q = std::bit_cast<float>(static_cast<u32>(value >> 32));
        break;
    case kGsSt:
        gGs.st = value;
        break;
    case kGsUv:
        gGs.uv = value;
        break;
    case kGsXyzf2:
        writeVertex(value, true, 1);
        break;
    case kGsXyz2:
        writeVertex(value, false, 1);
        break;
    case kGsXyzf3:
        writeVertex(value, true, 0);
        break;
    case kGsXyz3:
        writeVertex(value, false, 0);
        break;
    case kGsTex0_1:
    case kGsTex0_2:
        // The registers of a pair have consecutive numbers, so the difference is the context, 0 or
        // 1; the pairs below work the same way.
        gGs.tex0[reg - kGsTex0_1] = value;
        break;
    case kGsClamp_1:
    case kGsClamp_2:
        gGs.clamp[reg - kGsClamp_1] = value;
        break;
    case kGsTex1_1:
    case kGsTex1_2:
        gGs.tex1[reg - kGsTex1_1] = value;
        break;
    case kGsTex2_1:
    case kGsTex2_2: {
        u64 &tex0 = gGs.tex0[reg - kGsTex2_1];
        // clutLoad, in bits 61 to 63, lies outside the mask and stays as TEX0 had it, like the
        // base and the size.
        tex0 = (value & kTex2Fields) | (tex0 & ~kTex2Fields);
        break;
    }
    case kGsXyoffset_1:
    case kGsXyoffset_2:
        gGs.xyoffset[reg - kGsXyoffset_1] = value;
        break;
    case kGsPrmodecont:
        gGs.prmodecont = value;
        updatePrim();
        break;
    case kGsPrmode:
        gGs.prmode = value;
        updatePrim();
        break;
    case kGsTexa:
        gGs.texa = value;
        break;
    case kGsScissor_1:
    case kGsScissor_2:
        gGs.scissor[reg - kGsScissor_1] = value;
        break;
    case kGsAlpha_1:
    case kGsAlpha_2:
        gGs.alpha[reg - kGsAlpha_1] = value;
        break;
    case kGsTest_1:
    case kGsTest_2:
        gGs.test[reg - kGsTest_1] = value;
        break;
    case kGsFba_1:
    case kGsFba_2:
        gGs.fba[reg - kGsFba_1] = value & 1;
        break;
    case kGsFrame_1:
    case kGsFrame_2:
        gGs.frame[reg - kGsFrame_1] = value;
        break;
    case kGsZbuf_1:
    case kGsZbuf_2:
        gGs.zbuf[reg - kGsZbuf_1] = value;
        break;
    case kGsBitbltbuf:
        gGs.bitbltbuf = value;
        break;
    case kGsTrxpos:
        gGs.trxpos = value;
        break;
    case kGsTrxreg:
        gGs.trxreg = value;
        break;
    case kGsTrxdir:
        gGs.trxdir = value;
        startTransfer();
        break;
    case kGsMarker:
        if (GsGpu_Enabled())
            GsGpu_Native(static_cast<u32>(value));
        break;
    // Registers without a case, such as TEXFLUSH and FINISH, change nothing but the count of
    // writes.
    default:
        break;
    }
}

void Gs_RegWrite(u32 reg, u64 value)
{
    if (Gs_OnRenderThread())
        return reg_write(reg, value);
    // The caller's thread must not change gGs while the render thread draws from it.
    if (Gs_RenderThreaded())
        return Gs_RenderRegWrite(reg, value);
    // Comes before the write, while gGs still holds the old state.
    GsGpu_InterpPreempt();
    reg_write(reg, value);
}
