/*
 * Turns one texture of a texture file into 32-bit colours, and answers smaller questions about
 * such files. ml_texture_palette reads the texture's record, lays its upload out in a model of
 * graphics memory, and follows each texel back through that model to a place in the file. The same
 * buffer holds first those places and then the colours. The layout stays in the job, so textures
 * that share an upload's dimensions share the work.
 */
#include "text/archives/menu_texture.h"

#include "core/fnv_hash.h"
#include "gs/memory/swizzle.h"
#include "text/archives/menu_work.h"

#include <algorithm>

namespace {

constexpr u32 kMemory = 1 << 20; // what the menus use of graphics memory, in bytes
// With this limit a decoded texture takes at most 512 * 512 * 4 bytes, 1 MiB, so sizes and places
// fit 32 bits.
constexpr u32 kLongestSide = 512;
constexpr u64 kRecordSize = 64;

// Places in an upload.
constexpr u64 kSizeRegister = 48;
// Counted from the start of an upload, for pixels and palettes alike.
constexpr u64 kPixels = 96;

struct Texture {
    u64 pixels; // places of the uploads in the file
    u64 palette;
    u32 bufferWidth;
    u32 readWidth; // pages side by side when it is read
    u32 format;
    u32 width;
    u32 height;
};

// The registers say more than the menus use.
Texture readRegisters(u64 tex0)
{
    return {
        .pixels = 0,
        .palette = 0,
        .bufferWidth = 0,
        .readWidth = static_cast<u32>(tex0 >> 15 & 31),
        .format = static_cast<u32>(tex0 >> 20 & 63),
        .width = 1u << (tex0 >> 26 & 15),
        .height = 1u << (tex0 >> 30 & 15),
    };
}

bool isMenuKind(const Texture &texture)
{
    return texture.width <= kLongestSide && texture.height <= kLongestSide &&
           (texture.format == kGsT8 || texture.format == kGsT4);
}

// Returns false when the file ends before.
bool findRecord(MlView file, i32 index, u64 *record)
{
    u32 table;
    // The table's place is stored in words. Only this word is checked here: the record itself can
    // still lie beyond the file, which the reads that follow have to find out.
    if (!ml_get32(file, 4, &table))
        return false;
    *record = 4ull * table + kRecordSize * static_cast<u32>(index);
    return true;
}

bool readTex0(MlView file, i32 index, u64 *tex0)
{
    u64 record;
    return findRecord(file, index, &record) && ml_get64(file, record + 48, tex0);
}

// ml_fail returns 0, which the callers would take for a texture of another kind.
i32 damaged(MlWork *work, const char *message)
{
    ml_fail(work, "%s", message);
    return -1;
}

// Returns 1, 0 for a texture of another kind, -1 for a damaged file.
i32 read_texture(MlWork *work, MlView file, i32 index, i32 palette, Texture *out)
{
    u64 record, paletteRecord;
    if (!findRecord(file, index, &record) || !findRecord(file, palette, &paletteRecord))
        return damaged(work, "a texture file in a menu archive is cut short");
    u64 tex0;
    // An index past the last record isn't damage, only no texture.
    if (record + kRecordSize > file.size || !ml_get64(file, record + 48, &tex0))
        return 0;
    u32 pixelWord, paletteWord;
    *out = readRegisters(tex0);
    // These two reads can't fail, as the whole record was just found to be inside the file. The
    // palette's record is another one and was not checked.
    ml_get32(file, record, &pixelWord);
    ml_get32(file, record + 24, &out->bufferWidth);
    if (!ml_get32(file, paletteRecord + 4, &paletteWord))
        return damaged(work, "a palette in a menu archive lies outside its texture table");
    out->pixels = 4ull * pixelWord;
    out->palette = 4ull * paletteWord;
    return isMenuKind(*out) && out->bufferWidth < 256;
}

// Lays out an upload of words as the chip does. Returns false when it reaches beyond what the menus use.
bool layOut(MlUpload *upload)
{
    // Clears what an earlier upload left, so that a negative offset reliably marks bytes that this
    // one doesn't write.
    std::fill_n(upload->offsets, kMemory, -1);
    for (u32 y = 0; y < upload->height; y++) {
        for (u32 x = 0; x < upload->width; x++) {
            // A page is 64 by 32 pixels, 2048 words. With a buffer 4 pages wide, pixel (70, 40) is
            // in page 1 + 1 * 4 = 5, at row 8 and column 6 of it.
            const u64 page = x / 64 + u64{y / 32} * upload->bufferWidth;
            const u64 place = 4 * (page * 2048 + sIn32[y % 32][x % 64]);
            if (place >= kMemory)
                return false;
            for (i32 i = 0; i < 4; i++)
                upload->offsets[place + i] = static_cast<i32>(4 * (y * upload->width + x)) + i;
        }
    }
    return true;
}

// Makes the job's layout fit an upload of these dimensions. Only the dimensions are compared, not
// the file, because offsets count from the start of the uploaded pixels.
bool prepareUpload(MlWork *work, u32 width, u32 height, u32 bufferWidth)
{
    MlUpload *upload = &work->upload;
    // Allocated once per job and used again for each layout.
    if (!upload->offsets)
        upload->offsets = reinterpret_cast<i32 *>(ml_alloc(work, kMemory * sizeof(i32)));
    if (!upload->offsets)
        return false;
    if (width && upload->width == width && upload->height == height && upload->bufferWidth == bufferWidth)
        return true;
    *upload = {width, height, bufferWidth, upload->offsets};
    if (layOut(upload))
        return true;
    // The table is half filled now. A width of 0 keeps the next call from taking it for a finished
    // layout.
    upload->width = 0;
    return ml_fail(work, "a texture in a menu archive is uploaded outside the memory menus use");
}

// Where a texel lies in graphics memory, in its format's units.
u64 texelPlace(const Texture &texture, u32 x, u32 y)
{
    if (texture.format == kGsT8)
        return (x / 128 + u64{y / 64} * texture.readWidth) * 8192 + sIn8[y % 64][x % 128];
    return (x / 128 + u64{y / 128} * texture.readWidth) * 16384 + sIn4[y % 128][x % 128];
}

// Stores for each texel where its index lies in the uploaded data, in half bytes. Returns 1, 0 when some of it was
// never uploaded, -1 for a damaged file.
i32 locateTexels(MlWork *work, const Texture &texture, u32 *places)
{
    const u32 unitsInByte = texture.format == kGsT8 ? 1 : 2;
    for (u32 y = 0; y < texture.height; y++) {
        for (u32 x = 0; x < texture.width; x++) {
            const u64 place = texelPlace(texture, x, y);
            if (place / unitsInByte >= kMemory)
                return damaged(work, "a texture in a menu archive is read from outside the memory menus use");
            // For a 4-bit texel at place 7 this looks up byte 3. If that byte came from offset 40,
            // 2 * 40 + 1 = 81 is stored, and the odd number later selects the upper half of byte
            // 40.
            const i32 offset = work->upload.offsets[place / unitsInByte];
            if (offset < 0)
                return 0;
            *places++ = 2 * static_cast<u32>(offset) + static_cast<u32>(place % unitsInByte);
        }
    }
    return 1;
}

// Fills only 16 entries for a 4-bit texture; colourTexels masks its indices to 15 and so doesn't
// reach the others. A palette of 256 is stored in the chip's own order, which Gs_ClutPlace
// follows.
bool readPalette(MlView file, const Texture &texture, u32 (&colours)[256])
{
    const u32 count = texture.format == kGsT8 ? 256 : 16;
    for (u32 i = 0; i < count; i++) {
        const u32 stored = count == 256 ? Gs_ClutPlace(i) : i;
        if (!ml_get32(file, texture.palette + kPixels + 4 * stored, &colours[i]))
            return false;
    }
    return true;
}

// Puts the colours where the places are. Returns false when the file ends before.
bool colourTexels(MlView file, const Texture &texture, const u32 (&colours)[256], u32 *texels)
{
    // Each place is read before its colour overwrites it. After a failure the buffer holds a
    // mixture of both, so it must not be handed out.
    for (u32 *texel = texels; texel != texels + texture.width * texture.height; texel++) {
        const u64 at = texture.pixels + kPixels + *texel / 2;
        if (at >= file.size)
            return false;
        const u8 byte = file.data[at];
        *texel = colours[texture.format == kGsT8 ? byte : byte >> *texel % 2 * 4 & 15];
    }
    return true;
}

} // namespace

i32 ml_texture_palette(MlWork *work, MlView file, i32 index, i32 palette, MlTexture *out)
{
    Texture texture;
    if (const i32 found = read_texture(work, file, index, palette, &texture); found != 1)
        return found;
    u64 size;
    if (!ml_get64(file, texture.pixels + kSizeRegister, &size))
        return damaged(work, "a texture in a menu archive lies outside its file");
    // The register holds the width in its low 12 bits and the height from bit 32 on, both in
    // 32-bit pixels whatever the texture's format.
    if (!prepareUpload(work, size & 0xFFF, size >> 32 & 0xFFF, texture.bufferWidth & 63))
        return -1;

    const u32 count = texture.width * texture.height;
    auto *texels = reinterpret_cast<u32 *>(ml_alloc(work, 4 * count));
    if (!texels)
        return -1;
    // The buffer stays with the job even when this finds that the texture can't be had.
    if (const i32 located = locateTexels(work, texture, texels); located != 1)
        return located;
    u32 colours[256];
    if (!readPalette(file, texture, colours))
        return damaged(work, "a texture's colours in a menu archive lie outside its file");
    if (!colourTexels(file, texture, colours, texels))
        return damaged(work, "a texture's pixels in a menu archive lie outside its file");
    *out = {texels, static_cast<i32>(texture.width), static_cast<i32>(texture.height), FnvHash_Of(texels, 4 * count)};
    return 1;
}

// Answers for textures of any format and size, as the kind isn't checked.
i32 ml_entry_width(MlView file, i32 index, i32 *out)
{
    u64 tex0;
    if (!readTex0(file, index, &tex0))
        return 0;
    *out = static_cast<i32>(readRegisters(tex0).width);
    return 1;
}

// Points into the file's own bytes, so it lasts only as long as they do. The format isn't checked:
// the caller has to know that the texture has 256 colours.
const u8 *MenuTexture_LargePalette(MlView file, i32 index)
{
    constexpr u64 kBytes = 1024;
    u64 record;
    u32 word;
    if (!findRecord(file, index, &record) || !ml_get32(file, record + 4, &word))
        return nullptr;
    const u64 colours = 4ull * word + kPixels;
    return colours + kBytes <= file.size ? file.data + colours : nullptr;
}

// Judges by the first record alone; the other textures can still turn out damaged or of another
// kind.
i32 ml_is_texture_file(MlView view)
{
    u64 tex0;
    return view.size >= 16 && readTex0(view, 0, &tex0) && isMenuKind(readRegisters(tex0));
}
