/*
 * Binds and draws the burst's model, whose parts, vertices and textures are found by offsets from
 * its start. EftBurst_BindModel has to accept the file first, because drawing follows its offsets
 * and indices without checks. Each triangle goes out in the first drawing context with its own
 * texture; in glowing parts it is drawn again in the second with the overlay, whose strength comes
 * from the corner's distance to the middle of the burst. The second context alone writes alpha,
 * over a picture whose alpha was cleared beforehand.
 */
#include "stages/effects/burst/model.h"

#include "stages/effects/burst/work.h"
#include "stages/effects/drawing.h"
#include "sys/dma.h"
#include "sys/files/binder.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/math/clip.h"
#include "sys/math/vector.h"

#include <algorithm>

// The file's fixed-point 1: 2048 stands for a half.
static constexpr Real kFixed = 4096.0_r;
static constexpr i32 kGlowStart = 11;

template <class T>
static T *at(BurstModel *model, u32 offset)
{
    return reinterpret_cast<T *>(reinterpret_cast<u8 *>(model) + offset);
}

bool EftBurst_BindModel(BurstModel *model)
{
    Binder file(model);
    for (const BurstPart &part : file.list<BurstPart>(model->parts, model->partCount)) {
        file.check(part.texture, model->textureCount);
        // The file gives no number of vertices, so the corners are checked against what is left of
        // the file from there.
        const auto vertices = static_cast<i64>(file.rest<BurstVertex>(part.vertices).size());
        for (const BurstTriangle &triangle : file.list<BurstTriangle>(part.triangles, part.triangleCount))
            for (const i16 corner : triangle.corners)
                file.check(corner, vertices);
    }
    for (TexRecord &texture : file.list<TexRecord>(model->textures, model->textureCount))
        Tex_Bind(&file, &texture, 1);
    gEftBurstRes.model = model;
    // Faults are gathered by the binder and told only here. The model is noted even then, so the
    // caller must heed the result.
    return file.isSound();
}

// The second context then leaves its mark in the picture's alpha.
static void clearAlpha()
{
    constexpr u64 kSpriteInContext2 = 0x206;

    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsAlpha_2, kGfxBlend},
                      {kGsTex1_2, kGfxBilinear},
                      {kGsFba_2, 0},
                      {kGsTest_2, kGfxDrawAlways},
                      {kGsClamp_2, kGfxClampBoth},
                      {kGsZbuf_2, kGfxKeepDepth},
                      {kGsFrame_2, Gfx_FrameRegister(kGfxAlphaOnly)},
                      {kGsXyoffset_2, kGfxScreenOffset},
                      {kGsScissor_2, kGfxScreenScissor}});
    // One sprite over the whole screen with zero colour and alpha. Its corners are in sixteenths
    // of a pixel, hence the 16.
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyz2, kGsXyz2});
    *out++ = kSpriteInContext2;
    *out++ = Gif_Rgbaq(0);
    *out++ = Gif_Xyz2(kScreenX, kScreenY);
    *out++ = Gif_Xyz2(kScreenX + 16 * kScreenWidth, kScreenY + 16 * kScreenHeight);
    Dma_EndDirect(out);
}

static void beginModel()
{
    constexpr u64 kNearAndVisible = kGfxDrawNear | 0xD; // with any alpha

    // Context 1 writes colour only, so the plain triangles leave the cleared alpha alone; context
    // 2 below writes both.
    Dma_AddRegisters({{kGsTex1_1, kGfxBilinear},
                      {kGsTest_1, kNearAndVisible},
                      {kGsZbuf_1, kGfxWriteDepth},
                      {kGsAlpha_1, kGfxBlend},
                      {kGsColclamp, 1},
                      {kGsFrame_1, Gfx_FrameRegister(kGfxColourOnly)}});
    Dma_AddRegisters({{kGsTex1_2, kGfxBilinear},
                      {kGsTest_2, kNearAndVisible},
                      {kGsZbuf_2, kGfxWriteDepth},
                      {kGsAlpha_2, kGfxBlend},
                      {kGsColclamp, 1},
                      {kGsFrame_2, Gfx_FrameRegister()}});
}

static void endModel()
{
    Dma_AddRegisters({{kGsTex1_1, 0},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsZbuf_1, kGfxWriteDepth},
                      {kGsColclamp, 1},
                      {kGsFrame_1, Gfx_FrameRegister()}});
}

// The heat can push a channel below 0 or above 255, so each is held in range.
static Vec4 clampColour(Real r, Real g, Real b, Real a)
{
    const auto limit = [](Real value) { return std::clamp(value, 0.0_r, 255.0_r); };
    return {limit(r), limit(g), limit(b), limit(a)};
}

// Colours a corner and returns what the overlay has there.
static Vec4 heat(ClipVtx *corner)
{
    constexpr Vec4 kMiddle = {0.0_r, 0.0_r, -50.0_r, 1.0_r};
    constexpr Real kFull = 255.0_r, kStrongest = 0.6_r, kFrames = 60.0_r, kGrey = 127.0_r;

    // Until then the model keeps its own colours and the overlay has alpha 0.
    if (gEftBurst->frame < kGlowStart)
        return {};
    const Real distance = Vec3_Dist(&corner->position, &kMiddle);
    // 255 in the middle, 0 at the radius and negative beyond. With a radius of 20 and a distance
    // of 5 it is 191.25, which adds that to red and takes 38.25 from green and 153 from blue.
    const Real heat = std::min(kFull - distance / gEftBurst->radius * kFull, kFull);
    if (distance < gEftBurst->radius) {
        const Vec4 &colour = corner->color;
        corner->color = clampColour(colour.x + heat, colour.y - 0.2_r * heat, colour.z - 0.8_r * heat, colour.w);
    }
    // Grows until frame 60 and then stays at 0.6; at frame 30 it is 0.3. Outside the radius the
    // negative heat is clamped to alpha 0.
    const Real strength = std::min(Real(gEftBurst->frame) / kFrames, 1.0_r) * kStrongest;
    return clampColour(kGrey, kGrey, kGrey, strength * heat);
}

// Writes one or two triangles and returns the place after them, or `out` unchanged when nothing is
// drawn.
static u64 *putTriangle(u64 *out, const BurstPart &part, const BurstVertex *vertices, const BurstTriangle &triangle,
                        u64 texture, u64 overlay)
{
    constexpr Real kOverlayRepeats = 8.0_r;
    constexpr u64 kPrim = kEftTriangle | kEftBlends;

    const bool glows = part.flags & BurstPart::kGlows;
    const auto scale = [](i16 value, Real by) { return Real(i32{value}) / kFixed * by; };
    ClipVtx corners[3];
    Vec4 glow[3];
    for (i32 i = 0; i < 3; i++) {
        const BurstVertex &vertex = vertices[triangle.corners[i]];
        const i16 *uv = triangle.texture[i];
        const u8 *colour = triangle.colours[i];
        corners[i] = {{scale(vertex.x, part.scale), scale(vertex.y, part.scale), scale(vertex.z, part.scale), 1.0_r},
                      {scale(uv[0], 1.0_r), scale(uv[1], 1.0_r), 1.0_r, 0.0_r},
                      {Real(i32{colour[0]}), Real(i32{colour[1]}), Real(i32{colour[2]}), Real(i32{colour[3]})}};
        // Must come before the projection, as it changes the corner's colour that the first
        // triangle shows.
        if (glows)
            glow[i] = heat(&corners[i]);
    }
    EftScreenVtx points[3];
    EftPrim_Project(points, corners, 3);
    // One corner near the screen is enough to keep the triangle, since a large one may still cross
    // the picture.
    if (std::none_of(points, points + 3, EftStage_IsNearScreen))
        return out;
    out = EftPrim_PutTriangle(out, kPrim, texture, points[0], points[1], points[2]);
    if (!glows)
        return out;
    // The overlay uses the same projected corners, so it lies exactly on the triangle. Only its
    // texture is packed eight times as tight and its colour is the glow.
    for (i32 i = 0; i < 3; i++) {
        points[i].stq.x *= kOverlayRepeats;
        points[i].stq.y *= kOverlayRepeats;
        points[i].colour = glow[i];
    }
    return EftPrim_PutTriangle(out, kPrim | kEftContext2, overlay, points[0], points[1], points[2]);
}

static void drawPart(BurstModel *model, const BurstPart &part)
{
    const TexRecord *texture = at<TexRecord>(model, model->textures) + part.texture;
    const TexRecord *overlay = gEftBurstRes.textures->records + kImageOverlay;
    // The overlay goes right behind the part's own texture, whose advances say how much room it
    // takes, so both are loaded at once.
    const i32 overlayImage = kBurstImage + static_cast<i32>(texture->imageAdvance);
    const i32 overlayClut = kBurstClut + static_cast<i32>(texture->clutAdvance);
    Tex_Upload(texture, kBurstImage, kBurstClut);
    Tex_Upload(overlay, overlayImage, overlayClut);

    // A clamp of 0 lets textures repeat, which the eightfold overlay needs.
    Dma_AddRegisters({{kGsClamp_1, 0}, {kGsClamp_2, 0}, {kGsAlpha_1, kGfxBlend}, {kGsAlpha_2, kGfxBlend}});
    const auto *triangles = at<BurstTriangle>(model, part.triangles);
    for (i32 i = 0; i < part.triangleCount; i++)
        Dma_EndDirect(putTriangle(Dma_BeginDirect(), part, at<BurstVertex>(model, part.vertices), triangles[i],
                                  texture->tex0 | Tex_Places(kBurstImage, kBurstClut),
                                  overlay->tex0 | Tex_Places(overlayImage, overlayClut)));
}

void EftBurst_DrawModel()
{
    BurstModel *model = gEftBurstRes.model;
    // Has to come before the parts, or old alpha would mix with the marks of the overlay.
    clearAlpha();
    beginModel();
    std::for_each_n(at<BurstPart>(model, model->parts), model->partCount,
                    [=](const BurstPart &part) { drawPart(model, part); });
    endModel();
}
