/*
 * Turns shapes and textures into register writes and memory uploads on a display list. Positions
 * are whole pixels that become sixteenths here, shifted by the same origin that beginPicture()
 * sets as the drawing offset, so the two cancel. Textures are packed to the bit width of their
 * format, uploaded, and then named by the tex0 value that goes with the sprite.
 */
#include "tests/gs/scene_parts.h"

#include <vector>

namespace {

// Values of a few bits each, one after the other.
class PackedPixels {
public:
    explicit PackedPixels(u32 bits) : bits_(bits) {}

    // The first value takes the lowest bits. Fewer than 32 bits wait between calls, so with at
    // most 32 new ones the 64 suffice and one word at most becomes ready. Four values of 24 bits
    // make three words.
    void push(u32 value)
    {
        waiting_ |= (value & ~u64{0} >> (64 - bits_)) << used_;
        used_ += bits_;
        if (used_ < 32)
            return;
        words_.push_back(static_cast<u32>(waiting_));
        waiting_ >>= 32;
        used_ -= 32;
    }
    // Holds full words only, so the values pushed must add up to a multiple of 32 bits.
    const std::vector<u32> &words() const { return words_; }

private:
    u32 bits_;
    u64 waiting_ = 0;
    u32 used_ = 0;
    std::vector<u32> words_;
};

// The game's pictures have an alpha of 0x80 where they are opaque.
u32 toGs(Colour c)
{
    // Rounds up when halving, so that 255 becomes 0x80 and 0 stays 0.
    return static_cast<u32>(c.r | c.g << 8 | c.b << 16 | (c.a + 1) / 2 << 24);
}

u32 to16Bits(u32 rgba)
{
    // Keeps the top five bits of each colour and the top bit of alpha: 0x800000FF becomes 0x801F.
    return (rgba >> 3 & 31) | (rgba >> 11 & 31) << 5 | (rgba >> 19 & 31) << 10 | rgba >> 31 << 15;
}

void uploadTexels(DisplayList &list, const Texture &texture, const PackedPixels &pixels)
{
    // The buffer width of 2 has to match the one in tex0(), or the rows would be read from other
    // places.
    list.image(texture.base(), 2, texture.psm, 0, 0, 64, 64, pixels.words());
}

} // namespace

u64 frameRegister(u32 page, u32 width, u32 mask)
{
    return page | width << 16 | u64{mask} << 32;
}

u64 scissorRegister(Rectangle r)
{
    // The register's right and bottom edges are inclusive, hence the -1: x 96 with a width of 320
    // gives 96 to 415.
    return static_cast<u64>(r.x) | static_cast<u64>(r.x + r.width - 1) << 16 | static_cast<u64>(r.y) << 32 |
           static_cast<u64>(r.y + r.height - 1) << 48;
}

u64 xyz(i32 x, i32 y, u32 z)
{
    return Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16)) | u64{z} << 32;
}

void beginPicture(DisplayList &list, u32 background)
{
    list.registers({
        {kGsTexa, 0x8000000000},
        {kGsXyoffset_1, kScreenX | u64{kScreenY} << 32},
        {kGsScissor_1, scissorRegister({0, 0, kScreenWidth, kScreenHeight})},
        {kGsFrame_1, frameRegister(kFirstFrame)},
        {kGsTest_1, kDepthAlways},
        {kGsFba_1, 0},
        {kGsZbuf_1, kDepthBuffer | u64{kGsZ24} << 24},
        {kGsAlpha_1, 0x44},
        {kGsClamp_1, 0},
        {kGsPrmodecont, 1},
        {kGsTex1_1, 0},
    });
    // Drawn at depth 0 with a depth test that always passes, this clears the depth buffer along
    // with the picture.
    sprite(list, {0, 0, kScreenWidth, kScreenHeight}, background);
}

void sprite(DisplayList &list, Rectangle r, u32 rgba, u64 attributes, u32 z)
{
    list.registers({
        {kGsPrim, kGsSprite | attributes},
        {kGsRgbaq, Gif_Rgbaq(rgba)},
        {kGsXyz2, xyz(r.x, r.y, z)},
        {kGsXyz2, xyz(r.x + r.width, r.y + r.height, z)},
    });
}

void polygon(DisplayList &list, u64 prim, std::initializer_list<Corner> corners)
{
    std::vector<u64> data;
    for (const Corner &corner : corners) {
        // In packed form each register takes a quadword: red and green in the first half, blue and
        // alpha in the second, then x and y, then z.
        data.push_back((corner.rgba & 0xFF) | u64{corner.rgba >> 8 & 0xFF} << 32);
        data.push_back((corner.rgba >> 16 & 0xFF) | u64{corner.rgba >> 24} << 32);
        data.push_back(static_cast<u64>(kScreenX + corner.x * 16) | static_cast<u64>(kScreenY + corner.y * 16) << 32);
        data.push_back(corner.z);
    }
    list.packed(prim, {kGsRgbaq, kGsXyz2}, data);
}

u64 Texture::tex0(u64 function) const
{
    constexpr u64 kWidth = 2;
    // Sizes are given as powers of two: 2^6 is 64.
    constexpr u64 kLog2Size = 6;
    constexpr u64 kHasAlpha = 1;
    return base() | kWidth << 14 | u64{psm} << 20 | kLog2Size << 26 | kLog2Size << 30 | kHasAlpha << 34 |
           function << 35 | u64{clutBase()} << 37 | u64{clutPsm} << 51;
}

Canvas testPicture()
{
    Canvas canvas(64, 64, {0x80, 0x80, 0x80});
    canvas.fill(0, 0, 32, 32, {0xC0, 0, 0}).fill(32, 0, 64, 32, {0, 0xC0, 0}).fill(0, 32, 32, 64, {0, 0, 0xC0});
    canvas.disc(48, 48, 12, {0xF0, 0xF0, 0});
    canvas.text(8, 56, 60, u"F", {0xFF, 0xFF, 0xFF}, true);
    return canvas;
}

void uploadPicture(DisplayList &list, const Texture &texture, const Canvas &canvas)
{
    const u32 bits = Gs_PsmBits(texture.psm);
    PackedPixels pixels(bits);
    for (const Colour &colour : canvas.pixels())
        pixels.push(bits == 16 ? to16Bits(toGs(colour)) : toGs(colour));
    uploadTexels(list, texture, pixels);
}

u32 paletteColour(u32 entry, u32 entries)
{
    const u32 side = entries == 256 ? 16 : 4;
    // Scales the column so that the last one reaches 255: entry 17 of 256 is in column 1 and row
    // 1, so red and green are both 17.
    const u32 red = entry % side * 255 / (side - 1);
    const u32 green = entry / side * 255 / (side - 1);
    return red | green << 8 | entry % 3 * 0x60 << 16 | 0x80000000;
}

void uploadPalette(DisplayList &list, const Texture &texture)
{
    const u32 bits = Gs_PsmBits(texture.psm);
    const u32 side = bits == 8 ? 16 : 4;
    PackedPixels pixels(bits);
    // Each entry covers a square of texels. With 16 to a side, texel (5, 9) falls in column 1 of
    // row 2 and gets entry 33.
    for (u32 v = 0; v < 64; v++)
        for (u32 u = 0; u < 64; u++)
            pixels.push(v * side / 64 * side + u * side / 64);
    uploadTexels(list, texture, pixels);

    PackedPixels clut(Gs_PsmBits(texture.clutPsm));
    // Position 10 therefore holds entry 18, and position 18 holds entry 10.
    for (u32 i = 0; i < side * side; i++) {
        // Long palettes are stored with the second and third eight of each 32 entries exchanged.
        const u32 entry = side == 16 ? (i & 0xE7) | (i & 8) << 1 | (i & 16) >> 1 : i;
        const u32 colour = paletteColour(entry, side * side);
        clut.push(texture.clutPsm == kGsCt32 ? colour : to16Bits(colour));
    }
    const u32 columns = side == 16 ? 16 : 8;
    list.image(texture.clutBase(), 1, texture.clutPsm, 0, 0, columns, side * side / columns, clut.words());
}

void texturedSprite(DisplayList &list, Rectangle r, Rectangle texels, u64 tex0, u32 rgba, u64 attributes)
{
    const auto uv = [](i32 u, i32 v) { return static_cast<u64>(u * 16) | static_cast<u64>(v * 16) << 16; };
    // Writing XYZ2 completes a vertex with the coordinates set last, so each UV has to come before
    // its corner.
    list.registers({
        {kGsTex0_1, tex0},
        {kGsPrim, kGsSprite | kTextured | kUvCoordinates | attributes},
        {kGsRgbaq, Gif_Rgbaq(rgba)},
        {kGsUv, uv(texels.x, texels.y)},
        {kGsXyz2, xyz(r.x, r.y)},
        {kGsUv, uv(texels.x + texels.width, texels.y + texels.height)},
        {kGsXyz2, xyz(r.x + r.width, r.y + r.height)},
    });
}
