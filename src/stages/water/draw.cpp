/*
 * Draws the water that splashes and trails throw up, and the loose pieces that belong to neither.
 * For each visible piece a square of four corners is built in the world, coloured by its light and
 * textured. Drops and sprays are projected and go through drawSheet, which sorts them by mean
 * depth; rings lie flat and are handed over as two triangles.
 */
#include "effects/maths.h"
#include "effects/water_view.h"
#include "stages/effects/drawing.h"
#include "stages/water/water.h"
#include "sys/gfx/ordering_table.h"
#include "sys/gfx/registers.h"
#include "sys/math/clip.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

static constexpr i32 kLayer = 0;
// Ordered as a strip: the lowest bit of the index picks the side in x, the next one that in y.
// vertexAt derives the texture coordinates from the same bits, so the order can't change in one
// place alone.
static constexpr Vec4 kCorners[4] = {{-1.0_r, -1.0_r, 0.0_r, 1.0_r},
                                     {1.0_r, -1.0_r, 0.0_r, 1.0_r},
                                     {-1.0_r, 1.0_r, 0.0_r, 1.0_r},
                                     {1.0_r, 1.0_r, 0.0_r, 1.0_r}};

// Everything on the water lies before the water, seen from the side on which the camera is.
static i32 getRowBias()
{
    constexpr i32 kNearer = 500;
    // The sign flips with the camera's side of the surface, which moves the pieces to the other
    // side of the water in the ordering table.
    return EftUtil_IsCamUnderWater() ? -kNearer : kNearer;
}

static u64 getTexture(const WaterPiece &piece)
{
    return gEftDust->textures.entries[piece.texture].tex0;
}

static Vec4 getColour(const WaterPiece &piece, Real alpha)
{
    const Real light = Real(i32{piece.light});
    return {light, light, light, alpha};
}

static ClipVtx vertexAt(i32 corner, const Vec4 &position, const Vec4 &colour)
{
    return {position, {Real(corner % 2), Real(corner / 2), 1.0_r, 0.0_r}, colour};
}

static void setTest(i32 row, u64 test)
{
    OtPacket *packet = Ot_Reserve(2);
    if (!packet)
        return;
    u64 *out = packet->payload;
    Gif_PutRegisters(&out, true, {{kGsTest_1, test}});
    EftPrim_Append(packet, kLayer, row);
}

// What dissolves shows only pixels with more alpha than it has faded.
static void drawSheet(const WaterPiece &piece, const EftScreenVtx points[4])
{
    constexpr u64 kMoreAlpha = 0xD;

    // The sum of four depths shifted by 10 is their mean shifted by 8. Four corners at 25600 give
    // 102400 >> 10 = 100, which the bias makes 600 above water.
    const i32 depth = points[0].xyz.z + points[1].xyz.z + points[2].xyz.z + points[3].xyz.z;
    const i32 row = (depth >> 10) + getRowBias();
    // The fade becomes the reference value of the alpha test, which begins at bit 4: at a fade of
    // 32, pixels with an alpha of 32 or less are left out.
    if (piece.dissolves)
        setTest(row, kGfxDrawNear | kMoreAlpha | static_cast<u64>(i32(piece.fade)) << 4);
    EftPrim_DrawStrip(points, kLayer, 0, row, getTexture(piece));
    // Goes into the same row after the strip, so that the stricter test doesn't carry over to what
    // is drawn next.
    if (piece.dissolves)
        setTest(row, kGfxDrawNear);
}

static void drawDrop(const WaterDrop *drop)
{
    constexpr Real kAlpha = 96.0_r;

    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZ(&placing, &placing, EftMath_WrapAngle(drop->angle * kWaterPi / 180.0_r));
    const Mtx facing = EftPrim_GetFacing();
    Mtx_Mul(&placing, &facing, &placing);
    // Set last, so that the rotations don't move the drop from its place.
    Mtx_SetTrans(&placing, &drop->position);

    // A dissolving drop keeps a fixed alpha, since drawSheet already uses its fade as the
    // threshold. For others the fade is the alpha itself.
    const Vec4 colour = getColour(*drop, drop->dissolves ? kAlpha : drop->fade);
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        Vec4 corner = kCorners[i];
        Vec3_Scale(&corner, &corner, drop->size * 0.5_r);
        Mtx_MulVec4(&corner, &placing, &corner);
        corners[i] = vertexAt(i, corner, colour);
    }
    EftScreenVtx points[4];
    EftPrim_Project(points, corners, 4);
    if (std::all_of(points, points + 4, EftStage_IsNearScreen))
        drawSheet(*drop, points);
}

// Stands on its lower edge and turns about its middle.
static void drawSpray(const WaterSpray *spray)
{
    constexpr Vec4 kUp = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
    constexpr Real kAlpha = 64.0_r;

    Vec4 axis = {};
    // A lean of 0 leaves the spray upright, y being negative upwards, and 1 lays it along its
    // direction.
    Vec3_Lerp(&axis, &kUp, &spray->direction, spray->lean);
    Mtx facing;
    EftUtil_MakeFacingMtx(&facing, &axis, &spray->position);

    const Real angle = EftMath_WrapAngle(spray->angle * kWaterPi / 180.0_r);
    const Real halfWidth = spray->size * 0.5_r * spray->width, halfLength = spray->size * spray->length * 0.5_r;
    const Vec4 colour = getColour(*spray, kAlpha);
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        Vec4 corner = {kCorners[i].x * halfWidth, 0.0_r, -kCorners[i].y * halfLength, 1.0_r};
        Vec3_RotateY(&corner, &corner, angle);
        // Comes after the turn, or the spray would swing about its lower edge. With size 10 and
        // length 2, half the length is 10, so unturned corners at -10 and 10 move to 0 and 20.
        corner.z += halfLength;
        Mtx_MulVec4(&corner, &facing, &corner);
        corners[i] = vertexAt(i, corner, colour);
    }
    EftScreenVtx points[4];
    EftPrim_Project(points, corners, 4);
    // One corner off the screen drops the whole spray; it isn't clipped.
    if (std::none_of(points, points + 4, [](const EftScreenVtx &point) { return EftPrim_IsOffScreen(point.xyz); }))
        drawSheet(*spray, points);
}

static void drawRing(const WaterRing *ring)
{
    constexpr Real kHuge = 100000.0_r;

    if (ring->size >= kHuge)
        return;
    const Vec4 colour = getColour(*ring, ring->fade);
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        const Real half = ring->size * 0.5_r;
        // Already in world space and level with the water, so no facing matrix is needed.
        const Vec4 corner = {ring->position.x + kCorners[i].x * half, ring->position.y,
                             ring->position.z + kCorners[i].y * half, 1.0_r};
        corners[i] = vertexAt(i, corner, colour);
    }
    // Corners 0 to 2 and 1 to 3 share an edge and together cover the square.
    for (const ClipVtx *triangle : {corners, corners + 1})
        EftGfx_DrawPolyAvgZFront(triangle, kLayer, 0, 0, getTexture(*ring), getRowBias());
}

// Piece follows from the drawing function, while List doesn't tell what it holds. Pairing a list
// with the wrong function would still compile.
template <class Piece>
static void drawAll(const List &pieces, void (*draw)(const Piece *))
{
    EftPieces_ForEach<Piece>(pieces, [=](const Piece *piece) {
        if (piece->isSeen)
            draw(piece);
    });
}

void EftWater_Draw(BtlTask *, i32)
{
    if (!EftStage_IsSeen())
        return;
    EftStage_DrawInView([] {
        for (const List *groups : {&gEftDust->splashes, &gEftDust->trails}) {
            EftPieces_ForEach<WaterGroup>(*groups, [](const WaterGroup *group) {
                drawAll(group->drops, drawDrop);
                drawAll(group->sprays, drawSpray);
                drawAll(group->rings, drawRing);
            });
        }
        // These belong to no group, so the loop above doesn't reach them.
        const WaterGroup &loose = gEftDust->loose;
        drawAll(loose.rings, drawRing);
        drawAll(loose.sprays, drawSpray);
        drawAll(loose.drops, drawDrop);
    });
}
