/*
 * Turns the vertices queued in gGs into pixels in the emulated local memory. Each draw function
 * walks the pixels of its shape, works out depth and colour, and hands every fragment to one
 * shared test-and-write stage; triangles and sprites pass through texturing first, lines do not.
 * Registers are read from gGs again for each fragment, so nothing has to be set up beforehand, but
 * they must not change while a primitive is drawn. Rejected and written fragments are counted in
 * sPix, written ones also in sTargets.
 */
#include "gs/raster/software.h"

#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"
#include "gs/raster/probes.h"
#include "gs/registers.h"

#include <algorithm>
#include <bit>
#include <cmath>

u32 sMissingTex;

namespace {

// The scissor's 11-bit fields reach 2047, so this limit is tested separately from them.
constexpr i32 kLastPixel = 1023;

// Where a pixel's edges lie: a fragment belongs to a sprite from a sixteenth past the pixel's corner on.
constexpr float kSpriteEdge = 0.9375f;

// Converting an out-of-range double to an integer is undefined, so large values stop at 0x40000000
// either way. NaN fails each comparison and ends as -0x40000000.
i32 truncated(double value)
{
    constexpr double kLimit = 0x40000000;
    return value > -kLimit && value < kLimit ? static_cast<i32>(value) : value > 0 ? 0x40000000 : -0x40000000;
}

i32 channel(u32 rgba, i32 index)
{
    return static_cast<i32>(rgba >> index * 8 & 0xFF);
}

// The clamp keeps an overflowing sum out of the neighbouring channel: 300 at index 1 gives 0xFF00.
u32 packed(i32 value, i32 index)
{
    return static_cast<u32>(std::clamp(value, 0, 255)) << index * 8;
}

// Keeps the top five bits of each colour and the top bit of alpha: 0x80FF8040 becomes 0xFE08.
u32 to16Bits(u32 rgba)
{
    return (rgba >> 3 & 31) | (rgba >> 11 & 31) << 5 | (rgba >> 19 & 31) << 10 | rgba >> 31 << 15;
}

// The lost low bits come back as zero, so 31 becomes 248, not 255, and a set alpha bit becomes
// 0x80.
u32 from16Bits(u32 colour)
{
    return (colour & 31) << 3 | (colour >> 5 & 31) << 11 | (colour >> 10 & 31) << 19 | (colour >> 15 & 1) << 31;
}

bool passes(u32 method, u32 value, u32 reference)
{
    switch (method) {
    case 0:
        return false;
    case 1:
        return true;
    case 2:
        return value < reference;
    case 3:
        return value <= reference;
    case 4:
        return value == reference;
    case 5:
        return value >= reference;
    case 6:
        return value > reference;
    default:
        return value != reference;
    }
}

// A factor of 0x80 counts as one, hence the shift by 7. With a = 0, b = 1, c = 0, d = 1, source
// 200 over destination 100 at alpha 0x40 gives (100 * 64 >> 7) + 100 = 150. Selectors 2 and 3 mean
// zero for a, b and d, and the fixed factor for c. The source's alpha is kept unblended.
u32 blended(const GsAlpha &alpha, u32 source, u32 destination)
{
    const u32 inputs[4] = {source, destination, 0, 0};
    const i32 factors[4] = {channel(source, 3), channel(destination, 3), static_cast<i32>(alpha.fix),
                            static_cast<i32>(alpha.fix)};
    u32 result = source & 0xFF000000;
    for (i32 i = 0; i < 3; i++) {
        const i32 difference = channel(inputs[alpha.a], i) - channel(inputs[alpha.b], i);
        result |= packed((difference * factors[alpha.c] >> 7) + channel(inputs[alpha.d], i), i);
    }
    return result;
}

void writeColour(i32 target, i32 context, i32 x, i32 y, u32 rgba)
{
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const u32 base = frame.page * kGsBlocksPerPage;
    const u32 column = static_cast<u32>(x);
    const u32 row = static_cast<u32>(y);
    const bool is16Bits = Gs_PsmBits(frame.psm) == 16;
    const u32 stored = Gs_VramRead(base, frame.width, frame.psm, column, row);

    if (std::bit_cast<GsPrim>(gGs.prim).blend) {
        u32 destination = is16Bits ? from16Bits(stored) : stored;
        // A 24-bit frame stores no alpha; blending that asks for the destination's gets 0x80,
        // which is one.
        if (frame.psm == kGsCt24)
            destination |= 0x80000000;
        rgba = blended(std::bit_cast<GsAlpha>(gGs.alpha[context]), rgba, destination);
    }

    const u32 colour = is16Bits ? to16Bits(rgba) : rgba;
    // The mask goes through the same conversion as the colour so that its bits line up with the
    // stored pixel.
    const u32 mask = is16Bits ? to16Bits(frame.mask) : frame.mask;
    vram_rw(base, frame.width, frame.psm, column, row, 1, (colour & ~mask) | (stored & mask));
    sPix.written++;
    sTargets[target].pixels++;
}

// Repeating needs a power of two: with size 64, -1 & 63 is 63. In mode 2 `highest` wins if the
// limits are crossed, where std::clamp would be undefined. In mode 3 the limits are bit patterns
// instead: `lowest` picks the bits to keep and `highest` the bits to set, so 70 with 15 and 32
// gives 6 | 32 = 38.
i32 wrapped(u32 mode, i32 position, i32 size, i32 lowest, i32 highest)
{
    switch (mode) {
    case 0:
        return position & (size - 1);
    case 1:
        return std::clamp(position, 0, size - 1);
    case 2:
        return std::min(std::max(position, lowest), highest);
    default:
        return (position & lowest) | highest;
    }
}

// The weights add up to 1, and starting from 0.5 rounds to the nearest value instead of down.
u32 interpolatedColour(const GsVertex *vertices, const double *weights)
{
    u32 rgba = 0;
    for (i32 i = 0; i < 4; i++) {
        double sum = 0.5;
        for (i32 k = 0; k < 3; k++)
            sum += channel(vertices[k].rgba, i) * weights[k];
        rgba |= packed(truncated(sum), i);
    }
    return rgba;
}

// Runs from `from` at `start` to `to` at `end`. Multiplies first: whole texels must come out whole.
double along(double from, double to, double start, double end, double position)
{
    // An empty range yields `from` rather than a division by zero; a line of no length depends on
    // this.
    return start == end ? from : from + (to - from) * (position - start) / (end - start);
}

// A side of a triangle, and what each pixel gets of the corner across from it: 1 in that corner, 0 on the side.
class Edge {
public:
    // Dividing by the signed area makes the ownership test independent of the corners' winding.
    // For (0,0), (4,0), (0,4) the area is 16: the top side has height 0 and width 4 and owns its
    // pixels, the left side has height -4 and owns them, the slanted one has height 4 and does
    // not.
    Edge(const GsVertex &from, const GsVertex &to, double area)
        : x_(from.x), y_(from.y), width_(double{to.x} - from.x), height_(double{to.y} - from.y), area_(area),
          ownsPixels_(height_ / area < 0 || (height_ == 0 && width_ / area > 0))
    {
    }

    // The cross product of the side with the pixel's offset, as a share of the whole area. The
    // three weights of a pixel add up to 1, and a negative one means the pixel lies outside.
    double weight(i32 x, i32 y) const { return (width_ * (y - y_) - height_ * (x - x_)) / area_; }

    // Triangles that share a side share no pixel, or a translucent surface would show where they meet. Like a sprite,
    // a triangle has its left and upper sides and lacks the others.
    bool covers(double weight) const { return weight > 0 || (weight == 0 && ownsPixels_); }

private:
    double x_, y_;
    double width_, height_;
    double area_;
    bool ownsPixels_;
};

} // namespace

void pixel(i32 target, i32 context, i32 x, i32 y, u32 z, u32 rgba)
{
    // Comes before the tests, so the probe also sees fragments that are rejected below.
    GsProbe_Fragment(context, x, y, z, rgba);

    const auto scissor = std::bit_cast<GsScissor>(gGs.scissor[context]);
    // Negative positions always fail here because x0 and y0 are unsigned; the casts to u32 further
    // down rely on that.
    if (x < scissor.x0 || x > scissor.x1 || y < scissor.y0 || y > scissor.y1 || x > kLastPixel || y > kLastPixel) {
        sPix.outsideScissor++;
        return;
    }

    const auto test = std::bit_cast<GsTest>(gGs.test[context]);
    const auto frame = std::bit_cast<GsFrame>(gGs.frame[context]);
    const auto zbuf = std::bit_cast<GsZbuf>(gGs.zbuf[context]);
    bool writesColour = true;
    bool writesDepth = !zbuf.readOnly;
    // Failing the alpha test need not drop the fragment: it may go on to the depth test with one
    // of its two writes switched off.
    if (test.alphaTest && !passes(test.alphaMethod, rgba >> 24, test.alphaReference)) {
        enum { kKeepAll, kFrameOnly, kDepthOnly };
        if (test.alphaFail == kKeepAll) {
            sPix.failedAlpha++;
            return;
        }
        if (test.alphaFail == kDepthOnly)
            writesColour = false;
        else
            writesDepth = false;
    }

    // The register holds only the low four bits of the format; 0x30 makes it a depth format.
    const u32 depthPsm = zbuf.psm | 0x30;
    const u32 depthBase = zbuf.page * kGsBlocksPerPage;
    const u32 depthBits = Gs_PsmBits(depthPsm);
    // Limits z to the largest value the format holds: at 16 bits 70000 becomes 65535. A 32-bit
    // format must skip this, since shifting by 32 is undefined.
    if (depthBits < 32)
        z = std::min(z, (1u << depthBits) - 1);
    enum { kNever, kAlways, kGreaterOrEqual, kGreater };
    if (test.depthTest && test.depthMethod != kAlways) {
        // ZBUF has no width field, so depth is addressed with the frame's width. A larger z is
        // nearer.
        const u32 stored = Gs_VramRead(depthBase, frame.width, depthPsm, static_cast<u32>(x), static_cast<u32>(y));
        if (test.depthMethod == kNever || z < stored || (test.depthMethod == kGreater && z == stored)) {
            sPix.failedDepth++;
            return;
        }
    }

    if (writesColour)
        writeColour(target, context, x, y, rgba);
    if (writesDepth)
        vram_rw(depthBase, frame.width, depthPsm, static_cast<u32>(x), static_cast<u32>(y), 1, z);
}

u32 texel(i32 context, i32 u, i32 v)
{
    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
    const auto clamp = std::bit_cast<GsClamp>(gGs.clamp[context]);
    sMissingTex += gGsPageGen[tex.base / kGsBlocksPerPage] == 0;
    const i32 column = wrapped(clamp.modeU, u, 1 << tex.log2Width, clamp.minU, clamp.maxU);
    const i32 row = wrapped(clamp.modeV, v, 1 << tex.log2Height, clamp.minV, clamp.maxV);
    const u32 value = Gs_VramRead(tex.base, tex.width, tex.psm, static_cast<u32>(column), static_cast<u32>(row));

    // Palette entries are read from local memory for each texel. An 8-bit index selects from rows
    // of 16 entries, a 4-bit one from rows of 8: index 13 lies at column 5 of row 1.
    switch (Gs_PsmBits(tex.psm)) {
    case 8: {
        const u32 entry = Gs_ClutPlace(value);
        return Gs_Expand(Gs_VramRead(tex.clutBase, 1, tex.clutPsm, entry % 16, entry / 16), tex.clutPsm);
    }
    case 4:
        return Gs_Expand(Gs_VramRead(tex.clutBase, 1, tex.clutPsm, value % 8, value / 8), tex.clutPsm);
    default:
        return Gs_Expand(value, tex.psm);
    }
}

u32 shade(i32 context, u32 rgba, float s, float t, float q, i32 u, i32 v)
{
    const auto prim = std::bit_cast<GsPrim>(gGs.prim);
    if (!prim.textured)
        return rgba;

    const auto tex = std::bit_cast<GsTex0>(gGs.tex0[context]);
    if (prim.uv) {
        u /= 16;
        v /= 16;
    } else {
        // A q of zero would divide by zero, so s and t are then taken as they are.
        const float divisor = q != 0 ? q : 1;
        u = truncated(s / divisor * static_cast<float>(1 << tex.log2Width));
        v = truncated(t / divisor * static_cast<float>(1 << tex.log2Height));
    }
    const u32 colour = texel(context, u, v);

    enum { kModulate, kDecal, kHighlight, kHighlight2 };
    const i32 alpha = channel(rgba, 3);
    u32 result = 0;
    for (i32 i = 0; i < 3; i++) {
        // 0x80 counts as one here too: a vertex channel of 128 leaves a texel's 200 unchanged.
        // Both highlight functions add the vertex alpha to this product.
        const i32 product = channel(rgba, i) * channel(colour, i) >> 7;
        if (tex.function == kModulate)
            result |= packed(product, i);
        else if (tex.function == kDecal)
            result |= packed(channel(colour, i), i);
        else
            result |= packed(alpha + product, i);
    }
    if (!tex.hasAlpha)
        return result | packed(alpha, 3);
    if (tex.function == kModulate)
        return result | packed(channel(colour, 3) * alpha >> 7, 3);
    if (tex.function == kHighlight)
        return result | packed(channel(colour, 3) + alpha, 3);
    // Decal and kHighlight2 end here, with the texture's alpha alone.
    return result | packed(channel(colour, 3), 3);
}

void draw_line(i32 target, i32 context)
{
    const GsVertex &from = gGs.vtx[0];
    const GsVertex &to = gGs.vtx[1];
    // One step per pixel along the longer axis leaves no gaps. From (0,0) to (4,2) there are 4
    // steps and 5 pixels, with y at 0, 0, 1, 1, 2.
    const i32 steps = truncated(std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)));
    for (i32 i = 0; i <= steps; i++) {
        const i32 x = truncated(along(from.x, to.x, 0, steps, i));
        const i32 y = truncated(along(from.y, to.y, 0, steps, i));
        pixel(target, context, x, y, to.z, to.rgba);
    }
}

void draw_triangle(i32 target, i32 context)
{
    const GsVertex *const p = gGs.vtx;
    const double area =
        (double{p[1].x} - p[0].x) * (double{p[2].y} - p[0].y) - (double{p[1].y} - p[0].y) * (double{p[2].x} - p[0].x);
    // A triangle without area covers nothing, and Edge divides by the area.
    if (area == 0)
        return;

    // Side i lies across from corner i, so weights[i] belongs to p[i].
    const Edge edges[3] = {{p[1], p[2], area}, {p[2], p[0], area}, {p[0], p[1], area}};
    const auto [left, right] = std::minmax({p[0].x, p[1].x, p[2].x});
    const auto [top, bottom] = std::minmax({p[0].y, p[1].y, p[2].y});
    const bool gouraud = std::bit_cast<GsPrim>(gGs.prim).gouraud;
    // Limits the walk to the screen. A triangle wholly outside still visits the nearest border row
    // or column, where the edges reject it.
    const auto onScreen = [](double position) { return std::clamp(truncated(position), 0, kLastPixel); };
    for (i32 row = onScreen(top); row <= onScreen(bottom); row++) {
        for (i32 column = onScreen(left); column <= onScreen(right); column++) {
            const double weights[3] = {edges[0].weight(column, row), edges[1].weight(column, row),
                                       edges[2].weight(column, row)};
            if (!edges[0].covers(weights[0]) || !edges[1].covers(weights[1]) || !edges[2].covers(weights[2]))
                continue;

            const auto mixed = [&](auto GsVertex::*field) {
                return p[0].*field * weights[0] + p[1].*field * weights[1] + p[2].*field * weights[2];
            };
            const u32 rgba = gouraud ? interpolatedColour(p, weights) : p[2].rgba;
            // s, t and q are mixed separately and divided only in shade, which keeps the texture
            // right in perspective.
            const u32 colour = shade(context, rgba, static_cast<float>(mixed(&GsVertex::s)),
                                     static_cast<float>(mixed(&GsVertex::t)), static_cast<float>(mixed(&GsVertex::q)),
                                     truncated(mixed(&GsVertex::u)), truncated(mixed(&GsVertex::v)));
            // Rounds, so that weights adding up to slightly less than 1 do not turn a depth of
            // 1000 into 999. The clamp keeps the conversion to u32 defined.
            const double depth = std::clamp(mixed(&GsVertex::z) + 0.5, 0.0, 4294967295.0);
            pixel(target, context, column, row, static_cast<u32>(depth), colour);
        }
    }
}

void draw_sprite(i32 target, i32 context)
{
    const GsVertex &first = gGs.vtx[0];
    const GsVertex &second = gGs.vtx[1];
    // The corners are swapped whole, so each texture coordinate stays at its own side.
    const GsVertex &left = first.x <= second.x ? first : second;
    const GsVertex &right = first.x <= second.x ? second : first;
    const float top = std::min(first.y, second.y);
    const float bottom = std::max(first.y, second.y);
    // The end is exclusive: from 10 to 12 the rows are 10 and 11, and a sprite starting at 12
    // continues without overlap.
    for (i32 row = truncated(top + kSpriteEdge); row < truncated(bottom + kSpriteEdge); row++) {
        const auto down = [&](double from, double to) { return along(from, to, first.y, second.y, row); };
        const auto t = static_cast<float>(down(first.t, second.t));
        const i32 v = truncated(down(first.v, second.v));
        for (i32 column = truncated(left.x + kSpriteEdge); column < truncated(right.x + kSpriteEdge); column++) {
            const auto across = [&](double from, double to) { return along(from, to, left.x, right.x, column); };
            const auto s = static_cast<float>(across(left.s, right.s));
            const i32 u = truncated(across(left.u, right.u));
            // Colour, depth and q come from the second vertex for the whole sprite.
            pixel(target, context, column, row, second.z, shade(context, second.rgba, s, t, second.q, u, v));
        }
    }
}
