/*
 * Turns canvases into what the PlayStation 2's Graphics Synthesizer loads: a transfer of pixels,
 * one of a palette, and a record that describes both. Palette pictures first choose their colours,
 * then give each pixel the index of the nearest one. TextureSet gathers such textures, and write()
 * lays out head, records and transfers, filling in the offsets in copies of the records. place()
 * has to come after the last add and before write(), because it goes by the finished records and
 * write() takes over the places it gave.
 */
#include "tests/disc/texture.h"

#include "gs/memory/swizzle.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <functional>
#include <map>
#include <utility>

namespace {

constexpr u32 kPsmCt32 = 0x00, kPsmT8 = 0x13, kPsmT4 = 0x14;
constexpr u32 kBlockSize = 256;

u64 quadwords(const Bytes &bytes)
{
    return bytes.size() / 16;
}

// What the DMA channel sends to load a picture, but for the place, which the game puts in front.
Bytes writeTransfer(u32 width, u32 height, const Bytes &pixels)
{
    constexpr u64 kAd = 0xE, kEop = 0x8000, kOneRegister = 1ull << 60, kImage = 2ull << 58;

    Bytes body;
    const auto write = [&body](u64 value, u64 reg) { body.put(value).put(reg); };
    // A GIF tag that announces three pairs of value and register, so its 3 has to match the writes
    // that follow it. The later tag with 1 covers TEXFLUSH, which makes the console forget texels
    // cached from before.
    write(kOneRegister | kEop | 3, kAd);
    write(0, 0x51);                         // TRXPOS
    write(u64{height} << 32 | width, 0x52); // TRXREG
    write(0, 0x53);                         // TRXDIR
    write(kImage | kEop | quadwords(pixels), 0);
    body.add(pixels);
    write(kOneRegister | kEop | 1, kAd);
    write(0, 0x3F); // TEXFLUSH

    // Twelve zeros fill up the VIF's DIRECT command to 16 bytes; its low bits hold the number of
    // quadwords behind it. A 64 x 64 picture of one byte a pixel has 256 of pixels and 7 of tags
    // and registers: 263.
    return Bytes().zeros(12).put(static_cast<u32>(0x50000000 | quadwords(body))).add(body);
}

u64 tex0(u32 width, u32 height, u32 psm)
{
    // Counting zeros gives the logarithm for powers of two alone; 128 gives 7.
    const auto log2 = [](u32 size) { return static_cast<u64>(std::countr_zero(size)); };
    return u64{width / 64} << 14 | u64{psm} << 20 | log2(width) << 26 | log2(height) << 30;
}

void describeImage(Texture *texture, u32 width, u32 height, u32 psm, u32 bytes)
{
    texture->record.imageSize = texture->image.size();
    texture->record.imageAdvance = bytes / kBlockSize;
    texture->record.imageTransfer = width / 64 | psm << 8;
    texture->record.tex0 = tex0(width, height, psm);
}

// The console's palettes have the second and third group of eight in each 32 colours exchanged.
u32 clutPlace(u32 index)
{
    // Swaps bits 3 and 4: 10 goes to 18 and 18 to 10, while 26 has both and stays.
    return (index & ~0x18u) | (index & 8) << 1 | (index & 16) >> 1;
}

u32 pack(Colour colour)
{
    // Alpha 255 becomes 128, which is full for the console. Rounding up keeps a faint 1 at 1, so
    // that only 0 becomes invisible.
    return static_cast<u32>(colour.r | colour.g << 8 | colour.b << 16 | (colour.a + 1) / 2 << 24);
}

i32 distance(u32 a, u32 b)
{
    i32 sum = 0;
    for (u32 shift = 0; shift < 32; shift += 8)
        sum += std::abs(static_cast<i32>(a >> shift & 0xFF) - static_cast<i32>(b >> shift & 0xFF));
    return sum;
}

// Smoothing mixes a shape's edge with the transparent dots beside it, so these get its colour.
Canvas withSpreadColours(const Canvas &canvas)
{
    const i32 width = static_cast<i32>(canvas.width()), height = static_cast<i32>(canvas.height());
    std::vector<Colour> pixels = canvas.pixels();
    for (i32 i = 0; i < width * height; i++) {
        if (pixels[i].a)
            continue;
        const i32 x = i % width, y = i / width;
        for (i32 v = std::max(y - 1, 0); v <= std::min(y + 1, height - 1); v++) {
            for (i32 u = std::max(x - 1, 0); u <= std::min(x + 1, width - 1); u++) {
                // Reads the canvas and not the copy, or a colour would creep on from dot to dot.
                // The last visible neighbour wins, and alpha stays 0.
                if (const Colour &near = canvas.pixels()[v * width + u]; near.a)
                    pixels[i] = {near.r, near.g, near.b, 0};
            }
        }
    }
    return Canvas(canvas.width(), pixels);
}

std::vector<u32> choosePalette(const Canvas &canvas, u32 size)
{
    std::map<u32, u32> counts;
    for (const Colour &colour : canvas.pixels())
        counts[pack(colour)]++;
    std::vector<std::pair<u32, u32>> colours(counts.begin(), counts.end());
    std::ranges::sort(colours, std::greater(), &std::pair<u32, u32>::second);
    std::vector<u32> palette;
    for (const auto &[colour, count] : colours)
        palette.push_back(colour);
    // Drops the rarest colours, or fills up with transparent black, so callers can count on
    // exactly this many.
    palette.resize(size);
    return palette;
}

// Few colours have to do for all shades, so one that is unlike the others counts more than a frequent one.
std::vector<u32> chooseFewColours(const Canvas &canvas, u32 size)
{
    struct Candidate {
        u32 colour;
        i64 count;
        i64 distance;
    };
    std::map<u32, i64> counts;
    for (const Colour &colour : canvas.pixels())
        counts[pack(colour)]++;
    std::vector<Candidate> candidates;
    // 1024 is more than two packed colours can differ, 3 * 255 + 128 = 893, so the first choice
    // goes by frequency alone.
    for (const auto &[colour, count] : counts)
        candidates.push_back({colour, count, 1024});
    std::vector<u32> palette;
    while (palette.size() < std::min<std::size_t>(size, candidates.size())) {
        // A colour on 4 pixels at distance 200 weighs 160,000 and beats one on 100 pixels at
        // distance 10, with 10,000. Chosen colours are at distance 0 and don't come up again. The
        // product needs 64 bits: 2048 pixels at 1024 already make 2 to the power of 31.
        const auto weight = [](const Candidate &c) { return c.count * c.distance * c.distance; };
        const u32 next = std::ranges::max_element(candidates, {}, weight)->colour;
        palette.push_back(next);
        for (Candidate &c : candidates)
            c.distance = std::min<i64>(c.distance, distance(c.colour, next));
    }
    palette.resize(size);
    return palette;
}

// The nearest colour of the palette for each pixel.
std::vector<u8> indicesOf(const Canvas &canvas, const std::vector<u32> &palette)
{
    std::map<u32, u8> known;
    std::vector<u8> indices;
    for (const Colour &pixel : canvas.pixels()) {
        const u32 colour = pack(pixel);
        // Searches the palette once for each distinct colour. Of equally near entries the first is
        // taken.
        const auto [entry, isNew] = known.try_emplace(colour);
        if (isNew) {
            const auto nearest = std::ranges::min_element(palette, {}, [colour](u32 c) { return distance(c, colour); });
            entry->second = static_cast<u8>(nearest - palette.begin());
        }
        indices.push_back(entry->second);
    }
    return indices;
}

void addClut(Texture *texture, u32 width, u32 height, const Bytes &colours)
{
    texture->clut = writeTransfer(width, height, colours);
    texture->record.clutSize = texture->clut.size();
    texture->record.clutAdvance = (colours.size() + kBlockSize - 1) / kBlockSize;
    texture->record.clutTransfer = 1;
}

void addLargeClut(Texture *texture, const std::vector<u32> &palette)
{
    Bytes colours;
    colours.zeros(1024);
    for (u32 i = 0; i < 256; i++)
        colours.set(clutPlace(i) * 4, palette[i]);
    addClut(texture, 16, 16, colours);
}

Texture writeByteTexture(const Canvas &canvas, const std::vector<u8> &indices, const std::vector<u32> &palette)
{
    Bytes pixels;
    for (const u8 index : indices)
        pixels.put(index);
    Texture texture{};
    texture.image = writeTransfer(canvas.width(), canvas.height(), pixels);
    describeImage(&texture, canvas.width(), canvas.height(), kPsmT8, pixels.size());
    addLargeClut(&texture, palette);
    return texture;
}

} // namespace

Texture writeTexture(const Canvas &canvas)
{
    Bytes pixels;
    for (const Colour &colour : canvas.pixels())
        pixels.u8s({colour.r, colour.g, colour.b, (colour.a + 1) / 2});
    Texture texture{};
    texture.image = writeTransfer(canvas.width(), canvas.height(), pixels);
    describeImage(&texture, canvas.width(), canvas.height(), kPsmCt32, pixels.size());
    return texture;
}

Texture writeAlphaTexture(const Canvas &canvas, u8 white)
{
    std::vector<u8> pixels;
    for (const Colour &colour : canvas.pixels())
        pixels.push_back(colour.a);
    std::vector<u32> palette;
    for (u32 i = 0; i < 256; i++)
        palette.push_back(white * 0x010101u | (i + 1) / 2 << 24);
    return writeByteTexture(canvas, pixels, palette);
}

Texture writePaletteTexture(const Canvas &picture)
{
    const Canvas canvas = withSpreadColours(picture);
    const std::vector<u32> palette = choosePalette(canvas, 256);
    return writeByteTexture(canvas, indicesOf(canvas, palette), palette);
}

static void addSmallClut(Texture *texture, const std::vector<u32> &palette)
{
    Bytes colours;
    for (const u32 colour : palette)
        colours.put(colour);
    addClut(texture, 8, 2, colours);
}

Texture writeSmallTexture(const Canvas &canvas)
{
    const std::vector<u32> palette = chooseFewColours(canvas, 16);
    const std::vector<u8> indices = indicesOf(canvas, palette);
    Bytes pixels;
    // The left pixel goes into the low half: indices 3 and 10 make 0xA3. The number of pixels has
    // to be even.
    for (std::size_t i = 0; i < indices.size(); i += 2)
        pixels.put(static_cast<u8>(indices[i] | indices[i + 1] << 4));
    Texture texture{};
    texture.image = writeTransfer(canvas.width(), canvas.height(), pixels);
    describeImage(&texture, canvas.width(), canvas.height(), kPsmT4, pixels.size());
    addSmallClut(&texture, palette);
    return texture;
}

Texture writeSmallPalette(const Canvas &canvas, const std::function<Colour(Colour)> &recolour)
{
    // Has to choose the same colours in the same order as writeSmallTexture(), whose indices it
    // serves, so both need the same canvas. That is also why recolouring comes after the choice.
    std::vector<u32> palette = chooseFewColours(canvas, 16);
    for (u32 &colour : palette) {
        const auto byte = [colour](u32 shift) { return static_cast<u8>(colour >> shift); };
        // Doubles alpha back to the range of a Colour before pack() halves it: 64 becomes 128 and
        // then 64 again, and 128 is held at 255, which packs to 128.
        colour = pack(recolour({byte(0), byte(8), byte(16), static_cast<u8>(std::min(byte(24) * 2, 255))}));
    }
    Texture texture{};
    addSmallClut(&texture, palette);
    return texture;
}

Texture writeMenuTexture(const Canvas &canvas)
{
    const u32 width = canvas.width(), height = canvas.height();
    const Canvas spread = withSpreadColours(canvas);
    const std::vector<u32> palette = choosePalette(spread, 256);
    const std::vector<u8> indices = indicesOf(spread, palette);
    // Indices are written where 8-bit pages of 128 x 64 hold them, and the same bytes are then
    // read as 32-bit pages of 64 x 32. Loading them as a picture of half the width and height thus
    // puts each index in its place. In a picture 256 wide, x = 130, y = 70 is in page 1 + 1 * 2 =
    // 3.
    std::vector<u8> memory(indices.size());
    for (u32 y = 0; y < height; y++) {
        for (u32 x = 0; x < width; x++)
            memory[(x / 128 + y / 64 * (width / 128)) * 8192 + sIn8[y % 64][x % 128]] = indices[y * width + x];
    }
    Bytes pixels;
    for (u32 y = 0; y < height / 2; y++) {
        for (u32 x = 0; x < width / 2; x++) {
            const u32 word = (x / 64 + y / 32 * (width / 128)) * 2048 + sIn32[y % 32][x % 64];
            pixels.u8s({memory[4 * word], memory[4 * word + 1], memory[4 * word + 2], memory[4 * word + 3]});
        }
    }
    Texture texture{};
    texture.image = writeTransfer(width / 2, height / 2, pixels);
    describeImage(&texture, width, height, kPsmT8, pixels.size());
    // Replaces what describeImage() wrote, so it must come after it: drawing reads bytes at full
    // size, but loading is in 32 bits, at half the width.
    texture.record.imageTransfer = width / 128;
    addLargeClut(&texture, palette);
    return texture;
}

Texture writePalette(const std::vector<Colour> &colours)
{
    constexpr u32 kSize = 16;
    Bytes pixels;
    pixels.zeros(kSize * kSize * 4);
    for (u32 i = 0; i < colours.size(); i++)
        pixels.set(clutPlace(i) * 4, pack(colours[i]));
    Texture texture{};
    texture.image = writeTransfer(kSize, kSize, pixels);
    texture.record.imageSize = texture.image.size();
    texture.record.imageAdvance = pixels.size() / kBlockSize;
    texture.record.imageTransfer = 1;
    return texture;
}

TextureSet &TextureSet::addPalette(const Canvas &canvas)
{
    return add(writePaletteTexture(canvas));
}

TextureSet &TextureSet::add(const Texture &texture)
{
    textures_.push_back(texture);
    return *this;
}

TextureSet &TextureSet::addSmall(const Canvas &canvas)
{
    return add(writeSmallTexture(canvas));
}

TextureSet &TextureSet::add(const Canvas &canvas)
{
    return add(writeTexture(canvas));
}

TextureSet &TextureSet::addEmpty()
{
    // Has no transfers, so write() gives it offsets of 0, but it takes up a number, and the
    // records behind it count on from there.
    textures_.push_back({});
    return *this;
}

// A small picture fills its blocks of memory without gaps when it is square or twice as wide as tall. Others take
// pages.
static i32 blocksOf(const TexRecord &record)
{
    constexpr u32 kPageBlocks = 32;
    if (!record.imageSize)
        return 0;
    const u32 width = 1 << (record.tex0 >> 26 & 15), height = 1 << (record.tex0 >> 30 & 15);
    const bool isSmall = (record.tex0 >> 20 & 63) == kPsmT4;
    const u32 pageHeight = isSmall ? 128 : 64;
    if (width <= 128 && (width == height || width == 2 * height))
        return static_cast<i32>(record.imageAdvance);
    // An 8-bit picture of 64 x 128 has 32 blocks of data but reserves two pages, 64 blocks, as its
    // data lie scattered over both.
    return static_cast<i32>((width + 127) / 128 * ((height + pageHeight - 1) / pageHeight) * kPageBlocks);
}

TextureSet &TextureSet::place()
{
    // Images and palettes are counted apart, both in blocks from 0. Another call starts over, so
    // it takes in textures added since.
    i32 image = 0, clut = 0;
    for (Texture &texture : textures_) {
        texture.record.imagePlace = image;
        texture.record.clutPlace = clut;
        image += blocksOf(texture.record);
        clut += static_cast<i32>(texture.record.clutAdvance);
    }
    return *this;
}

TextureSet &TextureSet::addScreen(const Canvas &canvas)
{
    // Cuts 512 x 448 into two rows of four, each tile with a palette of its own; tile 5 starts at
    // 128, 224. The 224 lines are stretched to 256 because texture heights are powers of two.
    constexpr u32 kWidth = 128, kHeight = 224, kTexelHeight = 256;
    for (u32 tile = 0; tile < 8; tile++)
        addPalette(canvas.stretched(tile % 4 * kWidth, tile / 4 * kHeight, kWidth, kHeight, kWidth, kTexelHeight));
    return *this;
}

Bytes TextureSet::write(u32 firstRecord) const
{
    Bytes head, data;
    const u32 dataStart = firstRecord + static_cast<u32>(textures_.size() * sizeof(TexRecord));
    const auto append = [&](const Bytes &transfer) {
        // A picture or palette that isn't there gets offset 0, which no real transfer can have, as
        // the head comes first.
        if (transfer.size() == 0)
            return 0u;
        const u32 offset = (dataStart + data.size()) / 4;
        data.add(transfer);
        return offset;
    };
    // firstRecord must be a multiple of 4 and at least 8, the size of the two words before the
    // fill.
    head.u32s({static_cast<u32>(textures_.size()), firstRecord / 4}).zeros(firstRecord - 8);
    for (const Texture &texture : textures_) {
        TexRecord record = texture.record;
        record.imageOffset = append(texture.image);
        record.clutOffset = append(texture.clut);
        head.put(record);
    }
    return head.add(data);
}
