/*
 * Watches the software renderer at work, as environment variables ask: it prints primitives, one
 * pixel's fragments and totals for a frame, dumps the depth memory, holds back primitives and
 * saves screenshots. GsProbe_Start reads the settings and has to run before the other calls for
 * them to take effect. The rest are hooks for a primitive, a sprite, a fragment and the end of a
 * frame, and they read the registers in gGs as they stand at that moment.
 */
#include "gs/raster/probes.h"

#include "core/environment.h"
#include "core/files/ppm.h"
#include "gs/backends/picture_file.h"
#include "gs/display.h"
#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/raster/software.h"
#include "gs/registers.h"

#include <bit>
#include <cstdio>
#include <cstdlib>
#include <vector>

GsPixelCounts sPix;
i32 sDumpFrame = -1;

namespace {

constexpr u32 kPictureWidth = 640;
constexpr u32 kPictureRows = 448;

i32 sProbeX = -1;
i32 sProbeY = -1;
i32 sDrawFrom;  // the first frame that is drawn
i32 sStopAfter; // primitives of the first drawn frame; 0 is no limit
i32 sDrawn;
i32 sDepthDumpFrame = -1;
bool sDepthDumped;

// A variable that is not set gives the default, but text without a number gives 0, which for a
// frame setting means frame 0.
i32 number(const char *text, i32 otherwise)
{
    return text ? std::atoi(text) : otherwise;
}

void dumpDepth()
{
    constexpr u32 kDepthBase = 0x1C00;
    // Set before the file is opened, so a failed attempt is not repeated for each further sprite.
    sDepthDumped = true;
    std::FILE *file = std::fopen("zdump.bin", "wb");
    if (!file)
        return;
    for (u32 y = 0; y < kPictureRows; y++) {
        for (u32 x = 0; x < 512; x++) {
            const u32 depth = Gs_VramRead(kDepthBase, 8, kGsCt32, x, y);
            std::fwrite(&depth, sizeof depth, 1, file);
        }
    }
    std::fclose(file);
}

void printTexture(i32 context)
{
    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
    u32 clut[4];
    for (u32 i = 0; i < 4; i++)
        clut[i] = Gs_VramRead(tex.clutBase, 1, tex.clutPsm, i, 0);
    std::fprintf(stderr,
                 "    tex: tbw %u cpsm %x csm %u csa %u tcc %u tfx %u texa %llx | texel(8,8) %08x | "
                 "clut[0..3] %08x %08x %08x %08x\n",
                 tex.width, tex.clutPsm, tex.clutMode, tex.clutOffset, tex.hasAlpha, tex.function,
                 static_cast<unsigned long long>(gGs.texa), texel(context, 8, 8), clut[0], clut[1], clut[2], clut[3]);
}

void printPrimitive(i32 context)
{
    const auto prim = std::bit_cast<GsPrim>(gGs.prim);
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
    const auto offset = std::bit_cast<GsXyoffset>(gGs.xyoffset[context]);
    const auto scissor = std::bit_cast<GsScissor>(gGs.scissor[context]);
    const GsVertex &first = gGs.vtx[0];
    // Needs at least one vertex in the queue; with a count of 0 the index would lie before the
    // array.
    const GsVertex &last = gGs.vtx[gGs.count - 1];
    // Texture coordinates and offsets are held in sixteenths, and the whole-number division drops
    // the fraction: a u of 24 prints as 1.
    std::fprintf(
        stderr,
        "  prim %d ctx %d fbp %03x abe %d tme %d fst %d | (%.1f,%.1f)-(%.1f,%.1f) z %08x uv (%d,%d)-(%d,%d) "
        "st (%.3f,%.3f) q %.3f rgba %02x%02x%02x%02x | tbp %04x psm %02x tw %d th %d cbp %04x | "
        "xyoff %d,%d scis %d..%d,%d..%d alpha %llx test %llx frame %llx zbuf %llx\n",
        prim.type, context, frame.page, prim.blend, prim.textured, prim.uv, first.x, first.y, last.x, last.y, last.z,
        first.u / 16, first.v / 16, last.u / 16, last.v / 16, last.s, last.t, last.q, last.rgba & 0xFF,
        last.rgba >> 8 & 0xFF, last.rgba >> 16 & 0xFF, last.rgba >> 24, tex.base, tex.psm, 1 << tex.log2Width,
        1 << tex.log2Height, tex.clutBase, offset.x / 16, offset.y / 16, scissor.x0, scissor.x1, scissor.y0, scissor.y1,
        static_cast<unsigned long long>(gGs.alpha[context]), static_cast<unsigned long long>(gGs.test[context]),
        static_cast<unsigned long long>(gGs.frame[context]), static_cast<unsigned long long>(gGs.zbuf[context]));
    if (prim.textured)
        printTexture(context);
}

// The frame buffer on screen, or while none is known the one that was drawn into most.
const GsDrawnFrame *shownFrame()
{
    const GsDrawnFrame *shown = nullptr;
    for (i32 i = 0; i < sTargetCount; i++) {
        const GsDrawnFrame &frame = sTargets[i];
        // With a known main buffer only its page fits. Otherwise the larger pixel count wins, and
        // of two equal ones the earlier stays. With no targets the result is null, which the
        // screenshot checks for.
        if (gGsMainFbp >= 0 ? frame.page == gGsMainFbp : !shown || frame.pixels > shown->pixels)
            shown = &frame;
    }
    return shown;
}

// The FRAME register that describes the frame buffer; the one of the last picture when neither context has it now.
GsFrame layoutOf(const GsDrawnFrame &shown)
{
    static u64 layout;
    // Context 0 comes last and so wins when both describe this page. The static variable keeps the
    // register for later pictures, when both contexts may have moved on to other buffers.
    for (const u64 reg : {gGs.frame[1], gGs.frame[0]})
        if (static_cast<i32>(std::bit_cast<GsFrame>(reg).page) == shown.page)
            layout = reg;
    return std::bit_cast<GsFrame>(layout);
}

u32 shownColour(const GsFrame &frame, u32 x, u32 y)
{
    const u32 width = frame.width ? frame.width : kPictureWidth / 64;
    // The width counts units of 64 pixels. A buffer of 8 units is 512 wide, so columns 512 to 639
    // of the picture stay 0 instead of reading memory beyond the row.
    if (x >= width * 64)
        return 0;
    const u32 colour = Gs_VramRead(frame.page * kGsBlocksPerPage, width, frame.psm, x, y);
    if (Gs_PsmBits(frame.psm) != 16)
        return colour;
    // Spreads three fields of 5 bits over three bytes, with the low 3 bits of each left at 0:
    // 0x7FFF becomes 0xF8F8F8, so full white ends at 248.
    return (colour & 31) << 3 | (colour >> 5 & 31) << 11 | (colour >> 10 & 31) << 19;
}

} // namespace

void GsProbe_Start()
{
    sDrawFrom = number(Port_GetEnv("KLW_GS_FROM"), 0);
    sDumpFrame = number(Port_GetEnv("KLW_GS_DUMP"), -1);
    sStopAfter = number(Port_GetEnv("KLW_GS_STOP"), 0);
    sDepthDumpFrame = number(Port_GetEnv("KLW_GS_ZDUMP"), -1);
    if (const char *const probe = Port_GetEnv("KLW_GS_PROBE"))
        std::sscanf(probe, "%d,%d", &sProbeX, &sProbeY);
}

// Tells whether the primitive is to be drawn; it is printed either way. With KLW_GS_FROM at 120
// and KLW_GS_STOP at 50, frames before 120 give false, frame 120 gives true for its first 50
// primitives, and from 121 on all are drawn again.
bool GsProbe_Primitive(i32 context)
{
    if (GsProbe_Dumps())
        printPrimitive(context);
    const u32 frame = gGsFrame;
    const u32 from = static_cast<u32>(sDrawFrom);
    if (frame != from || sStopAfter < 1)
        return frame >= from;
    return sDrawn++ < sStopAfter;
}

void GsProbe_Sprite(i32 context)
{
    constexpr u32 kDepthHazeClut = 0x3E64;
    // The depth is dumped once, at the first sprite of the chosen frame that uses this colour
    // table, so the file shows the depth as it was at that point. The default of -1 becomes the
    // largest u32, which no ordinary frame number reaches.
    if (!sDepthDumped && gGsFrame == static_cast<u32>(sDepthDumpFrame) &&
        std::bit_cast<GsTex0>(gGs.tex0[context]).clutBase == kDepthHazeClut)
        dumpDepth();
}

void GsProbe_Fragment(i32 context, i32 x, i32 y, u32 z, u32 rgba)
{
    // Leaves early for all pixels but one, before any register is decoded. Without KLW_GS_PROBE
    // the position stays at -1,-1.
    if (x != sProbeX || y != sProbeY || !GsProbe_Dumps())
        return;
    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const auto zbuf = std::bit_cast<GsZbuf>(gGs.zbuf[context]);
    // The ZBUF register holds only the low four bits of a depth format; 0x30 completes it, so a
    // field of 1 is read as format 0x31.
    const u32 depth = Gs_VramRead(zbuf.page * kGsBlocksPerPage, frame.width, zbuf.psm | 0x30, static_cast<u32>(x),
                                  static_cast<u32>(y));
    std::fprintf(
        stderr,
        "  probe: prim %llx z %08x src %08x | tex %04x psm %02x %ux%u tcc %u tfx %u cbp %04x | "
        "alpha %llx test %llx frame %llx zbuf %llx clamp %llx | depth there %08x\n",
        static_cast<unsigned long long>(gGs.prim), z, rgba, tex.base, tex.psm, 1u << tex.log2Width,
        1u << tex.log2Height, tex.hasAlpha, tex.function, tex.clutBase,
        static_cast<unsigned long long>(gGs.alpha[context]), static_cast<unsigned long long>(gGs.test[context]),
        static_cast<unsigned long long>(gGs.frame[context]), static_cast<unsigned long long>(gGs.zbuf[context]),
        static_cast<unsigned long long>(gGs.clamp[context]), depth);
}

void GsProbe_FrameEnd()
{
    if (GsProbe_Dumps()) {
        constexpr u32 pt[5][2] = {{360, 330}, {362, 331}, {100, 100}, {400, 250}, {364, 300}};
        for (const auto &[x, y] : pt)
            std::fprintf(stderr, "  end of frame at (%d,%d): frame %08x, depth memory %08x\n", x, y,
                         Gs_VramRead(0, 8, kGsCt32, x, y), Gs_VramRead(0x1C00, 8, kGsZ32, x, y));
        std::fprintf(stderr, "  pixels: %u outside scissor, %u failed alpha test, %u failed depth test, %u written\n",
                     sPix.outsideScissor, sPix.failedAlpha, sPix.failedDepth, sPix.written);
    }
    // Cleared after every frame, printed or not, so that the totals belong to a single frame.
    sPix = {};
}

void GsProbe_Screenshot()
{
    const u32 number = gGsFrame;
    if (!PictureFile_ShotDue(number) || !PictureFile_InRange(number))
        return;
    const GsDrawnFrame *const shown = shownFrame();
    if (!shown)
        return;

    const GsFrame frame = layoutOf(*shown);
    std::vector<u32> picture;
    picture.reserve(kPictureWidth * kPictureRows);
    for (u32 y = 0; y < kPictureRows; y++)
        for (u32 x = 0; x < kPictureWidth; x++)
            picture.push_back(shownColour(frame, x, y));

    char name[64];
    std::snprintf(name, sizeof name, "port/build/shots/frame_%05u", number);
    // The pixels are stored row by row and handed over as bytes, with red in the lowest byte of
    // each u32. Frame 42 is named frame_00042.
    Ppm_Write(name, kPictureWidth, kPictureRows, reinterpret_cast<const u8 *>(picture.data()));
}
