#include "tests/disc/texture.h"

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
    write(kOneRegister | kEop | 3, kAd);
    write(0, 0x51);                         // TRXPOS
    write(u64{height} << 32 | width, 0x52); // TRXREG
    write(0, 0x53);                         // TRXDIR
    write(kImage | kEop | quadwords(pixels), 0);
    body.add(pixels);
    write(kOneRegister | kEop | 1, kAd);
    write(0, 0x3F); // TEXFLUSH

    return Bytes().zeros(12).put(static_cast<u32>(0x50000000 | quadwords(body))).add(body);
}

u64 tex0(u32 width, u32 height, u32 psm)
{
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
    return (index & ~0x18u) | (index & 8) << 1 | (index & 16) >> 1;
}

u32 pack(Colour colour)
{
    return static_cast<u32>(colour.r | colour.g << 8 | colour.b << 16 | (colour.a + 1) / 2 << 24);
}

i32 distance(u32 a, u32 b)
{
    i32 sum = 0;
    for (u32 shift = 0; shift < 32; shift += 8)
        sum += std::abs(static_cast<i32>(a >> shift & 0xFF) - static_cast<i32>(b >> shift & 0xFF));
    return sum;
}

std::vector<u32> choosePalette(const Canvas &canvas)
{
    std::map<u32, u32> counts;
    for (const Colour &colour : canvas.pixels())
        counts[pack(colour)]++;
    std::vector<std::pair<u32, u32>> colours(counts.begin(), counts.end());
    std::ranges::sort(colours, std::greater(), &std::pair<u32, u32>::second);
    std::vector<u32> palette;
    for (const auto &[colour, count] : colours)
        palette.push_back(colour);
    palette.resize(16);
    return palette;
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

Texture writeAlphaTexture(const Canvas &canvas)
{
    Bytes pixels;
    for (const Colour &colour : canvas.pixels())
        pixels.put(colour.a);
    Bytes palette;
    palette.zeros(1024);
    for (u32 i = 0; i < 256; i++)
        palette.set(clutPlace(i) * 4, 0x00FFFFFF | (i + 1) / 2 << 24);

    Texture texture{};
    texture.image = writeTransfer(canvas.width(), canvas.height(), pixels);
    texture.clut = writeTransfer(16, 16, palette);
    describeImage(&texture, canvas.width(), canvas.height(), kPsmT8, pixels.size());
    texture.record.clutSize = texture.clut.size();
    texture.record.clutAdvance = palette.size() / kBlockSize;
    texture.record.clutTransfer = 1;
    return texture;
}

Texture writeSmallTexture(const Canvas &canvas)
{
    const std::vector<u32> palette = choosePalette(canvas);
    Bytes pixels;
    u8 first = 0;
    for (std::size_t i = 0; i < canvas.pixels().size(); i++) {
        const u32 colour = pack(canvas.pixels()[i]);
        const auto nearest = std::ranges::min_element(palette, {}, [colour](u32 c) { return distance(c, colour); });
        const u8 index = static_cast<u8>(nearest - palette.begin());
        if (i % 2 == 0)
            first = index;
        else
            pixels.put(static_cast<u8>(first | index << 4));
    }
    Bytes colours;
    for (const u32 colour : palette)
        colours.put(colour);

    Texture texture{};
    texture.image = writeTransfer(canvas.width(), canvas.height(), pixels);
    texture.clut = writeTransfer(8, 2, colours);
    describeImage(&texture, canvas.width(), canvas.height(), kPsmT4, pixels.size());
    texture.record.clutSize = texture.clut.size();
    texture.record.clutAdvance = 1;
    texture.record.clutTransfer = 1;
    return texture;
}

TextureSet &TextureSet::addSmall(const Canvas &canvas)
{
    textures_.push_back(writeSmallTexture(canvas));
    return *this;
}

TextureSet &TextureSet::add(const Canvas &canvas)
{
    textures_.push_back(writeTexture(canvas));
    return *this;
}

TextureSet &TextureSet::addEmpty()
{
    textures_.push_back({});
    return *this;
}

TextureSet &TextureSet::addScreen(const Canvas &canvas)
{
    constexpr u32 kWidth = 128, kHeight = 224, kTexelHeight = 256;
    for (u32 tile = 0; tile < 8; tile++)
        add(canvas.stretched(tile % 4 * kWidth, tile / 4 * kHeight, kWidth, kHeight, kWidth, kTexelHeight));
    return *this;
}

Bytes TextureSet::write() const
{
    constexpr u32 kRecords = 64;
    Bytes head, data;
    const u32 dataStart = kRecords + static_cast<u32>(textures_.size() * sizeof(TexRecord));
    const auto append = [&](const Bytes &transfer) {
        if (transfer.size() == 0)
            return 0u;
        const u32 offset = (dataStart + data.size()) / 4;
        data.add(transfer);
        return offset;
    };
    head.u32s({static_cast<u32>(textures_.size()), kRecords / 4}).zeros(kRecords - 8);
    for (const Texture &texture : textures_) {
        TexRecord record = texture.record;
        record.imageOffset = append(texture.image);
        record.clutOffset = append(texture.clut);
        head.put(record);
    }
    return head.add(data);
}
