/*
 * Clips, projects and sorts the polygons of effects, then writes them as GIF packets. World
 * triangles go through drawPolygon, which cuts them with EftPrim_Clip and passes the pieces of the
 * result to EftPrim_DrawTriangle. Sprites go from EftGfx_DrawSprite through EftPrim_DrawRect to
 * EftPrim_DrawStrip, which drops a strip instead of cutting it. Both paths end in EftPrim_Append,
 * where row and layer choose the place in gOtZ. They read the current matrix and gBtlCamView, so
 * both must belong to the view being drawn. When no packet can be reserved, the shape is left out.
 */
#include "effects/primitives.h"

#include "cameras/view.h"
#include "effects/clip.h"
#include "gs/placement/aspect.h"
#include "gs/snapshots.h"
#include "sys/gfx/ordering_table.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/math/clip.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

// A row spans 256 steps of depth, so the table tells depths up to 1048575 apart; nearer ones share
// the last row.
static constexpr i32 kRows = 4096, kRowDepth = 256;
static constexpr i32 kNearest = 0xFFFFFF; // the depth buffer has 24 bits

void EftPrim_Append(OtPacket *packet, i32 layer, i32 row)
{
    // Mirroring and bias can leave the range: row 0 mirrored is 4096 and goes to 4095. Without the
    // clamp the packet would be linked outside the table.
    Ot_Append(gOtZ + std::clamp(row, 0, kRows - 1), std::max(layer, 0) % kOtLayers, packet);
}

void EftPrim_RepeatTexture(i32 layer, i32 row)
{
    OtPacket *packet = Ot_Reserve(3);
    if (!packet)
        return;
    u64 *out = packet->payload;
    // Zero stands for repeating in both directions. Both contexts are set because the layer of
    // what follows decides which one it uses.
    Gif_PutRegisters(&out, true, {{kGsClamp_1, 0}, {kGsClamp_2, 0}});
    EftPrim_Append(packet, layer, row);
}

u64 EftPrim_Rgbaq(const Vec4 &colour, Real q)
{
    // Keeps the low eight bits without saturating: 256 would become 0, so colours have to stay
    // within 0 and 255.
    const auto byte = [](Real value) { return static_cast<u64>(static_cast<i32>(value)) & 0xFF; };
    return byte(colour.x) | byte(colour.y) << 8 | byte(colour.z) << 16 | byte(colour.w) << 24 | u64{q.bits()} << 32;
}

u64 EftPrim_St(Real s, Real t)
{
    return s.bits() | u64{t.bits()} << 32;
}

u64 EftPrim_Xyzf(const IVec4 &point)
{
    constexpr u64 kNoFog = 0xFF;
    const u64 z = static_cast<u32>(point.z) & 0xFFFFFF;
    return (static_cast<u32>(point.x) & 0xFFFF) | (static_cast<u64>(point.y) & 0xFFFF) << 16 | z << 32 | kNoFog << 56;
}

void EftPrim_DrawScreen(const Vec4 &colour, i32 left, i32 width)
{
    constexpr u64 kNearest = 0xFFFFFFFFull << 32;
    constexpr i32 kAdds = 1;

    OtPacket *packet = Ot_Reserve(3);
    if (!packet)
        return;
    const auto corner = [](i32 x, i32 y) {
        return kNearest | Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16));
    };
    u64 *out = packet->payload;
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyz2, kGsXyz2});
    *out++ = kGfxPlainSprite;
    *out++ = EftPrim_Rgbaq(colour, 1.0_r);
    *out++ = corner(left, 0);
    *out++ = corner(left + width, kScreenHeight);
    Ot_Append(gOtLast, kAdds, packet);
}

i32 EftPrim_IsOffScreen(const IVec4 &point)
{
    // GS coordinates have 16 bits; a value beyond them would wrap to the other side. The limits
    // leave one step free at the low end and a pixel at the high end.
    const auto isOff = [](i32 value) { return value < 1 || value > 65519; };
    return point.z <= 0 || isOff(point.x) || isOff(point.y);
}

i32 EftPrim_GetSizeFactor(const IVec4 &point)
{
    // 4096 is the scale at the view's own distance. With w equal to that, a size of 16 stays 16;
    // with w twice as great the factor is 2048 and the size becomes 8.
    return static_cast<i32>(gBtlCamView->distance * 4096.0_r / Real(point.w));
}

Mtx EftPrim_GetFacing()
{
    Mtx facing = gBtlCamView->view;
    // Without translation the view is a pure rotation, whose transpose is its inverse. This holds
    // only while the view has no scale.
    Mtx_ClearTrans(&facing);
    Mtx_Transpose(&facing, &facing);
    return facing;
}

u64 EftPrim_GetPrim(u64 kind, i32 layer)
{
    // A strip on layer 2 gives 0x1C | 0x40 | 0x200 = 0x25C. The context bit has to agree with the
    // TEX0 register written beside it.
    return kind | kEftBlends | (EftPrim_UsesContext2(layer) ? kEftContext2 : 0);
}

i32 EftPrim_GetRow(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c)
{
    return (a.xyz.z + b.xyz.z + c.xyz.z) / 3 / kRowDepth;
}

u64 *EftPrim_PutTriangle(u64 *out, u64 prim, u64 tex0, const EftScreenVtx &a, const EftScreenVtx &b,
                         const EftScreenVtx &c)
{
    if (!tex0)
        return out;
    const GsRegister texture = prim & kEftContext2 ? kGsTex0_2 : kGsTex0_1;
    // Registers lie two to a quadword, so the NOP fills up the last one. The values below must
    // follow in this order.
    Gif_PutListTag(
        &out, true, 1,
        {kGsPrim, texture, kGsRgbaq, kGsSt, kGsXyzf2, kGsRgbaq, kGsSt, kGsXyzf2, kGsRgbaq, kGsSt, kGsXyzf2, kGsNop});
    *out++ = prim;
    *out++ = tex0;
    for (const EftScreenVtx *vertex : {&a, &b, &c}) {
        *out++ = EftPrim_Rgbaq(vertex->colour, vertex->stq.z);
        *out++ = EftPrim_St(vertex->stq.x, vertex->stq.y);
        *out++ = EftPrim_Xyzf(vertex->xyz);
    }
    *out++ = 0;
    return out;
}

void EftPrim_DrawTriangle(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c, i32 layer, i32 row,
                          u64 tex0)
{
    constexpr Real kSeen = 0.01_r;

    // One visible corner is enough to draw, as its colour spreads over the triangle. `tex0` is
    // tested before reserving, since EftPrim_PutTriangle would leave the packet empty.
    if (!tex0 || (a.colour.w <= kSeen && b.colour.w <= kSeen && c.colour.w <= kSeen))
        return;
    OtPacket *packet = Ot_Reserve(7);
    if (!packet)
        return;
    const u64 isBoundary = Port_BoundaryDrawing() != 0;
    EftPrim_PutTriangle(packet->payload, EftPrim_GetPrim(kEftTriangle, layer) | isBoundary << 32, tex0, a, b, c);
    EftPrim_Append(packet, layer, row);
}

void EftPrim_DrawPlainTriangle(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c, u64 prim, i32 layer,
                               i32 row)
{
    OtPacket *packet = Ot_Reserve(5);
    if (!packet)
        return;
    u64 *out = packet->payload;
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyzf2, kGsRgbaq, kGsXyzf2, kGsRgbaq, kGsXyzf2, kGsNop});
    *out++ = prim;
    for (const EftScreenVtx *vertex : {&a, &b, &c}) {
        *out++ = EftPrim_Rgbaq(vertex->colour, 1.0_r);
        *out++ = EftPrim_Xyzf(vertex->xyz);
    }
    *out = 0;
    EftPrim_Append(packet, layer, row);
}

// Cuts a copy, one plane after another, and feeds the corners left by one into the next. Once none
// are left the loop ends, and the count of 0 makes drawPolygon draw nothing.
i32 EftPrim_Clip(EftScreenVtx *out, const ClipVtx triangle[3])
{
    ClipVtx polygon[kMaxClipVertices];
    std::copy_n(triangle, 3, polygon);
    i32 count = 3;
    for (i32 i = 0; i < kEftClipPlanes && count > 0; i++)
        count = ClipPoly_ClipPlane(polygon, &EftGfx_GetClipPlanes()[i], count);
    EftPrim_Project(out, polygon, count);
    return count;
}

void EftPrim_Project(EftScreenVtx *out, const ClipVtx *polygon, i32 count)
{
    IVec4 xyz[kMaxClipVertices];
    Vec4 stq[kMaxClipVertices]{};
    ClipPoly_ProjectCur(xyz, stq, polygon, count);
    for (i32 i = 0; i < count; i++) {
        // Otherwise a depth of 0x1000000 would be masked to 0 in EftPrim_Xyzf and land at the far
        // end.
        xyz[i].z = std::min(xyz[i].z, kNearest);
        out[i] = {xyz[i], stq[i], polygon[i].color};
    }
}

// `getRow` makes the row from the triangle's own one.
template <class GetRow>
static void drawPolygon(const ClipVtx triangle[3], i32 layer, i32 inFront, u64 tex0, GetRow getRow)
{
    EftScreenVtx vertices[kMaxClipVertices];
    const i32 count = EftPrim_Clip(vertices, triangle);
    // A fan around the first corner: five corners give 0-1-2, 0-2-3 and 0-3-4, fewer than three
    // give nothing.
    for (i32 i = 1; i + 1 < count; i++) {
        EftScreenVtx a = vertices[0], b = vertices[i], c = vertices[i + 1];
        // Comes before `inFront` replaces the depths, or the triangles would lose their order. The
        // vertices are copies because the next triangle needs the true depths again.
        const i32 row = getRow(EftPrim_GetRow(a, b, c));
        if (inFront)
            a.xyz.z = b.xyz.z = c.xyz.z = kNearest;
        EftPrim_DrawTriangle(a, b, c, layer, row, tex0);
    }
}

// Row 100 becomes 3996. Callers do this first, so a bias or scale acts on the mirrored row.
static i32 mirror(i32 row, i32 mirrored)
{
    return mirrored ? kRows - row : row;
}

void EftGfx_DrawPolyAvgZFront(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, i32 bias)
{
    drawPolygon(triangle, layer, inFront, tex0, [=](i32 row) { return mirror(row, mirrored) + bias; });
}

void EftGfx_DrawPolyFixedZ(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, i32 row)
{
    drawPolygon(triangle, layer, inFront, tex0, [=](i32) { return mirror(row, mirrored); });
}

void EftGfx_DrawPolyScaledZ(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, Real scale)
{
    drawPolygon(triangle, layer, inFront, tex0,
                [=](i32 row) { return static_cast<i32>(Real(mirror(row, mirrored)) * scale); });
}

void EftPrim_DrawQuadDepth(const Vec4 *center, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0, Real halfWidth,
                           Real halfHeight, const EftTexRect &part, Real angle)
{
    EftPrim_DrawQuadDepthScaled(center, colour, layer, inFront, tex0, halfWidth, halfHeight, part, angle, 1.0_r);
}

void EftPrim_DrawQuadDepthScaled(const Vec4 *center, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0,
                                 Real halfWidth, Real halfHeight, const EftTexRect &part, Real angle, Real scale,
                                 const EftPivot &pivot)
{
    const Vec4 place = {center->x, center->y, center->z, 1.0_r};
    IVec4 projected;
    Vu0Cur_ProjectPoint(&projected, &place);
    // Only the centre is tested: if it is behind the camera the whole square goes, otherwise the
    // clipper deals with the corners.
    if (projected.z < 0)
        return;
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZ(&placing, &placing, angle);
    const Mtx facing = EftPrim_GetFacing();
    // The turn in the square's own plane comes first, then the camera's axes. The other way round
    // it would swing out of the screen's plane.
    Mtx_Mul(&placing, &facing, &placing);
    Mtx_SetTrans(&placing, &place);

    const auto vertex = [&](Real x, Real y, Real s, Real t) {
        const Vec4 corner = {pivot.x + x, pivot.y + y, 0.0_r, 1.0_r};
        ClipVtx out = {{}, {s, t, 1.0_r, 0.0_r}, *colour};
        Mtx_MulVec4(&out.position, &placing, &corner);
        return out;
    };
    const ClipVtx corners[4] = {
        vertex(-halfWidth, -halfHeight, part.s0, part.t0), vertex(halfWidth, -halfHeight, part.s1, part.t0),
        vertex(-halfWidth, halfHeight, part.s0, part.t1), vertex(halfWidth, halfHeight, part.s1, part.t1)};
    // Both halves get the centre's row, so they can't be sorted apart along the diagonal.
    const i32 row = static_cast<i32>(Real(projected.z / kRowDepth) * scale);
    EftGfx_DrawPolyFixedZ(corners, layer, inFront, 0, tex0, row);
    EftGfx_DrawPolyFixedZ(corners + 1, layer, inFront, 0, tex0, row);
}

void EftPrim_DrawStrip(const EftScreenVtx corners[4], i32 layer, i32 inFront, i32 row, u64 tex0)
{
    const auto isOffScreen = [](const EftScreenVtx &corner) { return EftPrim_IsOffScreen(corner.xyz); };
    if (!tex0 || std::any_of(corners, corners + 4, isOffScreen))
        return;
    OtPacket *packet = Ot_Reserve(8);
    if (!packet)
        return;
    u64 *out = packet->payload;
    Gif_PutListTag(&out, true, 1,
                   {kGsPrim, EftPrim_UsesContext2(layer) ? kGsTex0_2 : kGsTex0_1, kGsRgbaq, kGsSt, kGsXyzf2, kGsRgbaq,
                    kGsSt, kGsXyzf2, kGsRgbaq, kGsSt, kGsXyzf2, kGsRgbaq, kGsSt, kGsXyzf2});
    *out++ = EftPrim_GetPrim(kEftStrip, layer);
    *out++ = tex0;
    for (i32 i = 0; i < 4; i++) {
        const IVec4 &point = corners[i].xyz;
        *out++ = EftPrim_Rgbaq(corners[i].colour, corners[i].stq.z);
        *out++ = EftPrim_St(corners[i].stq.x, corners[i].stq.y);
        *out++ = EftPrim_Xyzf({point.x, point.y, inFront ? kNearest : point.z, 0});
    }
    EftPrim_Append(packet, layer, row);
}

void EftPrim_DrawRect(const IVec4 &point, const EftScreenRect &rect, const Vec4 &colour, i32 layer, i32 inFront,
                      u64 tex0, const EftTexRect &part)
{
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateZ(&turn, &turn, rect.angle);
    const auto corner = [&](i32 x, i32 y, Real s, Real t) -> EftScreenVtx {
        const Vec4 offset = {Real(rect.x + x), Real(rect.y + y), 0.0_r, 0.0_r};
        Vec4 turned;
        Mtx_MulVec4(&turned, &turn, &offset);
        // The stretch corrects the screen's axes, so it must follow the turn; before it, the shape
        // would change as the angle does.
        Vec4_Mul(&turned, &turned, &rect.stretch);
        return {{point.x + static_cast<i32>(turned.x), point.y + static_cast<i32>(turned.y), point.z, 0},
                {s, t, 1.0_r, 0.0_r},
                colour};
    };
    const i32 width = rect.halfWidth, height = rect.halfHeight;
    const EftScreenVtx corners[4] = {corner(-width, -height, part.s0, part.t0),
                                     corner(-width, height, part.s0, part.t1), corner(width, -height, part.s1, part.t0),
                                     corner(width, height, part.s1, part.t1)};
    EftPrim_DrawStrip(corners, layer, inFront, point.z / kRowDepth, tex0);
}

void EftGfx_DrawSprite(const Vec4 *position, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0, Real width,
                       Real height, const EftTexRect &part, Real angle, const EftPivot &pivot, i32 sinks)
{
    constexpr i32 kSmallest = 2;
    constexpr Real kPixelAspect = Real::fromBits(0x3F955555); // 7 / 6: pixels are wider than high

    const Vec4 place = {position->x, position->y, position->z, 1.0_r};
    IVec4 center;
    Vu0Cur_ProjectPoint(&center, &place);
    const i64 factor = EftPrim_GetSizeFactor(center);
    const auto scale = [=](Real size) { return static_cast<i32>(static_cast<i32>(size) * factor / 4096); };
    const i32 halfWidth = scale(width), halfHeight = scale(height);
    // Half sizes are in sixteenths of a pixel by now: 16 at sixteen times the view's distance
    // comes to 1 and is skipped.
    if (halfWidth < kSmallest || halfHeight < kSmallest)
        return;
    // A depth of 1000 becomes 768, the lowest that is still in row 3.
    if (sinks)
        center.z -= center.z % kRowDepth;
    const Vec4 stretch = {1.0_r, Port_WideFactor() * kPixelAspect, 1.0_r, 1.0_r};
    EftPrim_DrawRect(center, {halfWidth, halfHeight, scale(pivot.x), scale(pivot.y), angle, stretch}, *colour, layer,
                     inFront, tex0, part);
}
