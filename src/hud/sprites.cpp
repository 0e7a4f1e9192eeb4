/*
 * Turns sprite records into register lists for the GS and sends them by DMA. Setters only change
 * the record; nothing reaches the hardware until a draw call. The ordinary draws first let prepare
 * refuse or upload, then project the box through the current matrix, and only then open a packet
 * and fill it, so the matrix must be set before the call. The marks in the texture records are
 * shared by all sprites of a set and decide whether pixels and palettes are sent again. The two
 * alpha draws skip prepare and use nothing of the sprite but its box.
 */
#include "hud/sprites.h"

#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/math/matrix_stack.h"

#include <cstdio>
#include <utility>

namespace {

constexpr i32 kImageBase = 0x2A00, kClutBase = 0x2C80;

// In strips, so that it may lie askew.
constexpr u64 kPlainQuad = 0x44, kTexturedQuad = 0x154, kSecondContext = 0x200;

struct Corners {
    u64 place[4]; // the upper two, then the lower two
};

// The corner order is that of a strip: bit 0 of i picks the right edge, bit 1 the bottom, so 0 to
// 3 are upper left, upper right, lower left, lower right. texel reads the same bits, so both must
// change together.
Corners project(const HudSprite *sprite)
{
    const HudBox &box = sprite->box;
    Corners corners;
    for (i32 i = 0; i < 4; i++) {
        const Vec4 corner = {Real(i32{i & 1 ? box.right : box.left}), Real(i32{i & 2 ? box.bottom : box.top}), 0.0_r,
                             1.0_r};
        Vec4 v;
        Vu0Cur_MulVec4(&v, &corner);
        // GS places count sixteenths of a pixel. The fraction is dropped before the
        // multiplication, so corners land on whole pixels: 10.7 becomes 10, then 160.
        corners.place[i] = Gif_Xyz2(kScreenX + i32(v.x) * 16, kScreenY + i32(v.y) * 16);
    }
    return corners;
}

// UV counts sixteenths of a texel, and 8 more aims at the texel's middle: an edge at 32 gives 520.
// A mirrored sprite turns the choice of left and right round here, so its stored uv stays as it
// was.
u64 texel(const HudSprite *sprite, i32 corner)
{
    constexpr i32 kCentre = 8;
    const HudBox &uv = sprite->uv;
    const bool isRight = (corner & 1) != (sprite->flags & HudSprite::kMirrored) / HudSprite::kMirrored;
    return Gif_Uv(16 * (isRight ? uv.right : uv.left) + kCentre, 16 * (corner & 2 ? uv.bottom : uv.top) + kCentre);
}

// clutOfs counts from the sprite's own texture, not from the start of the set. The places are ORed
// in, so tex0 has to hold zeros in those bits.
u64 textureOf(const HudSprite *sprite, const TexSet *set, i32 imageBase, i32 clutBase)
{
    const TexRecord *texture = set->records + sprite->tex;
    const TexRecord *palette = texture + sprite->clutOfs;
    return texture->tex0 | Tex_Places(imageBase + texture->imagePlace, clutBase + palette->clutPlace);
}

// 1 when there is something to draw.
bool prepare(const HudSprite *sprite, const TexSet *set, i32 imageBase, i32 clutBase)
{
    if (sprite->flags & HudSprite::kHidden)
        return false;
    // A sprite in one colour needs neither records nor an upload, so its set isn't read at all.
    if (sprite->tex < 0)
        return true;
    // Both records are tested here because HudRes_UploadTex and textureOf index the set without a
    // test of their own.
    if (!TexSet_Get(set, sprite->tex) || !TexSet_Get(set, sprite->tex + sprite->clutOfs))
        return false;
    HudRes_UploadTex(set, sprite->tex, sprite->clutOfs, imageBase, clutBase);
    return true;
}

// Draws with the first context's registers and leaves these settings in them. The hidden flag
// isn't looked at, and the colour comes from the caller, not from the sprite.
void drawAlpha(const HudSprite *sprite, u32 colour)
{
    const Corners corners = project(sprite);
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsAlpha_1, kGfxBlend},
                      {kGsTest_1, kGfxDrawAlways},
                      {kGsFba_1, 0},
                      {kGsRgbaq, Gif_Rgbaq(colour)},
                      {kGsPrim, kPlainQuad}});
    Gif_PutListTag(&out, true, 1, {kGsXyz2, kGsXyz2, kGsXyz2, kGsXyz2});
    for (const u64 place : corners.place)
        *out++ = place;
    Dma_EndDirect(out);
}

} // namespace

// Too few pictures are only reported, and the set is still returned. gCommonRes must be loaded by
// then.
TexSet *HudRes_Bind(i32 entry, u32 pictures)
{
    TexSet *set = Archive_BindTextures(gCommonRes->battleMenu, entry);
    if (set->count < pictures)
        std::fprintf(stderr, "klw: entry %d of the battle menu's file has %u pictures instead of %u\n", entry,
                     set->count, pictures);
    return set;
}

void HudSprite_InitTex(HudSprite *sprite, const TexSet *set, i32 tex, i32 clutOfs)
{
    const TexRecord *texture = TexSet_Get(set, tex);
    // TEX0 keeps width and height as powers of two, four bits each from bits 26 and 30: a 6 there
    // means 64. A missing picture gets size 0 and so an empty box.
    const auto sizeAt = [=](u32 bit) { return texture ? 1 << (texture->tex0 >> bit & 15) : 0; };
    const HudBox whole = {0, static_cast<i16>(sizeAt(26)), 0, static_cast<i16>(sizeAt(30))};
    HudSprite_InitPart(sprite, tex, clutOfs, whole, whole);
}

// The flags aren't touched, so a sprite that is used again stays hidden or mirrored if it was.
void HudSprite_InitPart(HudSprite *sprite, i32 tex, i32 clutOfs, const HudBox &box, const HudBox &uv)
{
    HudSprite_SetTex(sprite, tex, clutOfs);
    sprite->box = box;
    sprite->uv = uv;
    HudSprite_SetColor(sprite, 128, 128, 128, 128);
}

// Leaves the box alone; HudSprite_SetRect has to give it one.
void HudSprite_InitPlain(HudSprite *sprite, i32 r, i32 g, i32 b, i32 a)
{
    sprite->tex = HudSprite::kNoTexture;
    sprite->uv = {};
    HudSprite_SetColor(sprite, r, g, b, a);
}

void HudSprite_SetTex(HudSprite *sprite, i32 tex, i32 clutOfs)
{
    sprite->tex = static_cast<i16>(tex);
    sprite->clutOfs = static_cast<i16>(clutOfs);
}

// The order is left, right, top, bottom, as in HudBox. Values are cut to 16 bits without a check.
static HudBox boxOf(i32 left, i32 right, i32 top, i32 bottom)
{
    return {static_cast<i16>(left), static_cast<i16>(right), static_cast<i16>(top), static_cast<i16>(bottom)};
}

void HudSprite_SetRect(HudSprite *sprite, i32 left, i32 right, i32 top, i32 bottom)
{
    sprite->box = boxOf(left, right, top, bottom);
}

void HudSprite_SetUv(HudSprite *sprite, i32 left, i32 right, i32 top, i32 bottom)
{
    sprite->uv = boxOf(left, right, top, bottom);
}

// Each part keeps its low 8 bits and isn't clamped: 256 becomes 0.
void HudSprite_SetColor(HudSprite *sprite, i32 r, i32 g, i32 b, i32 a)
{
    sprite->r = static_cast<u8>(r);
    sprite->g = static_cast<u8>(g);
    sprite->b = static_cast<u8>(b);
    sprite->a = static_cast<u8>(a);
}

static void setFlag(HudSprite *sprite, u8 flag, bool on)
{
    sprite->flags = static_cast<u8>(on ? sprite->flags | flag : sprite->flags & ~flag);
}

// The flag says hidden, so a sprite whose flags are zero is shown.
void HudSprite_Show(HudSprite *sprite, i32 show)
{
    setFlag(sprite, HudSprite::kHidden, show == 0);
}

// Only the lowest bit counts, so a 2 doesn't mirror.
void HudSprite_SetMirror(HudSprite *sprite, i32 mirror)
{
    setFlag(sprite, HudSprite::kMirrored, mirror & 1);
}

static HudBox moved(const HudBox &box, i32 x, i32 y)
{
    return boxOf(box.left + x, box.right + x, box.top + y, box.bottom + y);
}

void HudSprite_Move(HudSprite *sprite, i32 dx, i32 dy)
{
    sprite->box = moved(sprite->box, dx, dy);
}

void HudSprite_MoveUv(HudSprite *sprite, i32 du, i32 dv)
{
    sprite->uv = moved(sprite->uv, du, dv);
}

// Swaps the stored edges, so a second call undoes the first, and together with kMirrored the two
// cancel out.
void HudSprite_FlipU(HudSprite *sprite)
{
    std::swap(sprite->uv.left, sprite->uv.right);
}

void HudSprite_FlipV(HudSprite *sprite)
{
    std::swap(sprite->uv.top, sprite->uv.bottom);
}

// Scales about the node, not about the sprite's middle, so a box away from 0 also moves. Fractions
// are lost in the box itself: 5 halved is 2, and doubled again 4. Repeated scaling should
// therefore start from a fresh box.
void HudSprite_Scale(HudSprite *sprite, Real sx, Real sy)
{
    const HudBox &box = sprite->box;
    const auto scaled = [](i32 value, Real scale) { return i32(Real(value) * scale); };
    sprite->box = boxOf(scaled(box.left, sx), scaled(box.right, sx), scaled(box.top, sy), scaled(box.bottom, sy));
}

// A box from 0 to 64 comes to lie from -32 to 32. With an odd size the halves differ by one: 0 to
// 5 becomes -2 to 3.
void HudSprite_Center(HudSprite *sprite)
{
    const HudBox &box = sprite->box;
    HudSprite_Move(sprite, -((box.left + box.right) / 2), -((box.top + box.bottom) / 2));
}

// The mark doesn't record where the data went. To put the same picture at other bases, clear its
// mark first, or the call does nothing for it. The set is const, but its records are changed
// through the pointer.
void HudRes_UploadTex(const TexSet *set, i32 tex, i32 clutOfs, i32 imageBase, i32 clutBase)
{
    TexRecord *texture = set->records + tex;
    if (!texture->isUploaded) {
        texture->isUploaded = 1;
        if (texture->imageSize)
            Tex_UploadPixels(texture, imageBase + texture->imagePlace);
        if (texture->clutSize)
            Tex_UploadClut(texture, clutBase + texture->clutPlace);
    }

    TexRecord *palette = texture + clutOfs;
    // With clutOfs 0 this is the texture itself, marked just above, so the function ends here.
    if (palette->isUploaded)
        return;
    palette->isUploaded = 1;
    if (palette->clutSize) {
        // textureOf takes tex0 from the texture, so the borrowed palette is sent with that
        // texture's transfer settings. A copy is changed so that the record in the set keeps its
        // own.
        TexRecord asTextureHasIt = *palette;
        asTextureHasIt.clutTransfer = texture->clutTransfer;
        Tex_UploadClut(&asTextureHasIt, clutBase + palette->clutPlace);
    }
}

void HudRes_ClearMark(const TexSet *set, i32 tex)
{
    if (TexRecord *texture = TexSet_Get(set, tex))
        texture->isUploaded = 0;
}

// Unlike HudRes_ClearMark, this reads the set at once, so it must not be null.
void HudRes_ClearMarks(const TexSet *set)
{
    for (u32 i = 0; i < set->count; i++)
        set->records[i].isUploaded = 0;
}

void HudSprite_Draw(const HudSprite *sprite, const TexSet *set, i32 context)
{
    HudSprite_DrawAt(sprite, set, context, kImageBase, kClutBase);
}

void HudSprite_DrawAt(const HudSprite *sprite, const TexSet *set, i32 context, i32 imageBase, i32 clutBase)
{
    if (!prepare(sprite, set, imageBase, clutBase))
        return;
    const Corners corners = project(sprite);
    const u64 second = context ? kSecondContext : 0;
    // Red is the lowest byte. The cast to u32 comes before the widening: an alpha of 128 sets bit
    // 31, and a signed value would fill the upper half of the register's 64 bits with ones.
    const u64 colour = static_cast<u32>(sprite->r | sprite->g << 8 | sprite->b << 16 | sprite->a << 24);
    u64 *out = Dma_BeginDirect();
    if (sprite->tex >= 0) {
        // TEX0 is written for both contexts, so the quad finds its picture in whichever one PRIM
        // names. The list has 12 registers, the plain one 10; both are even and fill whole
        // quadwords.
        Gif_PutListTag(
            &out, true, 1,
            {kGsRgbaq, kGsTex0_2, kGsTex0_1, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
        *out++ = colour;
        *out++ = textureOf(sprite, set, imageBase, clutBase);
        *out++ = textureOf(sprite, set, imageBase, clutBase);
        *out++ = kTexturedQuad | second;
    } else {
        Gif_PutListTag(&out, true, 1,
                       {kGsRgbaq, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
        *out++ = colour;
        *out++ = kPlainQuad | second;
    }
    // A plain sprite gets UV values too, so that one loop serves both lists.
    for (i32 i = 0; i < 4; i++) {
        *out++ = texel(sprite, i);
        *out++ = corners.place[i];
    }
    Dma_EndDirect(out);
}

// The two colours replace the sprite's own, which isn't read. Uploads go to the usual bases; there
// is no variant for others.
void HudSprite_DrawGradient(const HudSprite *sprite, const TexSet *set, i32 context, u32 left, u32 right)
{
    if (!prepare(sprite, set, kImageBase, kClutBase))
        return;
    const Corners corners = project(sprite);
    const u64 second = context ? kSecondContext : 0;
    u64 *out = Dma_BeginDirect();
    if (sprite->tex >= 0) {
        // With 15 registers here and 13 in the plain list, both are odd, hence the single zero at
        // the end. Whoever adds a register must look at that zero again.
        Gif_PutListTag(&out, true, 1,
                       {kGsTex0_2, kGsTex0_1, kGsPrim, kGsRgbaq, kGsUv, kGsXyz2, kGsRgbaq, kGsUv, kGsXyz2, kGsRgbaq,
                        kGsUv, kGsXyz2, kGsRgbaq, kGsUv, kGsXyz2});
        *out++ = textureOf(sprite, set, kImageBase, kClutBase);
        *out++ = textureOf(sprite, set, kImageBase, kClutBase);
        *out++ = kTexturedQuad | second;
    } else {
        Gif_PutListTag(&out, true, 1,
                       {kGsPrim, kGsRgbaq, kGsUv, kGsXyz2, kGsRgbaq, kGsUv, kGsXyz2, kGsRgbaq, kGsUv, kGsXyz2, kGsRgbaq,
                        kGsUv, kGsXyz2});
        *out++ = kPlainQuad | second;
    }
    // The swap turns 0xRRGGBBAA into the GS's order with red lowest: 0xFF804020 becomes
    // 0x204080FF.
    for (i32 i = 0; i < 4; i++) {
        *out++ = __builtin_bswap32(i & 1 ? right : left);
        *out++ = texel(sprite, i);
        *out++ = corners.place[i];
    }
    *out++ = 0; // whole quadwords
    Dma_EndDirect(out);
}

void HudSprite_DrawAlphaClear(const HudSprite *sprite)
{
    drawAlpha(sprite, 0);
}

void HudSprite_DrawAlphaSet(const HudSprite *sprite)
{
    // Alpha is the top byte: 255 here, with red, green and blue at 0.
    drawAlpha(sprite, 0xFF000000);
}
