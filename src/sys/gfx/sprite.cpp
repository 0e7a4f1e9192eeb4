/*
 * Queues flat pictures and sprite lists as GIF data for the GS. A texture goes first to one
 * staging place in GS memory and is drawn from there before the next one replaces it, so upload,
 * cache flush and sprite must keep that order. Sprite_DrawPicture and Sprite_DrawList set the
 * blend and depth registers once, then draw tile by tile or record by record; Sprite_DrawBeside
 * relies on the registers that Sprite_DrawPicture left. Packed sprite files are unpacked here too.
 */
#include "sys/gfx/sprite.h"

#include "sys/dma.h"
#include "sys/files/bpe.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/memory.h"

namespace {

// Coordinates carry four fractional bits: uv(128, 256) gives 0x800 in the low half and 0x1000
// above it, so 0x10000800.
u64 uv(i32 u, i32 v)
{
    return static_cast<u64>(v * 16) << 16 | static_cast<u64>(u * 16);
}

u64 xyz(i32 x, i32 y)
{
    return Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16));
}

constexpr i32 kTileWidth = 128;

// From a column of the tile on, as many as are asked for, and as wide as they shall be.
struct TileColumns {
    i32 first = 0, count = kTileWidth;
    i32 width = kTileWidth;
};

// The palette goes right behind the picture's blocks. A tile's 256 texel rows are squeezed into
// 224 lines, and tile / 4 picks the row: tile 6 has its top at y + 224.
void drawTile(const TexSet *set, i32 tile, i32 left, i32 y, const TileColumns &columns = {})
{
    constexpr i32 kHeight = 224, kTexelHeight = 256;

    const TexRecord *record = TexSet_Get(set, tile);
    if (!record)
        return;
    const i32 clut = kStagingBlock + static_cast<i32>(record->imageAdvance);
    const i32 top = y + tile / 4 * kHeight;
    Tex_Upload(record, kStagingBlock, clut);
    Dma_AddTexFlush();

    u64 *out = Dma_BeginDirect();
    Gif_PutListTag(&out, true, 1, {kGsTex0_1, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    *out++ = record->tex0 | Tex_Places(kStagingBlock, clut);
    *out++ = kGfxBlendSprite;
    *out++ = uv(columns.first, 0);
    *out++ = xyz(left, top);
    *out++ = uv(columns.first + columns.count, kTexelHeight);
    *out++ = xyz(left + columns.width, top + kHeight);
    Dma_EndDirect(out);
}

// Without a set the record becomes a plain blended rectangle, but a set that lacks the texture
// skips it.
void drawRecord(const TexSet *set, i32 x, i32 y, const SpriteRec &sprite)
{
    u64 tex0 = 0;
    const TexRecord *record = TexSet_Get(set, sprite.texture);
    if (set && !record)
        return;
    if (record) {
        constexpr i32 kClutGap = 0x40;
        const i32 clut = kStagingBlock + kClutGap + static_cast<i32>(record->imageAdvance);
        Tex_Upload(record, kStagingBlock, clut);
        Dma_AddTexFlush();
        tex0 = record->tex0 | Tex_Places(kStagingBlock, clut);
    }
    const bool textured = record && !(sprite.flags & SpriteRec::kUntextured);

    u64 *out = Dma_BeginDirect();
    // The kGsAd slot is filler that makes the eight doublewords fill whole quadwords. The colour
    // is cut to u32 because an alpha of 0x80 sets the sign bit, which widening would spread over
    // the upper half.
    Gif_PutListTag(&out, true, 1, {kGsRgbaq, kGsAd, kGsTex0_1, kGsPrim, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    *out++ = static_cast<u32>(sprite.r | sprite.g << 8 | sprite.b << 16 | sprite.a << 24);
    *out++ = 0;
    *out++ = textured ? tex0 : 0;
    *out++ = textured ? kGfxBlendSprite : kGfxPlainSprite;
    *out++ = uv(sprite.u0, sprite.v0);
    *out++ = xyz(x + sprite.x0, y + sprite.y0);
    *out++ = uv(sprite.u1, sprite.v1);
    *out++ = xyz(x + sprite.x1, y + sprite.y1);
    Dma_EndDirect(out);
}

} // namespace

void Sprite_DrawPicture(const TexSet *set, i32 x, i32 y, i32 alpha)
{
    if (alpha == 0)
        return;
    Gfx_AddDefaultEnv();
    Dma_AddRegisters({
        {kGsAlpha_1, kGfxBlend},
        {kGsFba_1, 0},
        {kGsTest_1, kGfxDrawAlways},
        {kGsRgbaq, 0x808080 + (static_cast<u64>(alpha) << 24)},
        {kGsClamp_1, kGfxClampBoth},
    });
    for (i32 tile = 0; tile < 8; tile++)
        drawTile(set, tile, x + tile % 4 * kTileWidth, y);
}

// Column 0 of tiles 0 and 4 is stretched from -512 to 0, column 127 of tiles 3 and 7 from 512 to
// 1024.
void Sprite_DrawBeside(const TexSet *set)
{
    constexpr i32 kPicture = 4 * kTileWidth;
    for (const i32 tile : {0, 4}) {
        drawTile(set, tile, -kPicture, 0, {0, 1, kPicture});
        drawTile(set, tile + 3, kPicture, 0, {kTileWidth - 1, 1, kPicture});
    }
}

void Sprite_DrawList(const TexSet *set, i32 x, i32 y, const SpriteRec *list)
{
    if (list->a == 0)
        return;
    Gfx_AddDefaultEnv();
    Dma_AddRegisters({{kGsAlpha_1, kGfxBlend}, {kGsTex1_1, kGfxBilinear}, {kGsTest_1, kGfxDrawAlways}});
    // The record with kEnd only closes the list and is not drawn itself.
    for (const SpriteRec *sprite = list; !(sprite->flags & SpriteRec::kEnd); sprite++) {
        if (sprite->flags & SpriteRec::kShown)
            drawRecord(set, x, y, *sprite);
    }
}

// A far bound equal to the screen's size is lowered to the last pixel; other values pass
// unchanged.
void Sprite_SetScissor(i32 x0, i32 x1, i32 y0, i32 y1)
{
    Dma_AddScissor(x0, x1 == kScreenWidth ? x1 - 1 : x1, y0, y1 == kScreenHeight ? y1 - 1 : y1);
}

void *Sprite_Unpack(const void *packed, void *buffer, i32 *size)
{
    void *sprites = Bpe_Decode(packed, buffer, size);
    // Null with an unpacked size of 0 means an empty file, not a damaged one. The set then comes
    // from the heap even if a buffer was given, so callers must use the returned pointer.
    if (!sprites && Mem_Read<BpeHeader>(packed).unpackedSize == 0) {
        // A set without pictures, and a pack without entries.
        sprites = Heap_New<TexSet>();
        File_SetOrigin(sprites, packed);
    }
    if (!sprites)
        File_Refuse(packed);
    return sprites;
}

u8 *Sprite_LoadFile(i32 file)
{
    void *packed = File_LoadSync(file, nullptr);
    void *sprites = Sprite_Unpack(packed, nullptr, nullptr);
    Heap_Free(packed);
    return static_cast<u8 *>(sprites);
}
