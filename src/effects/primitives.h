// Triangles and sprites of effects, each a packet of its own in the ordering table.
//
// Points go through the current matrix (sys/math/projection.h): load the view's worldToScreen first. Colours run to
// 255, with 128 for a texture as it is. `inFront`: nothing hides it. Layers say how it meets the picture: 0 blends, 1
// adds, 2 takes away, 3 brightens what is there.
//
// Where a texture is wanted, nothing is drawn with a `tex0` of 0: there was no room for it, and TEX0 would name the
// frame buffer.
#pragma once

#include "core/math/types.h"

struct ClipVtx;
struct OtPacket;

struct EftTexRect {
    Real s0, t0, s1, t1;
};
constexpr EftTexRect kEftWholeTexture = {0.0_r, 0.0_r, 1.0_r, 1.0_r};

// Three vertices, cut at the view's edges. They differ in the row that they go to: at their own depth moved by a bias
// or multiplied by a scale, or at a given one. Mirrored, near and far change places.
void EftGfx_DrawPolyAvgZFront(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, i32 bias);
void EftGfx_DrawPolyFixedZ(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, i32 row);
void EftGfx_DrawPolyScaledZ(const ClipVtx triangle[3], i32 layer, i32 inFront, i32 mirrored, u64 tex0, Real scale);

// What a square turns about: where that point has the square's centre, in the unit of its sizes.
struct EftPivot {
    Real x, y;
};

// Squares that face the camera, turned by an angle. Half sizes in units of the world; cut at the view's edges.
void EftPrim_DrawQuadDepth(const Vec4 *center, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0, Real halfWidth,
                           Real halfHeight, const EftTexRect &part, Real angle);
void EftPrim_DrawQuadDepthScaled(const Vec4 *center, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0,
                                 Real halfWidth, Real halfHeight, const EftTexRect &part, Real angle, Real scale,
                                 const EftPivot &pivot = {});

// The same as one sprite, which isn't drawn when it reaches out of the drawing space. Half sizes in sixteenths of a
// unit. With `sinks`, it lies at the far end of its row: whatever is in the same row hides it.
void EftGfx_DrawSprite(const Vec4 *position, const Vec4 *colour, i32 layer, i32 inFront, u64 tex0, Real width,
                       Real height, const EftTexRect &part, Real angle, const EftPivot &pivot = {}, i32 sinks = 0);

// A vertex on the screen.
struct EftScreenVtx {
    IVec4 xyz;
    Vec4 stq;
    Vec4 colour;
};

// Of a polygon of at most kMaxClipVertices. The first form cuts a triangle at the view's edges, and returns how many
// corners it has then.
i32 EftPrim_Clip(EftScreenVtx *out, const ClipVtx triangle[3]);
void EftPrim_Project(EftScreenVtx *out, const ClipVtx *polygon, i32 count);

i32 EftPrim_GetRow(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c);
void EftPrim_DrawTriangle(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c, i32 layer, i32 row,
                          u64 tex0);

// Without a texture. `prim` is made of kEftPlainTriangle.
void EftPrim_DrawPlainTriangle(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c, u64 prim, i32 layer,
                               i32 row);

// Four corners as one strip; not drawn when one of them can't be.
void EftPrim_DrawStrip(const EftScreenVtx corners[4], i32 layer, i32 inFront, i32 row, u64 tex0);

// A rectangle around a projected point, turned about it, in sixteenths of a pixel. `stretch` follows the turn.
struct EftScreenRect {
    i32 halfWidth, halfHeight;
    i32 x, y; // of its centre
    Real angle;
    Vec4 stretch;
};
void EftPrim_DrawRect(const IVec4 &point, const EftScreenRect &rect, const Vec4 &colour, i32 layer, i32 inFront,
                      u64 tex0, const EftTexRect &part);

// Over everything that a view has drawn, without a texture: the whole screen, or columns of it in pixels.
void EftPrim_DrawScreen(const Vec4 &colour, i32 left = 0, i32 width = 512);

// Whether a projected point can't be drawn.
i32 EftPrim_IsOffScreen(const IVec4 &point);

// For kinds that write packets of their own. Layers 2 and 3 are drawn with the second context. Rows run from 0 (far) to
// 4095; others become the nearest of them.
constexpr u64 kEftTriangle = 0x1B, kEftStrip = 0x1C; // PRIM: textured, a colour for each corner
constexpr u64 kEftPlainTriangle = 0x0B;
constexpr u64 kEftBlends = 0x40, kEftContext2 = 0x200;

constexpr bool EftPrim_UsesContext2(i32 layer)
{
    return layer >= 2;
}
u64 EftPrim_GetPrim(u64 kind, i32 layer);
void EftPrim_Append(OtPacket *packet, i32 layer, i32 row);
void EftPrim_RepeatTexture(i32 layer, i32 row); // of what is drawn next in that row

// GIF data of seven quadwords.
u64 *EftPrim_PutTriangle(u64 *out, u64 prim, u64 tex0, const EftScreenVtx &a, const EftScreenVtx &b,
                         const EftScreenVtx &c);
u64 EftPrim_Rgbaq(const Vec4 &colour, Real q);
u64 EftPrim_St(Real s, Real t);
u64 EftPrim_Xyzf(const IVec4 &point); // without fog

// Sizes at a projected point's distance: (size * factor) >> 12 has 4 fraction bits when a size of 16 is a unit.
i32 EftPrim_GetSizeFactor(const IVec4 &point);

// The camera's axes in the world: turns what faces it.
Mtx EftPrim_GetFacing();
