/*
 * Turns a shape's part into a quad, moves and colours it, and writes the GS registers that draw
 * it. FlashDraw_PartQuad gives the corners in the part's own space, FlashDraw_TransformQuad
 * applies the placement and the overrides of the clip around it, and FlashDraw_Quad chooses
 * between flat, textured and mask drawing. Textures are uploaded for each quad to one staging
 * area, so an upload has to come right before the drawing that uses it. Corners run top left, top
 * right, bottom left, bottom right, which is the order of a triangle strip.
 */
#include "sys/flash/quad.h"

#include "sys/dma.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr i32 kClutGap = 0x40;
constexpr u64 kTexturedStrip = 0x154, kFlatStrip = 0x44; // blended triangle strips
constexpr u64 kFirstPortrait = 1ull << 33, kSecondPortrait = 1ull << 34;

// Compared by address in FlashDraw_Quad. Null entries match nothing, as quads without textures are
// drawn before the comparison.
const TexRecord *sPortraits[2];

struct FlagPair {
    u32 override, flag;
};
// An override can only switch a quad flag on; one that is already set stays.
constexpr FlagPair kQuadFlags[] = {
    {FlashDrawState::kFlipU, FlashQuad::kFlipU},
    {FlashDrawState::kFlipV, FlashQuad::kFlipV},
    {FlashDrawState::kRepeat, FlashQuad::kRepeat},
    {FlashDrawState::kAdditive, FlashQuad::kAdditive},
    {FlashDrawState::kSubtractive, FlashQuad::kSubtractive},
    {FlashDrawState::kMasked, FlashQuad::kMasked},
    {FlashDrawState::kMaskSource, FlashQuad::kMaskSource},
};

// Only three corners are mapped; closeParallelogram has to follow for the fourth. The scales act
// on a and d alone, so b and c keep their size. With a = 2, c = 0, tx = 5 and scaleX = 0.5 an x of
// 10 becomes 15.
void mapCorners(FlashQuad *quad, const FlashMatrix &m, Real scaleX, Real scaleY)
{
    const Real a = m.a * scaleX, d = m.d * scaleY;
    for (i32 i = 0; i < 3; i++) {
        // A copy, since y needs the x from before the line above it changed the corner.
        const FlashQuad::Corner from = quad->corners[i];
        quad->corners[i].x = m.tx + (a * from.x + m.c * from.y);
        quad->corners[i].y = m.ty + (m.b * from.x + d * from.y);
    }
}

void moveCorners(FlashQuad *quad, Real x, Real y)
{
    for (i32 i = 0; i < 3; i++) {
        quad->corners[i].x += x;
        quad->corners[i].y += y;
    }
}

// Corners (0, 0), (10, 0) and (2, 5) give (12, 5). An affine map keeps parallelograms, so this
// equals mapping the fourth corner itself.
void closeParallelogram(FlashQuad *quad)
{
    FlashQuad::Corner *c = quad->corners;
    c[3] = {c[1].x + c[2].x - c[0].x, c[1].y + c[2].y - c[0].y};
}

// Multiplies first, then adds, then clamps: 200 with multiplier 0.5 and addend 30 gives 130, and a
// sum of 300 gives 255.
void transformColour(i32 colour[4], const FlashCxform &transform)
{
    for (i32 i = 0; i < 4; i++)
        colour[i] = std::clamp(i32(transform.multiply[i] * Real(colour[i])) + transform.add[i], 0, 255);
}

void scaleColour(i32 *component, Real factor)
{
    *component = std::clamp(i32(factor * Real(*component)), 0, 255);
}

// Additive wins if both flags are set.
u64 blendOf(const FlashQuad *quad)
{
    if (quad->flags & FlashQuad::kAdditive)
        return kGfxAdd;
    return quad->flags & FlashQuad::kSubtractive ? kGfxTakeAway : kGfxBlend;
}

u64 clampOf(const FlashQuad *quad)
{
    return quad->flags & FlashQuad::kRepeat ? 0 : kGfxClampBoth;
}

u64 colourOf(const FlashQuad *quad)
{
    const i32 *c = quad->colour;
    // Red is in the low byte: 255, 128, 0, 128 gives 0x800080FF. Without the cast an alpha of 128
    // or more would extend its sign into the upper half of the register.
    return static_cast<u32>(c[0] | c[1] << 8 | c[2] << 16 | c[3] << 24);
}

u64 cornerXyz(const FlashQuad::Corner &corner)
{
    constexpr Real kSixteen = 16.0_r;
    // GS coordinates count sixteenths of a pixel, so 10.5 becomes 168 before the screen's origin
    // is added.
    return Gif_Xyz2(static_cast<u32>(i32(corner.x * kSixteen) + kScreenX),
                    static_cast<u32>(i32(corner.y * kSixteen) + kScreenY));
}

// Unflipped quads keep a texel away from the window's edges, where bilinear filtering would read a neighbour.
void putSprite(u64 **cursor, const FlashQuad *quad, u64 tex0, u64 marks)
{
    const i32 *uv = quad->uv;
    const bool flipU = quad->flags & FlashQuad::kFlipU, flipV = quad->flags & FlashQuad::kFlipV;
    // Flipping swaps the edges: a window from 0 to 64 gives 1 and 63 unflipped, 64 and 0 flipped.
    const i32 u[2] = {flipU ? uv[2] : uv[0] + 1, flipU ? uv[0] : uv[2] - 1};
    const i32 v[2] = {flipV ? uv[3] : uv[1] + 1, flipV ? uv[1] : uv[3] - 1};

    // The words below must follow this list exactly: four single values, then a UV and a position
    // for each corner, twelve in all. The zero fills the place of kGsAd.
    Gif_PutListTag(
        cursor, true, 1,
        {kGsRgbaq, kGsAd, kGsTex0_1, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    u64 *out = *cursor;
    *out++ = colourOf(quad);
    *out++ = 0;
    *out++ = tex0;
    *out++ = kTexturedStrip | marks;
    // i % 2 chooses left or right and i / 2 top or bottom, which matches the order of the corners.
    for (i32 i = 0; i < 4; i++) {
        *out++ = static_cast<u32>(v[i / 2] * 16) << 16 | static_cast<u32>(u[i % 2] * 16);
        *out++ = cornerXyz(quad->corners[i]);
    }
    *cursor = out;
}

void drawFlatQuad(const FlashQuad *quad)
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsFrame_1, Gfx_FrameRegister()},
                      {kGsColclamp, 1},
                      {kGsAlpha_1, blendOf(quad)},
                      {kGsTest_1, kGfxDrawAlways}});
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyz2, kGsXyz2, kGsXyz2, kGsXyz2});
    *out++ = kFlatStrip;
    *out++ = colourOf(quad);
    for (const FlashQuad::Corner &corner : quad->corners)
        *out++ = cornerXyz(corner);
    Dma_EndDirect(out);
}

// A mask source leaves its alpha in the frame; masked quads show only where it did.
void drawMaskQuad(const FlashQuad *quad, u64 tex0, bool source)
{
    u64 *out = Dma_BeginDirect();
    // Source and masked quads differ in the frame mask, the test and the blending. The source
    // writes alpha only and the masked quad colour only, so drawing masked quads leaves the mask
    // as it is for the next one.
    Gif_PutRegisters(&out, false,
                     {{kGsFrame_1, Gfx_FrameRegister(source ? kGfxAlphaOnly : kGfxColourOnly)},
                      {kGsColclamp, 1},
                      {kGsTest_1, source ? kGfxDrawNear : 0x503CD},
                      {kGsAlpha_1, blendOf(quad) + (source ? 0 : 0x10)},
                      {kGsTexflush, 0},
                      {kGsTex1_1, kGfxBilinear},
                      {kGsClamp_1, clampOf(quad)}});
    putSprite(&out, quad, tex0, 0);
    Dma_EndDirect(out);
}

void drawTexturedQuad(const FlashQuad *quad, u64 tex0, u64 marks)
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsFrame_1, Gfx_FrameRegister()},
                      {kGsColclamp, 1},
                      {kGsAlpha_1, blendOf(quad)},
                      {kGsTex1_1, kGfxBilinear},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsClamp_1, clampOf(quad)}});
    putSprite(&out, quad, tex0, marks);
    Dma_EndDirect(out);
}

// Serves pictures and palettes alike: the target block goes into BITBLTBUF from bit 32, the
// transfer word from bit 48. Null data sends nothing.
void uploadHalf(const u8 *data, u32 size, u32 transferWord, i32 block)
{
    if (!data)
        return;
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true, {{kGsBitbltbuf, static_cast<u64>(block) << 32 | u64{transferWord} << 48}});
    Dma_EndDirect(out);
    Dma_AddRef(data, static_cast<i32>(size));
}

// Records without a picture of their own are other palettes of the first one's.
u64 uploadTexture(const TexRecord *textures, i32 index)
{
    const TexRecord *palette = textures + index;
    const TexRecord *image = palette->imageSize ? palette : textures;
    // The palette goes behind the picture that is really uploaded, so the advance comes from image
    // and not from palette.
    const i32 clut = kStagingBlock + kClutGap + static_cast<i32>(image->imageAdvance);
    uploadHalf(image->image, image->imageSize, image->imageTransfer, kStagingBlock);
    uploadHalf(palette->clut, palette->clutSize, palette->clutTransfer, clut);
    // Successive quads reuse the same blocks, and the GS could otherwise still draw from cached
    // texels of the previous texture.
    Dma_AddTexFlush();
    return image->tex0 | Tex_Places(kStagingBlock, clut);
}

} // namespace

void Flash_PortPortraits(const TexRecord *first, const TexRecord *second)
{
    sPortraits[0] = first;
    sPortraits[1] = second;
}

FlashShapePart FlashDraw_ReadPart(const u8 *data)
{
    FlashShapePart part;
    std::memcpy(&part, data, sizeof part);
    return part;
}

// The colour is unpacked from the top byte down: 0xFF800040 gives red 255, green 128, blue 0 and
// alpha 64. Texture record, window and flags start at zero.
FlashQuad FlashDraw_PartQuad(const FlashShapePart &part)
{
    const Real left(part.left), right(part.right), top(part.top), bottom(part.bottom);
    FlashQuad quad{};
    quad.corners[0] = {left, top};
    quad.corners[1] = {right, top};
    quad.corners[2] = {left, bottom};
    quad.corners[3] = {right, bottom};
    for (i32 i = 0; i < 4; i++)
        quad.colour[i] = static_cast<i32>(part.colour >> (24 - 8 * i) & 0xFF);
    return quad;
}

// The shape's own matrix and colour come first, then those of the clip's draw state, if there is
// one. The player's offset is added once at most: at once without a state, otherwise after the
// state's matrix, so that this matrix doesn't scale or turn it.
void FlashDraw_TransformQuad(FlashQuad *quad, const FlashMatrix &matrix, const FlashCxform &colour,
                             const FlashDrawState *state, const FlashPlayer *player)
{
    const Real offsetX(player->offsetX), offsetY(player->offsetY);
    mapCorners(quad, matrix, 1.0_r, 1.0_r);
    if (!state)
        moveCorners(quad, offsetX, offsetY);
    closeParallelogram(quad);
    transformColour(quad->colour, colour);
    if (!state)
        return;

    const u32 overrides = state->overrides;
    const bool scaled = overrides & FlashDrawState::kScale;
    mapCorners(quad, state->matrix, scaled ? state->scaleX : 1.0_r, scaled ? state->scaleY : 1.0_r);
    if (overrides & FlashDrawState::kOffset)
        moveCorners(quad, state->offsetX, state->offsetY);
    if (!(overrides & FlashDrawState::kIgnorePlayerOffset))
        moveCorners(quad, offsetX, offsetY);
    // The second mapping has left the fourth corner behind, so it is derived again.
    closeParallelogram(quad);

    transformColour(quad->colour, state->colour);
    // Brightness touches red, green and blue only; alpha has its own factor below.
    for (i32 i = 0; i < 3 && (overrides & FlashDrawState::kBrightness); i++)
        scaleColour(&quad->colour[i], state->brightness);
    if (overrides & FlashDrawState::kAlpha)
        scaleColour(&quad->colour[3], state->alpha);

    // A window of its own refers to the first texture record. The texture override comes after it
    // so that it can still choose another.
    if (overrides & FlashDrawState::kUv) {
        std::copy_n(state->uv, 4, quad->uv);
        quad->textureRecord = 0;
    }
    if (overrides & FlashDrawState::kTexture)
        quad->textureRecord = state->textureRecord;
    for (const FlagPair &pair : kQuadFlags)
        quad->flags |= overrides & pair.override ? pair.flag : 0;
}

// A quad with alpha 0 is dropped before anything is uploaded, and a mask source of that kind
// doesn't clear the screen either.
void FlashDraw_Quad(const TexRecord *textures, const FlashQuad *quad)
{
    if (quad->colour[3] == 0)
        return;
    if (!textures)
        return drawFlatQuad(quad);
    const u64 tex0 = uploadTexture(textures, quad->textureRecord);
    // Tested before kMasked, so a quad with both flags is drawn as a source. The clear precedes
    // the drawing, or it could wipe the mask just made.
    if (quad->flags & FlashQuad::kMaskSource) {
        Gfx_ClearScreen(0xFFFFFF, 0);
        return drawMaskQuad(quad, tex0, true);
    }
    if (quad->flags & FlashQuad::kMasked)
        return drawMaskQuad(quad, tex0, false);
    // Only the plain textured path carries these bits, which putSprite puts into the PRIM word.
    u64 marks = 0;
    if (textures == sPortraits[0])
        marks = kFirstPortrait;
    else if (textures == sPortraits[1])
        marks = kSecondPortrait;
    drawTexturedQuad(quad, tex0, marks);
}
