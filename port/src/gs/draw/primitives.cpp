/*
 * Turns each primitive that the GS kicks into vertices in gsVerts and a record in gsDraws.
 * GsGpu_Draw takes the state from draw_state, then reads coordinates, chooses the sampling, writes
 * the vertices, applies the look and places the result on the wide screen, in that order, since
 * each step works on what the one before left in Draw or in the list. Sprites become two
 * triangles. A record that matches the last one only lengthens it. The glow chain carries state
 * from one sprite to the next through sGlowIsGlare, and the time of the last visible HUD piece is
 * kept for GsDraw_HudShown.
 */
#include "gs/draw/primitives.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/build.h"
#include "gs/draw/look.h"
#include "gs/draw/markers.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/draw/utilities.h"
#include "gs/draw/wide_screen.h"
#include "gs/frame.h"
#include "gs/memory/memory.h"
#include "gs/placement/aspect.h"
#include "gs/registers.h"
#include "gs/texture/cache.h"
#include "peer/tag_room.h"
#include "text/menu_text.h"
#include "ui/mods.h"
#include "ui/overlay.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <cstdlib>

u32 sPortraitFrame = ~0u;
float sWallUs = 1;
float sWallVs = 1;

namespace {

constexpr u32 kFirstTextLine = 256; // of the port's pictures

constexpr i32 kGlareBase = 368;      // the work buffer through which glow and glare pass
constexpr u32 kBlendAddFixed = 0x68; // source * FIX + destination

// The game's marks above the PRIM register.
constexpr u32 kMarkWall = 1;
constexpr u32 kMarkPortrait = 2;
constexpr u32 kMarkRightPortrait = 4;

// Set by the sprite, which becomes two triangles of three corners.
constexpr u32 kMostVertices = 6; // of one primitive, before wide menus cut it

// The game asks on its own thread whether the HUD shows.
std::atomic<bool> sHudSeen;
std::atomic<u32> sHudFrame;
i32 sGlowIsGlare; // the glow chain's last pass was for the glare

// A primitive with what the steps below want to know about it.
struct Draw {
    GsDraw record;
    const GsVertex *in;
    i32 inCount;
    i32 context;
    GsPrim prim;
    GsTex0 tex0;
    bool sprite;
    bool flat; // 2D: a sprite, or addressed in texels
    bool onMain;
    const GsTexCacheEntry *cached; // of the texture, when it comes from the cache
    float scaleU, scaleV;
    double largestDepth;
    double depthStep;    // what a depth of 1 becomes
    float width, height; // of the texture
    float s[3], t[3], q[3];
};

// The first range is 1 to 6; the loading screen, 7, lies between it and the notice and is not HUD.
bool isHudAnchor()
{
    return (gsAnchor >= kAnchorHudLeft && gsAnchor <= kAnchorHudHealthRight) || gsAnchor == kAnchorHudNotice;
}

// Two switches can hide a piece: the one for the whole HUD, and the mods' bits for single groups,
// which count only while such a group is being drawn.
bool isHidden()
{
    const bool hud = sPresentationHudScope || (!gPortMenuMode && isHudAnchor());
    return (hud && PortHud_Hidden()) || (sHudScope && Mods_HudHidden() & sHudScope);
}

// U and V come in sixteenths of a texel: u = 264 on a texture 128 wide is texel 16.5, so s is
// about 0.129 at a scale of 1. S and T are only scaled, and not yet divided by q. A q of 0 becomes
// 1, because later steps divide by it.
void readCoordinates(Draw *d)
{
    for (i32 i = 0; i < d->inCount; i++) {
        const GsVertex &v = d->in[i];
        if (d->prim.uv) {
            d->s[i] = static_cast<float>(v.u) / 16 / d->width * d->scaleU;
            d->t[i] = static_cast<float>(v.v) / 16 / d->height * d->scaleV;
            d->q[i] = 1;
        } else {
            d->s[i] = v.s * d->scaleU;
            d->t[i] = v.t * d->scaleV;
            d->q[i] = v.q == 0 ? 1 : v.q;
        }
    }
}

// The texels that the GS would touch along one axis. A finer picture must not show its neighbours on the sheet.
struct TexelRange {
    float low, high;
};

// Finds the range from the texture step per pixel. For 16 texels over 16 pixels the step is 1: the
// last pixel starts at texel 15, so the range is 0 to 16. Mirrored, the first pixel starts at 16
// and the last at 1, so the range is 1 to 16. The tolerance keeps rounding errors from moving a
// whole number to the texel below.
TexelRange touchedTexels(const Draw &d, const float *coordinates, float size, float GsVertex::*position)
{
    constexpr float kTolerance = 1.0f / 64;
    float cMin = INFINITY, cMax = -INFINITY, pMin = INFINITY, pMax = -INFINITY;
    float atMin = 0, atMax = 0;
    for (i32 i = 0; i < d.inCount; i++) {
        // A sprite has one q for both corners, that of its second vertex.
        const float c = coordinates[i] / d.q[d.sprite ? 1 : i] * size;
        const float p = d.in[i].*position;
        cMin = std::min(cMin, c);
        cMax = std::max(cMax, c);
        if (p < pMin) {
            pMin = p;
            atMin = c;
        }
        if (p > pMax) {
            pMax = p;
            atMax = c;
        }
    }
    // A primitive without extent on this axis gets a step of 0 instead of a division by zero.
    const float slope = pMax > pMin ? (cMax - cMin) / (pMax - pMin) : 0;
    const bool mirrored = atMin > atMax;
    const float low = std::floor(mirrored ? cMin + slope + kTolerance : cMin + kTolerance);
    const float high = std::floor(mirrored ? cMax - kTolerance : cMax - slope + kTolerance);
    // The upper end is exclusive, and the range is at least one texel wide.
    return {low, std::max(low, high) + 1};
}

void snapToRect(Draw *d, float left, float top, float right, float bottom, float width, float height, float grid)
{
    GsDraw &record = d->record;
    // The minus sign selects the texel grid; blurScale then holds the texture width and no longer
    // an output scale.
    record.texelSnap = -gsScale;
    record.uvRect[0] = left / width;
    record.uvRect[1] = top / height;
    record.uvRect[2] = right / width;
    record.uvRect[3] = bottom / height;
    record.blurScale = width;
    record.snapHeight = height;
    record.grid = grid;
}

void snapToTexels(Draw *d)
{
    static const char *const noGrid = Port_GetEnv("KLW_TEX_GRID");
    // The grid is on when the variable is unset or reads as 0; any other number turns it off.
    static const float grid = !noGrid || std::atoi(noGrid) == 0 ? 1 : 0;
    const TexelRange u = touchedTexels(*d, d->s, d->width, &GsVertex::x);
    const TexelRange v = touchedTexels(*d, d->t, d->height, &GsVertex::y);
    snapToRect(d, u.low, v.low, u.high, v.high, d->width, d->height, grid);
}

void samplePortPicture(Draw *d)
{
    static const bool textIsPlain = Port_EnvIsZero("KLX_TEXT_MIPS");
    GsDraw &record = d->record;
    if (d->flat)
        record.sampler &= kSampleBilinear | kSampleClampU | kSampleClampV;
    record.sampler |= kSampleBilinear | kSampleReplacement;
    const bool textLine = d->tex0.clutBase >= kFirstTextLine;
    const bool wantsPlain = gGs.tex1[d->context] & 1;
    // Lines of text stay plain only when the environment says so, while other pictures follow bit
    // 0 of the game's TEX1.
    if (textLine ? textIsPlain : wantsPlain)
        record.sampler &= ~static_cast<u32>(kSampleReplacement);
}

// How 2D art keeps the console's texels at higher resolutions.
void chooseSampling(Draw *d)
{
    static const bool replacementsAreSnapped = !Port_EnvIsZero("KLW_TEX_2D");
    if (d->tex0.psm == kPortPicture && d->prim.textured)
        return samplePortPicture(d);
    if (!d->flat)
        return;
    GsDraw &record = d->record;
    record.sampler &= kSampleBilinear | kSampleClampU | kSampleClampV;
    // A render target used as a texture keeps the reduced sampler bits but is not snapped.
    if (record.texIsTarget)
        return;
    // Any kind but kTexDecoded means that the picture is not the game's own texels.
    const bool replaced = d->cached && d->cached->kind != kTexDecoded;
    if ((sSmooth2d && d->prim.textured) || (replaced && replacementsAreSnapped))
        snapToTexels(d);
    else
        record.texelSnap = gsScale;
}

// Appends one vertex and leaves the check for room to GsGpu_Draw. With a largest depth of 65535, a
// depth of 100 is stored as 102.5 / 65535, but 65534 as 65534.5 / 65535, because the larger offset
// would go past the top. Red is the lowest byte of rgba.
void put(const Draw &d, u32 depth, u32 rgba, float x, float y, float s, float t, float q)
{
    // The middle of a step: the back end gets the GS's whole number back whatever the fraction loses.
    const double middle = gsZMax == 0 ? 0 : d.largestDepth > depth + 2.0 ? 2.5 : 0.5;
    gsVerts[gsVertCount++] = {
        .x = x,
        .y = y,
        .z = static_cast<float>((depth + middle) * d.depthStep),
        .r = static_cast<u8>(rgba),
        .g = static_cast<u8>(rgba >> 8),
        .b = static_cast<u8>(rgba >> 16),
        .a = static_cast<u8>(rgba >> 24),
        .s = s,
        .t = t,
        .q = q,
    };
}

void putVertices(Draw *d)
{
    // Only triangles can be walls. The texture scales are shared by all walls, so the last one
    // drawn sets them.
    if (d->inCount == 3 && d->prim.marks & kMarkWall && !Port_TagBattleRenderActive()) {
        d->record.wall = 1;
        sWallUs = d->scaleU;
        sWallVs = d->scaleV;
    }
    for (i32 i = 0; i < d->inCount; i++) {
        const GsVertex &v = d->in[i];
        // Without Gouraud shading the last vertex gives its colour to the whole primitive.
        put(*d, v.z, d->prim.gouraud ? v.rgba : d->in[d->inCount - 1].rgba, v.x, v.y, d->s[i], d->t[i], d->q[i]);
    }
}

// Corners of a sprite.
struct Corners {
    float x0, y0, x1, y1;
    float s0, t0, s1, t1;
};

// The glyph's place in the font that the player chose, when the sheet was drawn anew.
void takeNewGlyph(Draw *d, Corners *c)
{
    // Font sheets are matched by whole texels, so only sprites addressed by U and V qualify.
    if (!d->prim.uv || !d->cached || d->cached->kind != kTexFontSheet)
        return;
    const float u0 = static_cast<float>(d->in[0].u) / 16, v0 = static_cast<float>(d->in[0].v) / 16;
    const float u1 = static_cast<float>(d->in[1].u) / 16, v1 = static_cast<float>(d->in[1].v) / 16;
    MenuGlyphCell cell;
    // The check for equal V comes first, since the height in texels is a divisor below.
    if (v0 == v1 || !MenuText_MapGlyph(d->tex0.base, d->tex0.clutBase, static_cast<i32>(d->width),
                                       static_cast<i32>(d->height), u0, v0, u1, v1, &cell))
        return;
    const float x = cell.x, y = cell.y, width = cell.width, height = cell.height;
    const float sheetWidth = static_cast<float>(cell.sheetWidth), sheetHeight = static_cast<float>(cell.sheetHeight);
    // Taken before the corners move. A sprite 24 lines high that shows 12 texels has 2 lines to a
    // texel, so an extraAbove of 3 raises its top by 6 lines.
    const float linesPerTexel = (c->y1 - c->y0) / (v1 - v0);
    c->y0 -= cell.extraAbove * linesPerTexel;
    c->y1 += cell.extraBelow * linesPerTexel;
    c->s0 = (x + 0.5f) / sheetWidth;
    c->s1 = (x + width + 0.5f) / sheetWidth;
    c->t0 = (y + 0.5f) / sheetHeight;
    c->t1 = (y + height + 0.5f) / sheetHeight;
    // Replaces the range that chooseSampling set for the old sheet, so this has to run after it.
    snapToRect(d, x, y, x + width, y + height, sheetWidth, sheetHeight, 1);
}

// All but alpha.
u32 scaleColour(u32 rgba, u32 percent)
{
    // 200 at 150 percent would be 300 and stops at 255, so that it can't spill into the next
    // channel.
    const auto scaled = [=](u32 shift) { return std::min((rgba >> shift & 0xFF) * percent / 100, 255u) << shift; };
    return scaled(0) | scaled(8) | scaled(16) | (rgba & 0xFF000000);
}

// The console samples a frame buffer at the corner of a pixel, the back end at its centre.
void shiftHalfPixel(Corners *c)
{
    // Half of what the texture moves per pixel: from 0 to 1 over 512 pixels that is 1/1024. The
    // caller makes sure that neither side of the sprite is zero.
    const float ds = (c->s1 - c->s0) / (c->x1 - c->x0) / 2;
    const float dt = (c->t1 - c->t0) / (c->y1 - c->y0) / 2;
    c->s0 -= ds;
    c->s1 -= ds;
    c->t0 -= dt;
    c->t1 -= dt;
}

// The strength of the glow that a sprite adds to the picture, in percent.
i32 glowStrength(const Draw &d)
{
    // The low byte of ALPHA holds the whole blend formula; the fixed factor lies above it and
    // doesn't matter here.
    const bool adds = d.prim.blend && (gGs.alpha[d.context] & 0xFF) == kBlendAddFixed;
    if (!d.onMain || !adds)
        return 100;
    return sGlowIsGlare ? gsGlarePercent : gsGlowPercent;
}

void putSprite(Draw *d)
{
    const GsVertex &first = d->in[0], &second = d->in[1];
    const float q = d->q[1];
    Corners c{first.x, first.y, second.x, second.y, d->s[0] / q, d->t[0] / q, d->s[1] / q, d->t[1] / q};
    takeNewGlyph(d, &c);
    i32 strength = 100;
    // The half pixel shift divides by width and height, so empty sprites skip it.
    if (d->record.texIsTarget && c.x0 != c.x1 && c.y0 != c.y1) {
        shiftHalfPixel(&c);
        // A pass into the work buffer decides between glow and glare by its alpha, and the answer
        // holds until the next such pass. The sprite that later adds the buffer to the main
        // picture reads it in glowStrength.
        if (gsTargets[d->record.target].base == kGlareBase)
            sGlowIsGlare = second.rgba >> 24 == 0;
        strength = glowStrength(*d);
    }

    // Depth and colour come from the second vertex, as for a flat primitive. The coordinates are
    // already divided by q, so the vertices carry a q of 1.
    put(*d, second.z, scaleColour(second.rgba, static_cast<u32>(strength)), c.x0, c.y0, c.s0, c.t0, 1);
    // A copy of the first corner supplies depth, colour and q for the other five, which differ
    // only in place and texture coordinates.
    const GsDrawVertex corner = gsVerts[gsVertCount - 1];
    const auto add = [&](float x, float y, float s, float t) {
        GsDrawVertex &v = gsVerts[gsVertCount++] = corner;
        v.x = x;
        v.y = y;
        v.s = s;
        v.t = t;
    };
    add(c.x1, c.y0, c.s1, c.t0);
    add(c.x0, c.y1, c.s0, c.t1);
    add(c.x1, c.y0, c.s1, c.t0);
    add(c.x1, c.y1, c.s1, c.t1);
    add(c.x0, c.y1, c.s0, c.t1);
}

// Only flat pieces at the left, right and health places count, and only when their last vertex
// isn't fully transparent, so a HUD that has faded out stops being reported.
void noteHud(const Draw &d)
{
    const bool hud = gsAnchor == kAnchorHudLeft || gsAnchor == kAnchorHudRight || gsAnchor == kAnchorHudHealthLeft ||
                     gsAnchor == kAnchorHudHealthRight;
    if (!hud || !d.flat || d.in[d.inCount - 1].rgba >> 24 == 0)
        return;
    static const bool logs = Port_GetEnv("KLW_HUD_LOG");
    // Logged before the new frame is stored, so the line appears only when the HUD returns after a
    // gap.
    if (logs && !GsDraw_HudShown())
        std::fprintf(stderr, "hud: drawn from frame %u (last at %u)\n", gGsFrame.load(), sHudFrame.load());
    sHudFrame.store(gGsFrame, std::memory_order_relaxed);
    sHudSeen.store(true, std::memory_order_relaxed);
}

// Undoes the output scale for a target that stays at the console's resolution. A positive
// texelSnap is an output scale as well and becomes 1, while a negative one selects the grid and is
// left alone.
void shrinkToGlowTarget(Draw *d, GsDrawVertex *vertices, i32 count)
{
    for (i32 i = 0; i < count; i++) {
        vertices[i].x /= gsScale;
        vertices[i].y /= gsScale;
    }
    if (d->record.texelSnap > 0)
        d->record.texelSnap = 1;
}

// Shifted by one because 0 means no anchor: kAnchorHudLeft, 1, is recorded as 2.
i32 recordAnchor()
{
    const bool kept = sPresentationHudScope || (!gPortMenuMode && isHudAnchor());
    return kept ? gsAnchor + 1 : 0;
}

void append(const GsDraw &record)
{
    if (gsDrawCount) {
        GsDraw &last = gsDraws[gsDrawCount - 1];
        // Adding up the counts is enough because the new vertices directly follow those of the
        // last record.
        if (same_state(last, record)) {
            last.count += record.count;
            return;
        }
    }
    gsDraws[gsDrawCount++] = record;
}

} // namespace

void noteTargetUse(i32 target)
{
    GsTarget &entry = gsTargets[target];
    entry.draws++;
    entry.pageGen = static_cast<i32>(gGsPageGen[entry.base]);
}

i32 GsDraw_HudShown()
{
    // Drawn in frame 100, the HUD still counts as shown in frame 106 and no longer in 107.
    // sHudSeen covers the time before the first piece.
    return sHudSeen && gGsFrame - sHudFrame <= 6;
}

void GsGpu_Draw(i32 primClass, i32 context, const GsVertex *vertices)
{
    if (gGsResim || gsSkipFrame || isHidden())
        return;
    // Checked before anything is written; a primitive that finds no room is dropped whole.
    if (gsVertCount + kMostVertices > kMaxVerts || gsDrawCount >= kMaxDraws)
        return;

    Draw d;
    d.sprite = primClass == kGsSprite;
    const i32 pipelineClass = primClass == kGsLine ? kLines : primClass == kGsPoint ? kPoints : kTriangles;
    // Comes first because the steps below read the record's target and texture and the two scales.
    if (!draw_state(context, pipelineClass, d.sprite, kFromGs, &d.record, &d.scaleU, &d.scaleV))
        return;
    d.in = vertices;
    d.inCount = primClass == kGsTriangle ? 3 : primClass == kGsPoint ? 1 : 2;
    d.context = context;
    d.prim = std::bit_cast<GsPrim>(gGs.prim);
    d.tex0 = std::bit_cast<GsTex0>(gGs.tex0[context]);
    d.flat = d.sprite || d.prim.uv;
    d.onMain = gsTargets[d.record.target].base == gGsMainFbp;
    const GsTexCacheEntry *last = TextureCache_Last();
    // The cache's last entry may belong to an earlier draw, so it counts only when its handle is
    // the one in this record.
    d.cached = d.prim.textured && last && last->handle == d.record.texture ? last : nullptr;
    d.largestDepth = depthMaximum(context);
    d.depthStep = 1 / d.largestDepth;
    // Zero tells put() to add no offset to the depths.
    gsZMax = depthsAreExactFractions() ? 0 : depthMaximum(context);
    d.width = static_cast<float>(1u << d.tex0.log2Width);
    d.height = static_cast<float>(1u << d.tex0.log2Height);

    readCoordinates(&d);
    chooseSampling(&d);
    date_snapshot(d.record.target, d.record.dateMode);
    if (d.prim.uv && !d.record.texIsTarget && d.prim.marks & (kMarkPortrait | kMarkRightPortrait)) {
        // The right mark wins when both are set: 1 for the right portrait, -1 otherwise.
        d.record.portraitEdge = d.prim.marks & kMarkRightPortrait ? 1 : -1;
        sPortraitFrame = gGsFrame;
    }

    d.record.first = gsVertCount;
    GsDrawVertex *out = gsVerts + gsVertCount;
    if (d.sprite)
        putSprite(&d);
    else
        putVertices(&d);
    i32 count = static_cast<i32>(gsVertCount - d.record.first);

    // Looks are for the battle itself: anything with an anchor, and everything in menus, keeps its
    // colours.
    if (gsAnchor == kAnchorNone && !gPortMenuMode)
        applyLook(d.record, context, out, count);
    noteHud(d);
    const bool lettering = d.cached && d.cached->battleText;
    GsPiece piece{&d.record, out, count, d.sprite, d.flat, d.prim.textured != 0, d.tex0.psm == kPortPicture, lettering};
    placeOnWideScreen(&piece);
    count = piece.count;
    // Placement can add or remove vertices. Setting the end of the list anew lets the next
    // primitive follow without a gap, and when nothing is left the space is given back and no
    // record is made.
    gsVertCount = d.record.first + static_cast<u32>(count);
    if (!count)
        return;
    // Has to follow the placement, which works before this scale is taken out.
    if (sInGlowChain && lowres_now(d.record.target))
        shrinkToGlowTarget(&d, out, count);

    // Only now is it certain that something is drawn, so dropped primitives leave the target's
    // count alone.
    noteTargetUse(d.record.target);
    d.record.count = static_cast<u32>(count);
    d.record.anchor = recordAnchor();
    d.record.object = sPresentationObject;
    append(d.record);
}
